/**
 * Names the game's sounds and builds the paths of their files. The types of effects and battle
 * loops come from the lists, so `soundUrl` takes listed names only.
 */
export const effectNames = [
  'landUnitSelect',
  'airUnitSelect',
  'waterUnitSelect',
  'landUnitMoveOrder',
  'airUnitMoveOrder',
  'waterUnitMoveOrder',
  'clickButton',
  'clickButtonClose',
  'clickButtonCountry',
  'clickButtonKeystroke',
  'scienceButton',
  'buildUnit',
  'buildBuilding',
  'onWarDeclared',
  'cinematicImpact',
  'notificationAlertImportant',
  'notificationPaper',
  'messageReceived',
  'chatClick',
  'chatMention',
  'nukeExplosion',
] as const;

/**
 * Shares a folder with the effects, so no name may stand in both lists.
 */
export const battleLoopNames = ['battleLoop1', 'battleLoop2', 'battleLoop3'] as const;

export type EffectName = (typeof effectNames)[number];
export type BattleLoopName = (typeof battleLoopNames)[number];

export function soundUrl(name: EffectName | BattleLoopName): string {
  return `assets/sounds/prodFx/${name}.ogg`;
}

/** The game has no music of its own. A name listed here can be played with `playMusic`. */
export const musicNames: readonly string[] = [];

/**
 * Takes any string, since the music list is empty and yields no type of names.
 */
export function musicUrl(name: string): string {
  return `assets/sounds/music/${name}.ogg`;
}
