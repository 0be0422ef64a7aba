/*
 * Puts numbers on danger in two stages. First the neighbours along the collected borders are
 * scored by size, army, war and alliances, and the result is stored on the TroopsAi. Blobs are
 * then scored from those stored values together with their own strategic value and coast. The
 * second stage therefore sees the neighbours as they were at the last scoring.
 */
import type { Blob } from '@/simulation/analysis/blobs';
import { type BorderMap, COASTLINE, isCountry, keyOf, type NeighbourKey } from '@/simulation/analysis/borders';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/maths/detMat';
import type { TroopsAi } from './TroopsAi';

const UNOWNED_LAND_THREAT = 3;
/**
 * Applied at the very end and to countries only; the values for coastline and unowned land are
 * used as they are.
 */
const COUNTRY_THREAT_SCALE = 5;
const ALLY_THREAT_FACTOR = 0.1;
/** Of a war that is planned, against one that is being fought. */
const PLANNED_WAR_WEIGHT = 0.7;
/** How far off a guess at a foreign army can be, from lowest to highest. */
const ESTIMATION_SPREAD = 0.4;
const BLOB_SCORE_PER = { strategicValue: 5, coastalProvince: 5, neighbourThreat: 20 };

export interface BlobThreat {
  ownStratValue: number;
  coastalThreat: number;
  neighborThreats: number;
  total: number;
}

/** How dangerous each neighbour is, and from that, how badly each piece of land needs troops. */
export class Threats {
  /** The country's own borders, and those of its allies with a common enemy. */
  getReachableOwnAndAllyNeighbourProvinceMap(this: TroopsAi): BorderMap {
    const { country } = this;
    const { globalAi } = this.gameProcessor;
    // A copy, because allied borders are added below and the map of globalAi must not change with
    // them.
    const borders = new Map(globalAi.getCountryBorders(country));
    for (const ally of country.isAtWar ? country.countriesAlliedWithSet : []) {
      for (const [neighbour, provinces] of globalAi.getCountryBorders(ally)) {
        // The ally has to be at war with the same enemy, or its border is of no use as a front.
        if (!isCountry(neighbour) || !country.isAtWarWith(neighbour) || !ally.isAtWarWith(neighbour)) continue;
        // concat returns a new array, so the lists that belong to globalAi stay as they were.
        borders.set(neighbour, borders.get(neighbour)?.concat(provinces) ?? provinces);
      }
    }
    return borders;
  }

  calculateNeighbourThreatScores(this: TroopsAi): Map<NeighbourKey, number> {
    // An army of none counts as one unit, which avoids a division by zero.
    const ownUnitCount = this.countAvailableLandUnits(this.country) || 1;
    const adjacent = this.ai.findNeighbourCountriesSet();
    const scores = new Map<NeighbourKey, number>();
    for (const neighbour of this.neighbourBorderProvinceMap.keys()) {
      // Stays in force when the neighbour is empty, which is how unowned land appears among the
      // keys.
      let threat = UNOWNED_LAND_THREAT;
      if (neighbour === COASTLINE) threat = this.coastalThreatLevel;
      else if (neighbour) threat = rateCountry(this, neighbour, ownUnitCount, adjacent.has(neighbour));
      scores.set(keyOf(neighbour), threat);
    }
    return scores;
  }

  /** Each foreign army is misjudged once, and the same way ever after. */
  getCountryUnitEstimationRandomModifier(this: TroopsAi, other: Country): number {
    const known = this.countriesIdToRandomEstimationModifierMap.get(other.id);
    if (known !== undefined) return known;
    // Ranges from 0.8 up to just under 1.2. The draw is made even when the setting discards it, so
    // the shared random sequence advances equally either way.
    const drawn = 1 + ESTIMATION_SPREAD * (this.gameProcessor.aiRandom.quick() - 0.5);
    const modifier = gameConfig.enableRandomnessForAiTroops ? drawn : 1;
    this.countriesIdToRandomEstimationModifierMap.set(other.id, modifier);
    return modifier;
  }

  calculateAllBlobThreatScores(this: TroopsAi, blobs: readonly Blob[]): { blob: Blob; scoreBreakdown: BlobThreat }[] {
    return blobs.map((blob) => ({ blob, scoreBreakdown: this.calculateBlobThreatScore(blob) }));
  }

  /** An ally's land counts only where it faces one of the country's enemies. */
  calculateBlobThreatScore(this: TroopsAi, blob: Blob): BlobThreat {
    const { country } = this;
    const { globalAi } = this.gameProcessor;
    const isOwn = globalAi.blobToCountryMap.get(blob) === country;
    const neighbours = globalAi.blobToNeighbourCountriesMap.get(blob);

    let ownStratValue = BLOB_SCORE_PER.strategicValue * (globalAi.blobToStrategicValueMap.get(blob) ?? 0);
    let coastalThreat = BLOB_SCORE_PER.coastalProvince * (globalAi.blobToCoastalProvinceMap.get(blob)?.size ?? 0);
    // Without a neighbour entry the strategic value counts a second time as coastal threat: a
    // value of 10 and 4 coastal provinces give 50 + (20 + 50) = 120.
    if (!neighbours) coastalThreat += ownStratValue;
    if (!isOwn) {
      ownStratValue *= this.allyHelpModifier;
      coastalThreat *= this.allyHelpModifier;
    }

    let neighborThreats = 0;
    for (const neighbour of neighbours ?? []) {
      // An ally's blob may border on the country itself, which is no threat. For an own blob all
      // other neighbours count, at war or not.
      if (neighbour === country || !(isOwn || country.isAtWarWith(neighbour))) continue;
      neighborThreats += BLOB_SCORE_PER.neighbourThreat * (this.neighbourThreatScoreMap.get(neighbour.id) ?? 0);
    }

    let total = ownStratValue + coastalThreat + neighborThreats;
    // Only the total is raised, so it can be more than the sum of the three parts returned with
    // it.
    if (isOwn) total = detMat.max(total, this.minimumBlobThreatScore);
    else if (neighborThreats === 0) total = 0;
    return { ownStratValue, coastalThreat, neighborThreats, total };
  }
}

export function findCommonEnemies(country: Country, ally: Country): Country[] {
  return [...country.countriesAtWarWithSet].filter((enemy) => ally.isAtWarWith(enemy));
}

/**
 * An equal neighbour has a ratio of 1 and scores 5 in peace. At war it is 1 * 3 + 6 = 9, so 45; as
 * the planned target 2.1 + 4.2 = 6.3, so 31.5. A casus belli on either side lifts the 9 to 15, so
 * 75.
 */
function rateCountry(troops: TroopsAi, other: Country, ownUnitCount: number, isAdjacent: boolean): number {
  const { country, plannedTarget, warThreatIncreaseMod } = troops;
  const sizeShare = other.provinceSet.size / (country.provinceSet.size || 1);
  const guessedUnitCount = troops.countAvailableLandUnits(other) * troops.getCountryUnitEstimationRandomModifier(other);
  const armyShare = guessedUnitCount / ownUnitCount;
  // The power below 1 flattens large ratios: a neighbour twice as strong rates about 1.74, not 2.
  let threat = detMat.max(detMat.pow(sizeShare / 2 + armyShare / 2, 0.8), troops.coastalThreatLevel);

  const isAtWar = country.isAtWarWith(other);
  if (isAtWar || other === plannedTarget) {
    const weight = isAtWar ? 1 : PLANNED_WAR_WEIGHT;
    threat = threat * (weight * warThreatIncreaseMod) + 2 * warThreatIncreaseMod * weight;
    if (country.holdsCasusBelliAgainst(other) || other.holdsCasusBelliAgainst(country)) threat = heighten(threat);
    // Such an enemy is on the list only because an ally borders on it.
    if (!isAdjacent) threat *= troops.noDirectBorderAllyHelpModifierFactor;
  }
  // Friends of the planned target are watched more closely if they live next door, since the
  // attack may bring them in.
  if (isAdjacent && plannedTarget?.isAlliedWith(other)) threat = heighten(threat);
  if (country.isAlliedWith(other)) threat *= ALLY_THREAT_FACTOR;
  return threat * COUNTRY_THREAT_SCALE;
}

/**
 * The added part matters most for small values: 1 becomes 3, while 9 becomes 15.
 */
function heighten(threat: number): number {
  return threat * 1.5 + 1.5;
}
