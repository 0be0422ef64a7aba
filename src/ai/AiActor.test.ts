/*
 * Checks how a computer player and the director behind all of them decide, each test in a small
 * world of its own. The tests set the state of a country or the game, run one planner or tick by
 * hand, and read the outcome from the orders taken or from the actor's fields. Several also count
 * random draws or compare serialized records, since a restored player has to carry on exactly like
 * the one that was saved.
 */
import { describe, expect, it } from 'vitest';
import { techTree } from '@/rules/technology/techTree';
import { createRandom } from '@/simulation/maths/random';
import { actionTypes } from '@/simulation/orders/actions';
import { startWar } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import { AiActor } from './AiActor';
import { AiDirector } from './AiDirector';
import { AirUnitsAi } from './air/AirUnitsAi';
import { DiplomacyAi } from './diplomacy/DiplomacyAi';
import { EconomyAi } from './economy/EconomyAi';
import { TroopsAi } from './land/TroopsAi';
import { ManpowerAi } from './ManpowerAi';
import { NavalInvasionAi } from './naval/invasion/NavalInvasionAi';
import { NavalUnitsAi } from './naval/NavalUnitsAi';
import { WaterDangerMap } from './naval/WaterDangerMap';
import { NukeAi } from './nuclear/NukeAi';
import { actorOf, createPlannedWorld } from './testing/statecraft';

describe('a computer player', () => {
  it('draws its temperament in a fixed order, and nothing when it is restored', () => {
    const { game, a } = createPlannedWorld();
    const record = actorOf(a).serialize();
    // Repeats the actor's own draws from the same seed, so each index below is the place of a draw
    // in its construction. A draw added or moved there shifts all that follow. With a draw of 0.5,
    // the resource timeout would be 6171 + 2314 = 8485 ticks.
    const draws = Array.from({ length: 12 }, createRandom(`${a.id}aiactor${game.randomSeed}`).quick);
    expect(record.diplomacyAi.minDiplomacyResponseTicks).toBe(30 + 20 * present(draws[0]));
    expect(record.diplomacyAi.sendResourcesTimeoutTicks).toBe(Math.floor(6171 + 4628 * present(draws[2])));
    expect(record.economyActionTickFrequency).toBe(45 + Math.floor(30 * present(draws[9])));
    expect(record.visibilityRecalculationTickFrequency).toBe(100 + Math.floor(20 * present(draws[11])));

    game.removeCountryAiActor(a);
    // With another seed, any value drawn afresh instead of read from the record would show up as a
    // difference.
    game.randomSeed = 'another';
    const restored = new AiActor(game, a, record);
    expect(restored.constructionRng.drawCount).toBe(0);
    expect(JSON.stringify(restored)).toBe(JSON.stringify(record));
  });

  it('starts afresh from no record, as each of its planners does', () => {
    const { game, a } = createPlannedWorld();
    const actor = actorOf(a);
    game.removeCountryAiActor(a);
    // The seed is unchanged here, so a second actor made from nothing has to draw the same values
    // as the first.
    expect(JSON.stringify(new AiActor(game, a, null))).toBe(JSON.stringify(actor));
    const planners = [TroopsAi, NavalInvasionAi, NukeAi, WaterDangerMap, DiplomacyAi, EconomyAi, ManpowerAi];
    for (const Planner of planners) expect(() => new Planner(actor, null)).not.toThrow();
    // These two also take the planner of the troops, so they cannot join the list above.
    expect(() => new NavalUnitsAi(actor, actor.troopsAi, null)).not.toThrow();
    expect(() => new AirUnitsAi(actor, actor.troopsAi, null)).not.toThrow();
  });

  it('as a puppet looks at its neighbours but takes no initiative', () => {
    const { game, a, b } = createPlannedWorld(0);
    game.diplomacyProcessor.addPuppet(b, a);
    actorOf(a).onDiplomacyTick();
    // The neighbour shows that the tick did its work. Without this check, the empty map of
    // relations below could also mean that nothing had run.
    expect([...actorOf(a).neighbourSet]).toEqual([b]);
    expect(actorOf(a).diplomacyAi.countryRelationsMap.size).toBe(0);
  });

  it('as a great power researches towards the bomb and favours bombers', () => {
    const { game, a, takeOrders } = createPlannedWorld();
    const actor = actorOf(a);
    const [plain, nuclear] = [false, true].map((leads) =>
      present([...techTree.values()].find((tech) => Boolean(tech.leadsToNuclear) === leads)),
    );
    // One technology of each kind is on offer, so the order shows which one was preferred.
    a.rolledTechsForSelection = [present(plain), present(nuclear)];
    actor.selectNewTech();
    expect(takeOrders()).toMatchObject([{ type: actionTypes.SELECT_TECH, techId: nuclear?.id }]);
    // No draw was made, so the choice came from the preference and not from chance.
    expect(game.aiRandom.drawCount).toBe(0);
    const bombersOfTheGreat = present(actor.getUnitSelectionList().bomber);

    // At rank 5 the country no longer counts as great: its choice now costs one random draw, and
    // its weight for bombers falls by 10.
    game.globalAi.topPowerRankMap.set(a.id, 5);
    actor.selectNewTech();
    expect(game.aiRandom.drawCount).toBe(1);
    expect(actor.getUnitSelectionList().bomber).toBe(bombersOfTheGreat - 10);
  });

  // Both cases start at speed 4 and expect a move of one step: up to 5 with no men left, down to 3
  // with a billion.
  it.each([
    ['mobilises when it runs out of men', 0, 5],
    ['sends men home when it has plenty and its economy suffers', 1e9, 3],
  ])('%s, a step every half year', (_, manpower, mobilisationSpeedIndex) => {
    const { game, a, takeOrders } = createPlannedWorld();
    Object.assign(a, { manpower, mobilisationSpeedIndex: 4, mobilisationProductionModifier: 0.5 });
    const steps: unknown[] = [];
    // Runs the planner at every hundredth tick up to 11,900 and notes when it gives an order. The
    // two expected orders lie 9300 ticks apart, and any further one would fail the comparison.
    for (let tick = 0; tick < 12_000; tick += 100) {
      game.gameTickCounter = tick;
      actorOf(a).manpowerAi.onTick();
      steps.push(...takeOrders().map((order) => [tick, order]));
    }
    const order = { type: actionTypes.SET_MOBILISATION_SPEED, mobilisationSpeedIndex };
    expect(steps).toMatchObject([
      [300, order],
      [9600, order],
    ]);
  });
});

describe('the director', () => {
  it('is keenest in a calm world, and a copy made between two refreshes is as keen as the original', () => {
    const { game, a, b } = createPlannedWorld();
    const director = game.aiDirector;
    director.onTick();
    expect(director.aggressivenessMultiplier).toBe(2);

    game.gameStartCooldownMonths = 48;
    director.onTick();
    // The copy is made 99 ticks after the director last ran and gets no tick of its own, so it
    // must be as keen from the record and the game alone.
    game.gameTickCounter += 99;
    const copy = new AiDirector(game);
    copy.deserialize(director.serializeForJoin());
    expect(copy.aggressivenessMultiplier).toBe(director.aggressivenessMultiplier);

    startWar(a, b);
    // This makes it 100 ticks since the last run, and the director now takes the war into account:
    // its multiplier falls from 2 in the calm world to 1.
    game.gameTickCounter++;
    director.onTick();
    expect(director.aggressivenessMultiplier).toBe(1);
  });
});
