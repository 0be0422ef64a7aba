// Every order that a player or a computer player can give. One row is the order's id, its type and its wire format.

/** A field on the wire: the name of a type, a list of such fields, or a record of them. */
export type WireType = string | readonly WireType[] | ActionFields;
export interface ActionFields {
  readonly [name: string]: WireType;
}

type ValueOf<Type> = Type extends readonly [infer Element]
  ? ValueOf<Element>[]
  : Type extends 'string'
    ? string
    : number;

const byCountry = { countryTakingActionId: 'uint16' } as const;
const atCountry = { ...byCountry, targetCountryId: 'uint16' } as const;
const forUnits = { ...byCountry, unitsIdList: ['uint16'] } as const;
const move = { ...forUnits, targetProvinceId: 'uint32', moveFlags: 'uint8' } as const;
const itemInProvince = { ...byCountry, targetProvinceId: 'uint32', itemIndex: 'uint8' } as const;
const formable = { ...byCountry, formableId: 'uint16' } as const;
const flag = {
  flagFirstColor: 'uint32',
  flagSecondColor: 'uint32',
  flagThirdColor: 'uint32',
  flagFourthColor: 'uint32',
  flagUnderIconName: 'string',
  flagIconName: 'string',
  flagOverIconName: 'string',
  flagHistoricalFlagName: 'string',
} as const;
const newCountry = { name: 'string', baseName: 'string', adjName: 'string', landColor: 'uint32' } as const;

export const actionTable = {
  UNIT_MOVE: [1, move],
  UNIT_MOVE_APPEND_PATH: [2, move],
  UNIT_HALT: [3, forUnits],
  UNIT_SUPPORT_ATTACK: [4, move],
  UNIT_DISBAND: [5, forUnits],
  NEW_BUILD_ORDER: [40, itemInProvince],
  CANCEL_BUILD_ORDER: [41, { ...byCountry, targetItemId: 'uint16' }],
  DEMOLISH_BUILDING: [42, itemInProvince],
  PRINT_MONEY: [45, byCountry],
  TAKE_LOAN: [46, byCountry],
  SELECT_TECH: [50, { ...byCountry, techId: 'uint16' }],
  REROLL_TECH: [51, byCountry],
  CREATE_CASUS_BELLI: [55, { ...atCountry, casusBelliIndex: 'uint8' }],
  CASUS_BELLI_COMPLETED: [56, atCountry],
  CASUS_BELLI_EXPIRED: [57, atCountry],
  BUY_CONSTRUCTION_SUPPLIES: [60, byCountry],
  BUY_MILITARY_SUPPLIES: [61, byCountry],
  SELL_CONSTRUCTION_SUPPLIES: [62, byCountry],
  SELL_MILITARY_SUPPLIES: [63, byCountry],
  SEND_RESOURCES: [70, { ...atCountry, resourceType: 'uint8', amount: 'uint16' }],
  DECLARE_WAR: [71, { ...atCountry, casusBelliIndex: 'int8' }],
  OFFER_PEACE: [72, atCountry],
  OFFER_ALLIANCE: [73, atCountry],
  EXIT_ALLIANCE: [74, atCountry],
  GUARANTEE: [75, atCountry],
  STOP_GUARANTEE: [76, atCountry],
  DEFEND_ALLY: [77, atCountry],
  DECLARE_EMBARGO: [78, atCountry],
  OFFER_END_EMBARGO: [79, atCountry],
  DEFEND_GUARANTEED_COUNTRY: [80, atCountry],
  SEND_VOLUNTEERS: [81, { ...atCountry, divisionCount: 'uint8' }],
  REMOVE_VOLUNTEERS: [82, atCountry],
  RELEASE_PUPPET: [83, atCountry],
  FORM_NATION: [84, formable],
  ESTABLISH_FORMABLE_PUPPET: [85, formable],
  BEGIN_IDEOLOGY_REFORM: [86, { ...byCountry, targetIdeology: 'uint8' }],
  START_CIVIL_WAR: [87, byCountry],
  CREATE_CUSTOM_PUPPET: [88, { ...byCountry, ...newCountry, ...flag, provinceIds: ['uint32'] }],
  SET_IDEOLOGY_REFORM_FLAG: [89, { ...byCountry, ...flag }],
  DIPLOMATIC_PROPOSAL_RESPONSE: [90, { ...byCountry, proposalId: 'uint16', isAccepted: 'uint8' }],
  STORY_EVENT_RESPONSE: [91, { ...byCountry, storyEventId: 'uint16', choiceIndex: 'uint8' }],
  OFFER_NON_AGGRESSION_PACT: [92, atCountry],
  EXIT_NON_AGGRESSION_PACT: [93, atCountry],
  TRANSFER_PROVINCES: [94, { ...atCountry, provinceIds: ['uint32'] }],
  SET_MOBILISATION_SPEED: [95, { ...byCountry, mobilisationSpeedIndex: 'uint8' }],
  SET_GAME_SPEED: [98, { gameSpeed: 'uint8' }],
  SET_COUNTRY_HUMAN: [99, { ...byCountry, isHuman: 'uint8' }],
} as const satisfies Record<string, readonly [id: number, fields: ActionFields]>;

type Table = typeof actionTable;
export type ActionName = keyof Table;
/** As orders these do nothing: they name what the interface or a proposal tells a player. */
export type Notice = 'CASUS_BELLI_COMPLETED' | 'CASUS_BELLI_EXPIRED' | 'DEFEND_ALLY' | 'DEFEND_GUARANTEED_COUNTRY';
export type ActionType = Table[ActionName][0];

/** The offers and calls to arms that wait for the other country's answer. */
export type ProposalName =
  | 'OFFER_ALLIANCE'
  | 'OFFER_NON_AGGRESSION_PACT'
  | 'OFFER_PEACE'
  | 'OFFER_END_EMBARGO'
  | 'SEND_VOLUNTEERS'
  | 'TRANSFER_PROVINCES'
  | 'DEFEND_ALLY'
  | 'DEFEND_GUARANTEED_COUNTRY';
export type ProposalType = Table[ProposalName][0];

export const actionTypes = Object.freeze(
  Object.fromEntries(Object.entries(actionTable).map(([name, [id]]) => [name, id])),
) as { readonly [Name in ActionName]: Table[Name][0] };

type Values<Fields extends ActionFields> = {
  -readonly [Key in keyof Fields as Exclude<Key, 'moveFlags'>]: ValueOf<Fields[Key]>;
};

/** Fields that an order may leave out. `loanAmount` has no place on the wire: only computer players can name it. */
type OptionalValues<Name extends ActionName> = Table[Name][1] extends typeof move
  ? { moveFlags?: number }
  : Name extends 'TAKE_LOAN'
    ? { loanAmount?: number }
    : unknown;

/** The record of an order, by name: `ActionOf<'UNIT_HALT' | 'UNIT_DISBAND'>`. */
export type ActionOf<Name extends ActionName> = Name extends unknown
  ? { type: Table[Name][0] } & Values<Table[Name][1]> & OptionalValues<Name>
  : never;

export type GameAction = ActionOf<ActionName>;

type Unsigned<Action> = Action extends unknown ? Omit<Action, 'countryTakingActionId'> : never;

/** An order as it is given: the server, or the computer player's actor, writes in whose it is. */
export type GameOrder = Unsigned<GameAction>;

export const moveFlagBits = {
  /** Given by the player's army automation, not by his own hand. Such an order never takes land units to sea. */
  AUTOMATED: 1,
} as const;

/** The `casusBelliIndex` of a war that is declared without a justification. */
export const NO_CASUS_BELLI = -1;
