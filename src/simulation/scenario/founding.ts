import type { BuildableItem } from '../config/buildableItems';
import { gameConfig } from '../config/gameConfig';
import { Country, type NewCountryRecord } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import type { ProvinceRecord } from '../provinces/Province';

/** Of each million inhabitants, so many count for the army. */
const SERVING_PEOPLE_PER_MILLION = 1_000_000 * 0.5;

export interface NewBuilding {
  id?: number;
  currentProvinceId: number;
  itemToBuild: Pick<BuildableItem, 'value'>;
}

/** Adds single countries, buildings and province states: from a scenario, from a saved world, or during play. */
export class Founding {
  /** An id that is missing or taken is replaced by a fresh one, which is written back into the record. */
  addNewCountry(this: GameProcessor, record: NewCountryRecord, keepId = false): Country {
    let id = record.id || this.takeId('nextCountryId');
    while (!keepId && this.resolveCountry(id)) id = this.takeId('nextCountryId');
    this.nextCountryId = Math.max(this.nextCountryId, id + 1);

    const identified = Object.assign(record, { id });
    const country = new Country(this, identified);
    this.COUNTRIES.add(country);
    this.resourcesProcessor.markSupplyGraphDirty();
    if (record.population) populate(country, record.population);
    this.events.emit('onNewCountry', identified);
    return country;
  }

  /** The living country of this id, else the capitulated one. */
  resolveCountry(this: GameProcessor, id: number | null | undefined): Country | undefined {
    return id == null ? undefined : (this.COUNTRIES.get(id) ?? this.CAPITULATED_COUNTRIES.get(id));
  }

  /** Adds one level, whatever stands there already. */
  addNewBuilding(this: GameProcessor, { id, currentProvinceId, itemToBuild }: NewBuilding): void {
    if (!id) this.takeId('nextBuildingId');
    const province = this.PROVINCES.get(currentProvinceId);
    if (!province) return;
    province.addBuilding(itemToBuild.value);
    const owner = province.ownerCountry;
    if (owner && itemToBuild.value === 'airport') {
      owner.addNewAirportProvince(province);
      this.refreshAllAirUnitAirports(owner);
    }
    if (owner && itemToBuild.value === 'port') owner.addNewPortProvince(province);
    this.events.emit('onBuildingsUpdated', province.id);
  }

  /** Leaves the owner's own set of provinces alone: that comes from the country's record. */
  addNetworkProvinceData(this: GameProcessor, record: ProvinceRecord): void {
    const province = this.PROVINCES.get(record.id);
    if (!province) {
      this.reportUnresolvedJoinId('provinces', 'province', record.id);
      return;
    }
    province.updateDataFromNetwork(record);
    const { ownerCountryId } = record;
    if (ownerCountryId !== undefined) province.ownerCountry = this.resolveCountry(ownerCountryId) ?? null;
    if (ownerCountryId != null && !province.ownerCountry) {
      this.reportUnresolvedJoinId(`province ${province.id} owner`, 'country', ownerCountryId);
    }
    this.events.emit('onBuildingsUpdated', province.id);
  }

  reportUnresolvedJoinId(where: string, kind: string, id: number | string): void {
    console.error(
      `[JOIN] ${where}: ${kind} ${id} is missing from the snapshot - client state will diverge from the server`,
    );
  }
}

function populate(country: Country, millions: number): void {
  const people = millions * SERVING_PEOPLE_PER_MILLION;
  country.manpower = people * gameConfig.countryStartingManpowerFractionBase;
  country.recruitablePopulation = people - country.manpower;
  for (const province of country.provinceSet) {
    province.manpower = country.manpower / country.provinceSet.size;
    province.recruitablePopulation = country.recruitablePopulation / country.provinceSet.size;
    province.basePopulation = province.manpower + province.recruitablePopulation;
  }
}
