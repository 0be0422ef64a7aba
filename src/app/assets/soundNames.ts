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

export const battleLoopNames = ['battleLoop1', 'battleLoop2', 'battleLoop3'] as const;

export type EffectName = (typeof effectNames)[number];
export type BattleLoopName = (typeof battleLoopNames)[number];

export function soundUrl(name: EffectName | BattleLoopName): string {
  return `assets/sounds/prodFx/${name}.ogg`;
}
