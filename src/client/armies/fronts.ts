// Where an army has to stand: the stretches of friendly land that face its target.

import type { Country } from '@/simulation/countries/Country';
import { sumOf } from '@/simulation/foundations/collections';
import { findByIds } from '@/simulation/foundations/values';
import { detMat } from '@/simulation/maths/detMat';
import { spreadFrom } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import { withAllies } from '@/simulation/wars/allegiance';

interface Danger {
  source: Country | 'coastline' | 'navalInvasion';
  threat: number;
}

const COASTLINE: Danger = { source: 'coastline', threat: 0.25 };
const NAVAL_INVASION: Danger = { source: 'navalInvasion', threat: 0.5 };
const MIN_ENEMY_THREAT = 0.4;
const MAX_ENEMY_THREAT = 4;
/** How much of the power of an enemy's allies counts on his front. */
const CO_BELLIGERENT_SHARE = 0.3;

export interface Front {
  threat: number;
  provinces: Province[];
}

/** Connected friendly land. An army's units never leave the region in which they stand. */
export type Region = ReadonlySet<Province>;

/** Friendly land is that of the country, its allies and the hosts of its volunteers. */
function buildProvinceToBlobMap(country: Country, joinsAllies: boolean): Map<Province, Region> {
  const hosts = findByIds(country.gameProcessor.COUNTRIES, country.volunteersSentMap.keys());
  const friends = new Set([...withAllies(country), ...hosts]);
  const regions = new Map<Province, Region>();
  for (const friend of friends) {
    const belongs = ({ ownerCountry: owner }: Province) =>
      owner === friend || (joinsAllies && owner !== null && friends.has(owner));
    for (const seed of friend.provinceSet) {
      if (regions.has(seed)) continue;
      const region = spreadFrom(seed, belongs);
      for (const province of region) regions.set(province, region);
    }
  }
  return regions;
}

function getFrontThreat(country: Country, enemy: Country): number {
  const comrades = [...enemy.countriesAlliedWithSet].filter((ally) => country.isAtWarWith(ally));
  const power =
    enemy.stats.countryPowerScore + CO_BELLIGERENT_SHARE * sumOf(comrades, ({ stats }) => stats.countryPowerScore);
  const odds = Math.max(0, power) / Math.max(1, country.stats.countryPowerScore);
  return detMat.clamp(detMat.sqrt(odds), MIN_ENEMY_THREAT, MAX_ENEMY_THREAT);
}

/** Draws one country's fronts. It remembers what it has worked out, and so serves for one pass only. */
export class FrontSurvey {
  private readonly defenseThreatScores = new Map<Country, number>();
  private readonly regionMaps = new Map<boolean, Map<Province, Region>>();

  constructor(
    private readonly country: Country,
    private readonly threatenedCoasts: ReadonlySet<Province>,
  ) {}

  regionOf(province: Province, joinsAllies: boolean): Region | undefined {
    const regions = this.regionMaps.get(joinsAllies) ?? buildProvinceToBlobMap(this.country, joinsAllies);
    this.regionMaps.set(joinsAllies, regions);
    return regions.get(province);
  }

  /** The own country and allies are defended; anybody else is faced across the border. */
  frontsIn(region: Region, target: Country): Front[] {
    if (target === this.country) return this.buildDefenseFronts(region, target);
    const defence = this.country.isAlliedWith(target) ? this.buildDefenseFronts(region, target) : [];
    if (defence.length > 0) return defence;
    const provinces = this.getBorderProvincesInBlob(region, target);
    return provinces.length > 0 ? [{ threat: 1, provinces }] : [];
  }

  /** An ally's border counts only when he is at war with the target. */
  private getBorderProvincesInBlob(region: Region, target: Country): Province[] {
    return [...region].filter(({ ownerCountry: owner, connectingProvinces }) => {
      const staysOut = owner !== null && this.country.isAlliedWith(owner) && !owner.isAtWarWith(target);
      return !staysOut && connectingProvinces.some((neighbour) => neighbour.ownerCountry === target);
    });
  }

  private buildDefenseFronts(region: Region, defended: Country): Front[] {
    const fronts = new Map<Danger['source'], Front>();
    for (const province of region) {
      const danger = province.ownerCountry === defended && this.findWorstDanger(province);
      if (!danger) continue;
      const front = fronts.get(danger.source) ?? { threat: danger.threat, provinces: [] };
      front.provinces.push(province);
      fronts.set(danger.source, front);
    }
    return [...fronts.values()];
  }

  private findWorstDanger(province: Province): Danger | null {
    let worst: Danger | null = null;
    if (province.isCoastalProvince) worst = this.threatenedCoasts.has(province) ? NAVAL_INVASION : COASTLINE;
    for (const { ownerCountry: enemy, isOwnable, isImpassable } of province.connectingProvinces) {
      if (!enemy || !isOwnable || isImpassable || !this.country.isAtWarWith(enemy)) continue;
      const threat = this.defenseThreatScores.get(enemy) ?? getFrontThreat(this.country, enemy);
      this.defenseThreatScores.set(enemy, threat);
      if (threat > (worst?.threat ?? 0)) worst = { source: enemy, threat };
    }
    return worst;
  }
}
