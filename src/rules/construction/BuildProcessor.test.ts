/*
 * Exercises build orders, demolition and war justifications through player actions given to a
 * small test world, and checks the queues, stocks and events that result. Each test builds its own
 * world, so they share nothing but the global game config, which one test extends and then
 * restores. Cells are addressed by coordinates through `at`, and ticks are run only where progress
 * or a periodic check matters. The expected figures follow from the configured prices and times,
 * so a change of config can alter them.
 */
import { describe, expect, it, onTestFinished } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getBuildableItemIndex } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import { addBuilding, buildBase, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, listen, present, runTicks, type TestWorld } from '@/simulation/testing/testWorld';
import { give } from '../testing/orders';

/**
 * Stocks this large keep a refusal from being due to lack of means, unless a case takes them away
 * on purpose.
 */
function createRichWorld(): TestWorld {
  const world = createTestWorld();
  for (const country of world.game.COUNTRIES) {
    Object.assign(country, { money: 100_000, supplies: 10_000, construction: 10_000 });
  }
  return world;
}

const site = (value: string, province: Province) => ({
  targetProvinceId: province.id,
  itemIndex: getBuildableItemIndex(value),
});

/** Whether the order was taken. */
function order(country: Country, value: string, province: Province): boolean {
  // A refused order fails silently, so the growth of the queue is the sign that it was taken.
  const queued = country.buildItemQueue.size;
  give(country, 'NEW_BUILD_ORDER', site(value, province));
  return country.buildItemQueue.size > queued;
}

describe('build orders', () => {
  const makeBPuppet = ({ game, a, b }: TestWorld) => game.diplomacyProcessor.addPuppet(a, b);
  // Each row holds the title, the item, the cell, whether the order should be taken, and an
  // optional step that prepares the world. Cell 0,0 belongs to a, and 2,0 to b.
  const cases: [string, string, [number, number], boolean, ((world: TestWorld) => unknown)?][] = [
    ['a tank at home', 'tank', [0, 0], true],
    ['a fort abroad', 'fort', [2, 0], false],
    ['a fort with a puppet', 'fort', [2, 0], true, makeBPuppet],
    ['a tank with a puppet', 'tank', [2, 0], false, makeBPuppet],
    ['a port inland', 'port', [0, 0], false],
    ['a port on the coast', 'port', [0, 2], true],
    ['a ship without a port', 'warship', [0, 2], false],
    ['a ship in a port', 'warship', [0, 2], true, ({ at }) => addBuilding(at(0, 2), 'port')],
    ['a fighter without an airfield', 'fighter', [0, 0], false],
    ['a reactor that is not researched', 'nuclearPlant', [0, 0], false],
    ['a fort without construction', 'fort', [0, 0], false, ({ a }) => (a.construction = 299)],
    [
      'a second airfield while the first is queued',
      'airport',
      [0, 0],
      false,
      ({ a, at }) => order(a, 'airport', at(0, 0)),
    ],
  ];

  it.each(cases)('%s', (_, value, cell, isTaken, arrange) => {
    const world = createRichWorld();
    arrange?.(world);
    // Read after the preparation, because the airfield case already spends money there; what is
    // compared is the price of the tested order alone.
    const { money } = world.a;
    expect(order(world.a, value, world.at(...cell))).toBe(isTaken);
    expect(world.a.money < money).toBe(isTaken);
  });

  it('raise one building level at a time in a province, whoever ordered it, and units side by side', () => {
    const { game, a, b, at } = createRichWorld();
    game.diplomacyProcessor.addPuppet(a, b);
    const finished: string[] = [];
    game.events.on('onBuildFinished', (item) => finished.push(`${item.value} ${game.gameTickCounter}`));
    // The puppet b queues two units and a fort in one province, then its master adds a second fort
    // there.
    for (const value of ['infantry', 'infantry', 'fort']) order(b, value, at(2, 0));
    order(a, 'fort', at(2, 0));
    runTicks(game, 3100);
    // The forts take turns although they lie in two queues: the second gains nothing until the
    // first is done at 1540, and so ends at 3082. The infantry orders wait for neither the forts
    // nor each other and finish on the same tick.
    expect(finished).toEqual(['fort 1540', 'fort 3082', 'infantry 3084', 'infantry 3084']);
    expect([at(2, 0).buildings.fort, b.unitSet.size]).toEqual([2, 2]);
  });

  it('refund the part not yet built at the price paid, and all the men', () => {
    const { a, at } = createRichWorld();
    const { manpower } = a;
    order(a, 'infantry', at(0, 0));
    const item = present([...a.buildItemQueue.values()][0]);
    // A quarter of the time is left, so a quarter of the price is due back.
    item.timeToBuild = item.totalTimeToBuild / 4;
    // Changing the list price after the order shows that the refund goes by the price stored in
    // the order.
    present(a.buildableItems[0]).cost = 1;
    give(a, 'CANCEL_BUILD_ORDER', { targetItemId: item.id });
    // Infantry costs 4000 money and 500 supplies. A quarter returns 1000 and 125, hence 100,000 -
    // 4000 + 1000 = 97,000 and 10,000 - 500 + 125 = 9625. The men come back in full, whatever the
    // progress.
    expect([a.money, a.supplies, a.manpower, a.buildItemQueue.size]).toEqual([
      97_000,
      9625,
      expect.closeTo(manpower, 1),
      0,
    ]);
  });

  it('refund nothing for an item that takes no time', () => {
    const { a, at } = createRichWorld();
    // With a total time of zero the unbuilt share would be 0 / 0, so the processor takes it as
    // zero and the 4000 paid stay spent.
    present(a.buildableItems[0]).timeToBuildMonths = 0;
    order(a, 'infantry', at(0, 0));
    give(a, 'CANCEL_BUILD_ORDER', { targetItemId: [...a.buildItemQueue.keys()][0] });
    expect(a.money).toBe(96_000);
  });

  it('are lost with the province, or with the puppet', () => {
    const { game, a, b, c, at } = createRichWorld();
    game.diplomacyProcessor.addPuppet(a, b);
    order(b, 'infantry', at(2, 0));
    order(a, 'fort', at(2, 0));
    order(a, 'fort', at(2, 1));
    game.changeProvinceOwner(at(2, 0), c);
    // The fort in the lost province goes along with b's infantry, while the fort at 2,1 stays, as
    // b still owns that cell. Two forts at 3000 each leave 94,000, so nothing was refunded.
    expect([a.buildItemQueue.size, b.buildItemQueue.size, a.money]).toEqual([1, 0, 94_000]);
    game.diplomacyProcessor.removePuppet(a, b);
    // The end of the puppet's bond is noticed at the next progress step, which checks again
    // whether a may build there.
    runTicks(game, 1);
    expect(a.buildItemQueue.size).toBe(0);
  });

  it("make each of a mod's development factories dearer than the last", () => {
    const fort = present(gameConfig.buildableItems.find(({ value }) => value === 'fort'));
    // The entry goes in before the world is made, so that the countries' own item lists can
    // contain it.
    const itemIndex = gameConfig.buildableItems.push({ ...fort, value: 'developmentFactory' }) - 1;
    // The config is shared by the tests, so the entry is taken out again even when an expectation
    // fails.
    onTestFinished(() => void gameConfig.buildableItems.pop());
    const { a, at } = createRichWorld();
    for (let i = 0; i < 3; i++) give(a, 'NEW_BUILD_ORDER', { targetProvinceId: at(0, 0).id, itemIndex });
    // The surcharge is 100 times a power of the number ordered before: nothing for the first, 100
    // for the second, and 283 for the third, which is 100 times 2 to the power 1.5.
    expect([...a.buildItemQueue.values()].map(({ cost }) => cost)).toEqual([3000, 3100, 3283]);
    give(a, 'CANCEL_BUILD_ORDER', { targetItemId: [...a.buildItemQueue.keys()][0] });
    // Cancelling one of three lowers the count to two, so the next factory costs what the third
    // did.
    expect(a.buildableItems[itemIndex]?.cost).toBe(3283);
  });
});

describe('demolition', () => {
  it("is the owner's right, and drives ships out with the port's last level", () => {
    const { game, a, b, at } = createRichWorld();
    const harbour = at(3, 2);
    game.diplomacyProcessor.addPuppet(a, b);
    addBuilding(harbour, 'port', 2);
    addBuilding(at(3, 0), 'port');
    const ship = recruit(b, 'warship', harbour);
    runTicks(game, 1);
    // The master may build here but not demolish, so of these two orders only the owner's takes a
    // level off.
    give(a, 'DEMOLISH_BUILDING', site('port', harbour));
    give(b, 'DEMOLISH_BUILDING', site('port', harbour));
    expect([harbour.buildings.port, ship.isForcedRetreat]).toEqual([1, false]);
    give(b, 'DEMOLISH_BUILDING', site('port', harbour));
    expect([b.portProvinceSet.has(harbour), ship.isForcedRetreat]).toEqual([false, true]);
  });

  it('of an airfield moves its wings to the next one', () => {
    const { a, at } = createRichWorld();
    buildBase('airport', at(0, 0), at(1, 2));
    const wing = recruit(a, 'fighter', at(0, 0));
    give(a, 'DEMOLISH_BUILDING', site('airport', at(0, 0)));
    expect(wing.airportProvince).toBe(at(1, 2));
  });
});

describe('war justifications', () => {
  // Positions in the config's list of justification types, which the orders and the results both
  // use.
  const [CONQUEST, INDEPENDENCE, RETAKE_CORE] = [0, 1, 2];
  const justify = (country: Country, target: Country, casusBelliIndex: number) =>
    give(country, 'CREATE_CASUS_BELLI', { targetCountryId: target.id, casusBelliIndex });

  it('depend on cores, masters and wars', () => {
    const { game, a, b, c, d, at } = createRichWorld();
    const available = (country: Country, target: Country) =>
      game.buildProcessor.getAvailableCasusBelliForCountry(country, target);
    // Now b holds a core province of a, which gives a a second ground against b but gives b
    // nothing more against a.
    game.changeProvinceOwner(at(0, 0), b);
    game.diplomacyProcessor.addPuppet(c, d);
    expect([available(a, b), available(b, a), available(d, c), available(d, a)]).toEqual([
      [CONQUEST, RETAKE_CORE],
      [CONQUEST],
      [INDEPENDENCE],
      [],
    ]);
    startWar(a, b);
    expect(available(a, b)).toEqual([]);
  });

  it('are bought one at a time, take their time and then lapse', () => {
    const { game, a, d, at } = createRichWorld();
    game.changeProvinceOwner(at(1, 4), a);
    d.grossIncome = 1000;
    justify(d, a, RETAKE_CORE);
    justify(d, a, CONQUEST);
    // The second order is refused while the first is in preparation against the same target, so
    // one price of 7500 is paid.
    expect(d.money).toBe(100_000 - 7500);
    runTicks(game, 3000);
    // Preparation ended at tick 2998, and the 74,057 ticks of validity count from there, not from
    // the purchase.
    expect(d.casusBelliMap.get(a.id)).toEqual([{ casusBelliIndex: RETAKE_CORE, endTick: 2998 + 74_057 }]);
    expect(game.buildProcessor.getAvailableCasusBelliForCountry(d, a)).toEqual([CONQUEST]);

    // An end tick of -1 marks a justification without a time limit, which must outlive the dated
    // one beside it.
    d.casusBelliMap.get(a.id)?.push({ casusBelliIndex: CONQUEST, endTick: -1 });
    game.gameTickCounter = 2998 + 74_057;
    runTicks(game, 1);
    expect(d.casusBelliMap.get(a.id)).toEqual([{ casusBelliIndex: CONQUEST, endTick: -1 }]);
  });

  it('are dropped when war breaks out first', () => {
    const { game, a, d } = createRichWorld();
    const cancelled = listen(game, 'onCasusBelliCancelled');
    justify(d, a, CONQUEST);
    startWar(a, d);
    runTicks(game, 1);
    expect([cancelled.length, d.casusBelliQueue.size]).toEqual([1, 0]);
  });
});
