/** Players of one game must run the same version; saves and scenarios record it. */
export const gameVersion = '1.6.0';
