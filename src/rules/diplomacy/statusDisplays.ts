/** The relations of the country that the diplomacy window shows, in whatever form the window holds countries. */
export interface ViewedRelations<Shown> {
  countriesAtWarWith?: Shown[];
  countriesEmbargoing?: Shown[];
  /**
   * The only relation that is a single country. Null and undefined both mean that there is no
   * master.
   */
  puppetMaster?: Shown | null;
  puppetCountries?: Shown[];
  countriesAlliedWith?: Shown[];
  countriesNonAggressionPactWith?: Shown[];
  /**
   * Countries that the viewed country guarantees. The next field holds the opposite direction.
   */
  countriesGuaranteeing?: Shown[];
  countriesGuaranteeingThisCountry?: Shown[];
  countriesWithCasusBelliAgainst?: Shown[];
  countriesSendingVolunteersTo?: Shown[];
  countriesReceivingVolunteersFrom?: Shown[];
}

/** One row of flags in the diplomacy window. A row without countries is not drawn. */
export interface DiplomacyStatusDisplay {
  id: string;
  order: number;
  iconPath: string;
  tooltipKey: string;
  /**
   * The type is chosen at each call, so the same row serves ids, names or whole countries and
   * returns whatever it was given.
   */
  getCountries<Shown>(viewed: ViewedRelations<Shown>): Shown[];
}

/**
 * `puppetMaster` is left out because it is not an array, so `list` could not return it.
 */
type CountryList = Exclude<keyof ViewedRelations<unknown>, 'puppetMaster'>;
type GetCountries = DiplomacyStatusDisplay['getCountries'];

/**
 * A relation that was not supplied counts as empty, so its row is not drawn.
 */
const list =
  (name: CountryList): GetCountries =>
  (viewed) =>
    viewed[name] ?? [];
const master: GetCountries = ({ puppetMaster }) => (puppetMaster ? [puppetMaster] : []);

/**
 * Icon and tooltip name the viewed country's own role, not that of the flags shown: a country with
 * a master gets `puppet`, and one with puppets gets `overlord`.
 */
const rows: [order: number, id: string, icon: string, tooltipKey: string, getCountries: GetCountries][] = [
  [10, 'atWar', 'atwar', 'diplomacyAtWarTooltip', list('countriesAtWarWith')],
  [20, 'embargo', 'embargo', 'diplomacyEmbargoTooltip', list('countriesEmbargoing')],
  [30, 'puppetMaster', 'puppet', 'diplomacyPuppetTooltip', master],
  [40, 'puppetCountries', 'overlord', 'diplomacyOverlordTooltip', list('puppetCountries')],
  [50, 'alliances', 'alliances', 'diplomacyAllianceTooltip', list('countriesAlliedWith')],
  [
    55,
    'nonAggressionPact',
    'nonaggression',
    'diplomacyNonAggressionPactTooltip',
    list('countriesNonAggressionPactWith'),
  ],
  [60, 'guaranteeing', 'guaranteeing', 'diplomacyGuaranteeingTooltip', list('countriesGuaranteeing')],
  [70, 'guaranteedBy', 'guaranteed', 'diplomacyGuaranteedByTooltip', list('countriesGuaranteeingThisCountry')],
  [80, 'casusBelli', 'casusbelli', 'diplomacyCasusBelliTooltip', list('countriesWithCasusBelliAgainst')],
  [
    90,
    'sendingVolunteers',
    'sendingVolunteers',
    'diplomacySendingVolunteersTooltip',
    list('countriesSendingVolunteersTo'),
  ],
  [
    100,
    'receivingVolunteers',
    'receivingVolunteers',
    'diplomacyReceivingVolunteersTooltip',
    list('countriesReceivingVolunteersFrom'),
  ],
];

/**
 * The table holds bare icon names: `atwar` becomes `assets/sprites/ui/diplomacyIcons/atwar.png`.
 */
export const statusDisplays: DiplomacyStatusDisplay[] = rows.map(([order, id, icon, tooltipKey, getCountries]) => ({
  id,
  order,
  iconPath: `assets/sprites/ui/diplomacyIcons/${icon}.png`,
  tooltipKey,
  getCountries,
}));
