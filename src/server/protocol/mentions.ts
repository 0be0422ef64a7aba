/** In a chat line a mention is "@" and a country's id. */
export const MENTION = /@([1-9]\d{0,6})/g;

/** These two numbers stand for groups. */
export const mentionIds = { ALLIES: 2, ENEMIES: 3 } as const;
