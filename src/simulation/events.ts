// Everything that the world announces. Payloads hold live objects, and listeners run in the middle of the tick.

import type { Battle } from './battles/Battle';
import type { Country } from './countries/Country';
import type { BuildQueueItem, CasusBelli, CasusBelliQueueItem, DiplomaticProposal } from './countries/holdings';
import type { Ideology } from './kinds';
import type { ActionType } from './orders/actions';
import type { Province } from './provinces/Province';
import type { EventDefinition, FormableCountry } from './scenario/MapConfiguration';
import type { Unit } from './units/Unit';
import type { War } from './wars/War';

/** A silent change follows from another one or from loading a scenario; the interface does not announce it. */
interface Treaty {
  isSilent: boolean;
}
/** For the `isSilent` argument of the operations on treaties. */
export const SILENTLY = true;

type TreatyMade = Treaty & { countryResponding: Country; countryProposing: Country };
type TreatyEnded = Treaty & { country1: Country; country2: Country };
type OneSidedTreaty = Treaty & { country: Country; otherCountry: Country };
type Puppetry = { masterCountry: Country; puppetCountry: Country };
type Sending = { senderCountry: Country; receiverCountry: Country };
type Blockade = { provinceId: number; isBlockaded: boolean };
type Story = { storyEventId: number; targetCountryId: number };

export interface SimulationEvents {
  // Every call of `onTick`, paused or not, ends with these two.
  onUpdateResources: undefined;
  onTickFinished: undefined;
  onGameSpeedChanged: number;
  onNewGameWorldCreated: undefined;

  onUnitCreate: { unit: Unit };
  onUnitRemove: { unit: Unit };
  onUnitPathSet: { unit: Unit; moveFlags: number };
  /** The unit is on its way there already, and keeps its path. */
  onUnitOrderRepeated: { unit: Unit; moveFlags: number };
  onUnitMoveCancelled: Unit;
  onUnitFinalStand: Unit;
  onUnitsTransferred: { units: Unit[] };
  onAirportBlockadeChanged: Blockade;
  onPortBlockadeChanged: Blockade;
  /** Not for a battle that is restored. */
  onBattleStarted: Battle;
  /** While the battle still holds its units. */
  onBattleEnding: Battle;
  onBattleOver: Battle;
  /** The bomb's province is the target. */
  onAtomicBombDropped: Unit;

  onNewCountry: { id: number };
  onDestroyCountry: Country;
  onCountryRestored: Country;
  onProvinceChangeOwnership: { province: Province; previousCountry: Country | null; newCountry: Country | null };
  onBatchOwnershipChangeStart: undefined;
  onBatchOwnershipChangeEnd: undefined;
  /** Before the civil war's `onAddWar`. */
  onCivilWarStarted: { originalCountry: Country; rebelCountry: Country; playerJoinsRebels: boolean };
  onCountryFormed: { country: Country; formable: FormableCountry };
  onCountryIdeologyChanged: { country: Country; oldIdeology: Ideology; newIdeology: Ideology; flagChanged: boolean };

  onAddWar: War;
  /** Only while `gameConfig.aiDebug` is on, for a country that the player plays or watches. Best first. */
  onAiEconomyRanked: {
    action: { description: string };
    score: number;
    fatigue: number;
    factors: { name: string; value: number }[];
  }[];
  onRemoveWar: War;
  /** Attacker and defender. */
  onSignPeace: { country1: Country; country2: Country };
  onAddAlliance: TreatyMade;
  onRemoveAlliance: TreatyEnded;
  onAddNonAggressionPact: TreatyMade;
  onRemoveNonAggressionPact: TreatyEnded;
  onAddGuarantee: OneSidedTreaty;
  onRemoveGuarantee: OneSidedTreaty;
  onAddEmbargo: OneSidedTreaty;
  onRemoveEmbargo: OneSidedTreaty;
  onAddPuppet: Treaty & Puppetry;
  onRemovePuppet: Treaty & Puppetry;
  onFormablePuppetEstablished: Puppetry;
  onDiplomaticActionPerformed: { country: Country };
  onDiplomaticProposalOffered: DiplomaticProposal;
  /** A proposal was answered: the acting country is the one that answers. */
  diplomaticActionTaken: {
    proposal: { countryTakingActionId: number; targetCountryId: number; type: ActionType };
    /** The answer's own value: 1 or 0 from an order, false from a proposal that lapsed. */
    isAccepted: number | boolean;
  };
  onVolunteerAgreementAdded: Sending & { divisionCount: number };
  onVolunteerAgreementRemoved: Sending;
  onUnitVolunteerStatusChanged: { unit: Unit };
  onResourcesSent: Sending & { resourceName: string; amount: number };
  onCasusBelliStarted: { country: Country; item: CasusBelliQueueItem; targetCountry: Country };
  onCasusBelliCancelled: { country: Country; item: CasusBelliQueueItem };
  onCasusBelliFinished: {
    country: Country;
    item: Pick<CasusBelliQueueItem, 'casusBelliIndex' | 'targetCountryId'>;
    targetCountry: Country;
  };
  onCasusBelliExpired: { country: Country; item: CasusBelli; targetCountry: Country | undefined };

  /** The province's id. */
  onBuildingsUpdated: number;
  onBuildAction: BuildQueueItem;
  onBuildFinished: BuildQueueItem;
  onCancelBuildAction: BuildQueueItem;
  onCountryChangePrices: Country;
  onCountryNewTechSelect: Country;
  onCountryTechDoneSelecting: Country;
  onResourcesTickFinished: undefined;
  onBuyResources: Country;
  onSellResources: Country;
  onTakeLoan: Country;

  /** Texts for the map, from the computer player of a watched country; only while one of the debug switches is on. */
  onAiDebugNotes: Map<Province, string>;

  /** Without a definition it is the choice of sides in a civil war. */
  onStoryEventQueued: Story & { eventDef?: EventDefinition | null };
  onStoryNotification: Story & {
    title: string;
    description: string;
    titleKey: string | null;
    descriptionKey: string | null;
  };
}
