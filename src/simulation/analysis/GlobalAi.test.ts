/*
 * Tests the shared analysis on small worlds: which blob a province belongs to, who borders whom,
 * how far countries are apart and how tense the world is. Refreshes are forced with
 * `onTick(true)`, so no case has to wait for the regular interval. Borders are the exception, as
 * they are read without a refresh.
 */
import { describe, expect, it, onTestFinished } from 'vitest';
import { modPresence } from '../registries';
import { testCountryIds } from '../testing/testMap';
import { createTestWorld, present } from '../testing/testWorld';
import { GlobalAi } from './GlobalAi';

const { A, B, C, D } = testCountryIds;

it("finds a conquered province in its new owner's blob, and the land beside it in the loser's new one", () => {
  const { game, a, b, at } = createTestWorld();
  const { provinceIdToBlobMap, blobToCountryMap } = game.globalAi;
  game.globalAi.onTick(true);
  game.changeProvinceOwner(at(2, 0), a);
  game.globalAi.onTick(true);
  const holders = [at(2, 0), at(3, 0)].map(({ id }) => blobToCountryMap.get(present(provinceIdToBlobMap.get(id)))?.id);
  expect(holders).toEqual([a.id, b.id]);
});

it("knows a country's borders as they are now: after a conquest next door, and after a mod's write", () => {
  const { game, a, b, at } = createTestWorld();
  const c = present(game.COUNTRIES.get(C));
  const facing = (neighbour: typeof a) => game.globalAi.getCountryBorders(a).get(neighbour) ?? [];
  // This first look also fills the border cache. The next one therefore shows that the conquest
  // dropped the stored answer.
  expect(facing(b)).toContain(at(1, 0));
  game.changeProvinceOwner(at(2, 0), c);
  expect(facing(c)).toContain(at(1, 0));

  // With a mod present, borders are searched anew at each call. The write below goes straight to
  // the province and announces nothing, so a cached answer would still name the old owner.
  modPresence.isAnyEnabled = true;
  // The flag is shared by the whole module and would otherwise leak into later cases.
  onTestFinished(() => {
    modPresence.isAnyEnabled = false;
  });
  at(2, 0).ownerCountry = b;
  expect(facing(c)).toEqual([]);
});

describe('distances', () => {
  it('run from border to border and follow conquests', () => {
    const { game, a, at } = createTestWorld();
    const from = (id: number) => [B, C, D].map((other) => game.globalAi.getCountryDistance(id, other));
    game.globalAi.onTick(true);
    expect(from(A)).toEqual([0, 320, 160]);
    game.changeProvinceOwner(at(3, 1), a);
    game.globalAi.onTick(true);
    // The conquered province touches the second country of the list, so its distance falls from
    // 320 to 0 while the others stay.
    expect(from(A)).toEqual([0, 0, 160]);
  });

  it('are those of the nearest puppets, and go back when a puppet is let go', () => {
    const { game, a, b } = createTestWorld({
      puppets: [
        { masterCountryId: A, puppetCountryId: B },
        { masterCountryId: D, puppetCountryId: A },
      ],
    });
    const distances = () => [game.globalAi.getCountryDistance(D, C), game.globalAi.getCountryDistance(D, B)];
    game.globalAi.onTick(true);
    // D rules A, and A rules B. B touches C, so D is at 0 from C as well. Within a family the
    // plain distance counts, which leaves 160 between D and B.
    expect(distances()).toEqual([0, 160]);
    a.puppetCountriesSet.delete(b);
    game.globalAi.onTick(true);
    // Without B, the family of D is D and A. D itself is now nearest to C, at about 288 against
    // 320 from A. B is an outsider again and touches A, hence the 0.
    expect(distances()).toEqual([Math.fround(Math.hypot(240, 160)), 0]);
  });

  it('come back infinite from a record', () => {
    const { game, d } = createTestWorld();
    // A country without provinces has no border to measure from, so its distance to the others is
    // infinite.
    d.provinceSet.clear();
    game.globalAi.onTick(true);
    const restored = new GlobalAi(game);
    // JSON has no infinity and writes null for it, so the trip through text shows whether the
    // record can bring it back.
    restored.deserialize(JSON.parse(JSON.stringify(game.globalAi.serializeForJoin())));
    expect(restored.getCountryDistance(A, D)).toBe(Infinity);
    expect(restored.serializeForJoin()).toEqual(game.globalAi.serializeForJoin());
  });
});

it('counts land at war once and conquered land at peace four times towards world tension', () => {
  const { game } = createTestWorld({ wars: [{ attackingCountryId: A, defendingCountryId: D }] });
  const quiet = createTestWorld();
  quiet.game.changeProvinceOwner(quiet.at(3, 1), quiet.c);
  for (const world of [game, quiet.game]) world.globalAi.onTick(true);
  // The countries at war hold 8 of the 21 provinces. In the quiet world a single conquered one
  // weighs 4. Divided by 21 and by the threshold of 0.6, that is about 0.63 and 0.32.
  expect([game, quiet.game].map(({ globalAi }) => globalAi.worldTension)).toEqual(
    [8, 4].map((tense) => Math.fround(tense / 21 / 0.6)),
  );
});
