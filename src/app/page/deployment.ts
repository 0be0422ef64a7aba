const text = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Addresses outside the game, given at build time. Without its address a link is not shown and nothing is sent. */
export const deployment = {
  discordInviteUrl: text(import.meta.env.VITE_DISCORD_INVITE_URL),
  /** Hosts `/privacy.html` and `/eula.html`. */
  websiteOrigin: text(import.meta.env.VITE_WEBSITE_ORIGIN),
  contactEmail: text(import.meta.env.VITE_CONTACT_EMAIL),
  /** The last words of the start page's small print. */
  footerNotice: text(import.meta.env.VITE_FOOTER_NOTICE),
  storePageUrl: text(import.meta.env.VITE_STORE_PAGE_URL),
  /** Hosts the Workshop's legal agreement. */
  workshopOrigin: text(import.meta.env.VITE_WORKSHOP_ORIGIN),
  feedbackFormUrl: text(import.meta.env.VITE_FEEDBACK_FORM_URL),

  crashReportUrl: text(import.meta.env.VITE_CRASH_REPORT_URL),
  analytics: {
    appKey: text(import.meta.env.VITE_ANALYTICS_APP_KEY),
    /** By the region code in the middle of the key. */
    baseUrls: new Map([
      ['EU', text(import.meta.env.VITE_ANALYTICS_EU_URL)],
      ['US', text(import.meta.env.VITE_ANALYTICS_US_URL)],
      ['DEV', text(import.meta.env.VITE_ANALYTICS_DEV_URL)],
    ]),
  },
  updates: {
    manifestUrl: text(import.meta.env.VITE_UPDATE_MANIFEST_URL),
    signatureUrl: text(import.meta.env.VITE_UPDATE_SIGNATURE_URL),
    filesUrl: text(import.meta.env.VITE_UPDATE_FILES_URL),
    /** Ed25519, as 64 hexadecimal digits. */
    publicKey: text(import.meta.env.VITE_UPDATE_PUBLIC_KEY),
  },
};

/** Version, time and commit of a build, which stamps them into the page's head. */
export function getReleaseId(page: Document | undefined = globalThis.document): string {
  return page?.querySelector<HTMLMetaElement>('meta[name="release"]')?.content ?? '';
}
