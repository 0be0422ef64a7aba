// The treaties and wars with which a scenario can start, one row for each kind.
import type { DiplomacyIcon } from '@/app/assets/iconNames';
import type { TextKey } from '@/localisation/StringTable';
import type {
  CountryPair,
  DirectedRelation,
  StartingPuppet,
  StartingWar,
} from '@/simulation/scenario/MapConfiguration';

/**
 * The list names and the record type each list holds. The name type, the lists' type and the check
 * in `storedIn` all derive from it, so a new kind of record starts here.
 */
interface RelationRecords {
  wars: StartingWar;
  alliances: CountryPair;
  nonAggressionPacts: CountryPair;
  guarantees: DirectedRelation;
  embargoes: DirectedRelation;
  puppets: StartingPuppet;
}

export type RelationListName = keyof RelationRecords;
export type RelationLists = { [List in RelationListName]: RelationRecords[List][] };

/** Two country ids. Where it matters, the first is the attacker, guarantor, embargoing country or master. */
export type Sides = [first: number, second: number];

/**
 * The two methods undo each other: what `write` makes of [3, 5], `read` must give back as [3, 5].
 * If the order of the sides differed between them, a directed relation would change its direction.
 */
interface RecordForm<Relation> {
  write(sides: Sides): Relation;
  read(relation: Relation): Sides;
}

const WAR: RecordForm<StartingWar> = {
  write: ([attackingCountryId, defendingCountryId]) => ({ attackingCountryId, defendingCountryId }),
  read: (war) => [war.attackingCountryId, war.defendingCountryId],
};
/**
 * Neither side has a role here, but the order in which they were chosen is kept. Comparisons
 * therefore have to try both orders.
 */
const PAIR: RecordForm<CountryPair> = {
  write: ([country1, country2]) => ({ country1, country2 }),
  read: (pair) => [pair.country1, pair.country2],
};
const DIRECTED: RecordForm<DirectedRelation> = {
  write: ([countryTakingActionId, targetCountryId]) => ({ countryTakingActionId, targetCountryId }),
  read: (relation) => [relation.countryTakingActionId, relation.targetCountryId],
};
const PUPPET: RecordForm<StartingPuppet> = {
  write: ([masterCountryId, puppetCountryId]) => ({ masterCountryId, puppetCountryId }),
  read: (relation) => [relation.masterCountryId, relation.puppetCountryId],
};

/**
 * The type parameter ties the list to its form: 'wars' with the form for pairs does not compile.
 * Callers pass the whole set of lists and get plain sides back, so they can handle a kind without
 * knowing its records.
 */
function storedIn<List extends RelationListName>(list: List, form: RecordForm<RelationRecords[List]>) {
  return {
    list,
    /** In the order of the list. */
    sidesIn: (lists: RelationLists): Sides[] => lists[list].map(form.read),
    // Changes the caller's list in place and checks nothing; the caller asks `excludes` first.
    append: (lists: RelationLists, sides: Sides) => lists[list].push(form.write(sides)),
  };
}

const isSame = ([a, b]: Sides, [c, d]: Sides) => a === c && b === d;
/**
 * For relations without a direction that matters: [2, 7] also matches [7, 2].
 */
const isSameEitherWay = ([a, b]: Sides, other: Sides) => isSame([a, b], other) || isSame([b, a], other);

export interface RelationKind extends ReturnType<typeof storedIn<RelationListName>> {
  /** Whether a relation that exists rules the wanted one out. */
  excludes(existing: Sides, wanted: Sides): boolean;
  refusal: TextKey;
  /** In the chooser. */
  label: TextKey;
  icon: DiplomacyIcon;
  /** In the list. */
  heading: TextKey;
  tag: TextKey;
  tagIcon?: DiplomacyIcon;
}

/**
 * `satisfies` checks each row yet keeps the literal keys, from which `RelationKey` is made. The
 * order of the rows is also the order in which loops over the kinds meet them.
 */
export const RELATION_KINDS = {
  war: {
    ...storedIn('wars', WAR),
    excludes: isSameEitherWay,
    refusal: 'scenarioEditorWarExists',
    label: 'scenarioEditorDiploAtWar',
    icon: 'atwar',
    heading: 'scenarioEditorWars',
    tag: 'scenarioEditorDiploAtWar',
  },
  alliance: {
    ...storedIn('alliances', PAIR),
    excludes: isSameEitherWay,
    refusal: 'scenarioEditorAllianceExists',
    label: 'scenarioEditorDiploAllied',
    icon: 'alliances',
    heading: 'scenarioEditorAlliances',
    tag: 'scenarioEditorDiploAllied',
  },
  nonAggressionPact: {
    ...storedIn('nonAggressionPacts', PAIR),
    excludes: isSameEitherWay,
    refusal: 'scenarioEditorNonAggressionPactExists',
    label: 'scenarioEditorDiploNonAggressionPact',
    icon: 'nonaggression',
    heading: 'scenarioEditorNonAggressionPacts',
    tag: 'scenarioEditorRelNonAggression',
  },
  guarantee: {
    ...storedIn('guarantees', DIRECTED),
    excludes: isSame,
    refusal: 'scenarioEditorGuaranteeExists',
    label: 'scenarioEditorDiploGuaranteeing',
    icon: 'guaranteeing',
    heading: 'scenarioEditorGuarantees',
    tag: 'scenarioEditorRelGuarantee',
  },
  embargo: {
    ...storedIn('embargoes', DIRECTED),
    excludes: isSameEitherWay,
    refusal: 'scenarioEditorEmbargoExists',
    label: 'scenarioEditorDiploEmbargoing',
    icon: 'embargo',
    heading: 'scenarioEditorEmbargoes',
    tag: 'scenarioEditorRelEmbargo',
  },
  puppet: {
    ...storedIn('puppets', PUPPET),
    // Compares the puppets alone, since a country can have one master. With 3 over 5 in the list,
    // 4 over 5 is refused, while 3 over 6 is accepted.
    excludes: ([, puppet], [, wanted]) => puppet === wanted,
    refusal: 'scenarioEditorAlreadyPuppet',
    label: 'scenarioEditorDiploPuppet',
    icon: 'puppet',
    heading: 'scenarioEditorPuppets',
    tag: 'scenarioEditorRelOverlord',
    tagIcon: 'overlord',
  },
} satisfies Record<string, RelationKind>;

export type RelationKey = keyof typeof RELATION_KINDS;

/**
 * Takes the country out of each kind of relation, whichever side it is on, and leaves the arrays
 * themselves in place.
 */
export function removeRelationsOf(lists: RelationLists, countryId: number): void {
  for (const kind of Object.values(RELATION_KINDS)) {
    const indexes = kind.sidesIn(lists).flatMap((sides, index) => (sides.includes(countryId) ? index : []));
    // From the back, because a removal moves all later entries down. For the indexes 1 and 4,
    // removing 1 first would put the other entry at 3, and the splice at 4 would hit its
    // neighbour.
    for (const index of indexes.reverse()) lists[kind.list].splice(index, 1);
  }
}
