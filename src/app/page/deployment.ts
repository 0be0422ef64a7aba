const address = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Addresses outside the game, given at build time. A link whose address is empty is not shown. */
export const deployment = {
  discordInviteUrl: address(import.meta.env.VITE_DISCORD_INVITE_URL),
  /** Hosts `/privacy.html` and `/eula.html`. */
  websiteOrigin: address(import.meta.env.VITE_WEBSITE_ORIGIN),
  contactEmail: address(import.meta.env.VITE_CONTACT_EMAIL),
  storePageUrl: address(import.meta.env.VITE_STORE_PAGE_URL),
  feedbackFormUrl: address(import.meta.env.VITE_FEEDBACK_FORM_URL),
};
