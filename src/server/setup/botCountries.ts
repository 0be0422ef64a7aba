// Fills the empty land of a map with made-up countries. No built-in game starts this way; it is there for mods.
import { BOT_COUNTRY_NAMES } from '@/rules/identities/botCountryNames';
import { generateCountryLook } from '@/rules/identities/countryLook';
import type { Country, NewCountryRecord } from '@/simulation/countries/Country';
import { ideologies } from '@/simulation/kinds';
import { type Draw, pickRandom } from '@/simulation/maths/random';
import type { Province } from '@/simulation/provinces/Province';
import type { WorldSetUp } from './newWorld';

const SEED_DRAWS = 100;
const GROWTH_PASSES = 50;
const MANPOWER_SHARE = 0.15;

type BotRecord = NewCountryRecord & { id: number; economy: number; militaryIndustry: number };

/**
 * Takes undefined as well, because a draw from an empty list yields no province.
 */
const isFreeLand = (province?: Province) => Boolean(province?.isPassableLand && !province.ownerCountry);

export class BotCountries {
  /**
   * Works in four stages whose order matters: seed the capitals, let the countries grow, give each
   * leftover province a country of its own, and only then hand out people and money, which depend
   * on the final size. Returns the records of the countries it made, which can be fewer or more
   * than the count asked for.
   */
  fillMapWithBotCountries(this: WorldSetUp, count: number): BotRecord[] {
    const { gameProcessor: game, chance } = this;
    const names = [...BOT_COUNTRY_NAMES];
    this.unsafeRandomShuffleArray(names);
    const nextName = () => names.shift() ?? `Free State ${game.nextCountryId}`;
    const records: BotRecord[] = [];

    for (let i = 0; i < count; i++) {
      const name = nextName();
      // All the draws are made even if an early one suits, and the last free province wins. When
      // none is free, the name is used up and no country is founded.
      const capital = Array.from({ length: SEED_DRAWS }, () => pickRandom(game.provincesByIndex, chance)).findLast(
        isFreeLand,
      );
      if (capital) records.push(this.generateNewRandomCountry(capital, name));
    }
    // The passes enclose the countries, so that they take turns and the first one cannot swallow
    // the map. Countries that were there before grow as well.
    for (let pass = 0; pass < GROWTH_PASSES; pass++) {
      for (const country of game.COUNTRIES) growByOneProvince(this, country);
    }
    for (const province of game.provincesByIndex.filter(isFreeLand)) {
      // Islands that nobody reached: small, so made rich.
      const record = this.generateNewRandomCountry(province, nextName());
      // The country has already been added with the single figures; the doubled ones reach it
      // through endow below.
      records.push({ ...record, economy: 2 * record.economy, militaryIndustry: 2 * record.militaryIndustry });
    }
    for (const record of records) {
      const country = game.COUNTRIES.get(record.id);
      if (country) endow(country, record, chance);
    }
    return records;
  }

  generateNewRandomCountry(this: WorldSetUp, province: Province, name: string): BotRecord {
    const { chance } = this;
    const ideology = pickRandom(Object.values(ideologies), chance) ?? ideologies.Authoritarian;
    const record = {
      name,
      aiName: name,
      ideology,
      ...generateCountryLook(ideology, chance),
      aiAggressiveness: 10.8 + 0.7 * chance(),
      economy: 5 + Math.floor(10 * chance()),
      militaryIndustry: 5 + Math.floor(10 * chance()),
      isHuman: false,
      provincesIdList: [province.id],
    };
    return { ...record, id: province.gameProcessor.addNewCountry(record).id };
  }

  /**
   * Land without an owner counts as foreign too, which is what lets growth start from these
   * provinces.
   */
  findCountryBorderProvinces(country: Country): Province[] {
    const isForeignLand = (province: Province) => province.isOwnable && province.ownerCountry !== country;
    return [...country.provinceSet].filter((province) => province.connectingProvinces.some(isForeignLand));
  }
}

function growByOneProvince(setUp: WorldSetUp, country: Country): void {
  // The list of neighbours is complete before the first one is taken, so land beyond a new
  // province waits for the next pass. Ownership is checked again for each, as the same neighbour
  // can be listed twice.
  for (const next of setUp.findCountryBorderProvinces(country).flatMap((province) => province.connectingProvinces)) {
    if (isFreeLand(next)) country.gameProcessor.changeProvinceOwner(next, country);
  }
}

function endow(country: Country, { economy, militaryIndustry }: BotRecord, chance: Draw): void {
  const { size } = country.provinceSet;
  // With 4 provinces and an economy of 10 there are 2,000,000 people: 300,000 as manpower and
  // 1,700,000 recruitable. Each province then holds 75,000 and 425,000, with a base of 500,000.
  const people = 0.05 * size * economy * 1_000_000;
  country.recruitablePopulation = (1 - MANPOWER_SHARE) * people;
  country.manpower = MANPOWER_SHARE * people;
  for (const province of country.provinceSet) {
    country.addCoreProvince(province);
    country.startingCoreProvinceIdSet.add(province.id);
    province.recruitablePopulation = country.recruitablePopulation / size;
    province.manpower = country.manpower / size;
    province.basePopulation = province.recruitablePopulation + province.manpower;
  }
  // For the same country this is 5000 + 400 + 5000, plus a random part of up to 1000.
  country.money = 500 * economy + 100 * size + chance() * economy * 100 + 5000;
  country.supplies = 200 * militaryIndustry;
  country.construction = 20 * size;
}
