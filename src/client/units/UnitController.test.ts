// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { answer, approach } from '@/rules/testing/orders';
import { order, startWar } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import type { Unit } from '@/simulation/units/Unit';
import { type Cell, createCommandPost } from '../testing/hands';

/**
 * Each call builds its own post, so tests share no state. The helpers work on whole labels: any
 * unit of a stack stands for all of it, as `labelOf` maps them to the same label.
 */
function setUp() {
  const post = createCommandPost();
  const { game, at, run } = post;
  return {
    ...post,
    // The default sort compares as text, which gives numeric order only while the counts have one
    // digit. Tests with stacks of ten or more would need a comparing function.
    sizes: () => [...game.unitController.allLabels].map((label) => label.unitList.length).sort(),
    select(...units: (Unit | undefined)[]) {
      for (const unit of units) game.inputManager.selectUnit(post.labelOf(unit));
    },
    move(units: Unit[], cell: Cell) {
      order(units, at(...cell).gameProvince);
      // An order only marks its units. The controller splits and merges stacks in its update, so
      // the new labels exist only after this.
      run();
    },
  };
}

describe('stacks', () => {
  it('part when some of their units march, without a twitch, and merge again on arrival', () => {
    const { game, deploy, move, sizes, labelOf, setSpeed, runUntil, run, at } = setUp();
    const units = deploy('A', 'infantry', 5, [0, 0]);
    deploy('A', 'infantry', 4, [1, 0]);
    game.inputManager.selectUnit(labelOf(units[0]));
    move(units.slice(0, 2), [1, 0]);
    game.inputManager.unselectEverything(false);
    expect(sizes()).toEqual([2, 3, 4]);
    // The controller regroups marked units before it moves the labels, so the three who stay
    // already have a label of their own when the first step is taken. Regrouped only after the
    // step, they would start off with the leavers and jump back.
    expect(labelOf(units[4]).baseWorldPosition).toEqual(at(0, 0).centerPos);
    run(500);
    expect(labelOf(units[0]).baseWorldPosition.x).toBeCloseTo(at(0, 0).x + 0.2 * 80);

    setSpeed(4);
    runUntil(() => sizes().length === 2);
    // The two who left have joined the four: 2 + 4 = 6, beside the 3 who stayed.
    expect(sizes()).toEqual([3, 6]);
  });

  it('arrive off screen too, and show an arrow for a path that they got there', () => {
    const { game, deploy, move, sizes, labelOf, setSpeed, runUntil, run, select } = setUp();
    const [walker] = deploy('A', 'infantry', 1, [0, 0]);
    const [other] = deploy('A', 'infantry', 1, [0, 1]);
    // With the camera far away the walker's label is culled. That spares only the drawing: the
    // controller still moves its world position and regroups after the step, so the merge must
    // happen unseen.
    game.camera.setPosition(1280, 100);
    move([present(walker)], [0, 1]);
    expect(labelOf(walker).isCulled).toBe(true);
    setSpeed(4);
    runUntil(() => sizes().length === 1);
    setSpeed(0);

    move([present(other)], [1, 2]);
    select(other);
    // A selected label is updated even out of view, and makes its arrow in this frame because its
    // unit has a target path.
    run();
    expect(game.movementArrowsContainer.children).toHaveLength(1);
    game.inputManager.unselectEverything(true);
    // No frame has to pass, as a label that loses its selection destroys its arrow at once.
    expect(game.movementArrowsContainer.children).toHaveLength(0);
  });

  it('stay selected through an order, but not into a forced retreat', () => {
    const { game, deploy, move, select, selectedSizes, run } = setUp();
    const units = deploy('A', 'infantry', 3, [0, 0]);
    select(units[0]);
    move(units.slice(1), [1, 0]);
    expect(selectedSizes()).toEqual([1, 2]);

    present(units[0]).isForcedRetreat = true;
    // The flag was set directly, so no event has marked the units. Without this mark the next
    // frame would leave the stacks as they are.
    game.unitController.markUnitsForRegroup(units);
    run();
    expect(selectedSizes()).toEqual([2]);
  });

  it('that are taken over after a won civil war fly the own flag and can be selected', () => {
    const { game, deploy, country, run, clickLabel, labelOf, selectedSizes } = setUp();
    const [ship] = deploy('B', 'warship', 1, [1, 3]);
    const sides = { attackingCountryId: country('A').id, defendingCountryId: country('B').id };
    game.gameProcessor.diplomacyProcessor.addNewWar({ ...sides, isCivilWar: true });
    game.gameProcessor.destroyCountry(country('B'));
    // A label reads its owner once, in its constructor. The ship therefore needs a new label
    // before it counts as own, and this frame makes it.
    run();
    clickLabel(ship);
    expect([labelOf(ship).flagCountry.name, selectedSizes()]).toEqual([country('A').name, [1]]);
  });

  it('stay selected on their way when one of them is lost, and drop out when all are', () => {
    const { game, deploy, move, select, selectedSizes, labelOf, run, setSpeed } = setUp();
    const units = deploy('A', 'infantry', 3, [0, 0]);
    select(units[0]);
    setSpeed(3);
    move(units, [1, 0]);
    run(1000);
    setSpeed(0);
    // Taken while the stack is between two provinces. A label built without a given position
    // starts at its resting point, so an unchanged x below shows that the remaining two kept their
    // place on the way.
    const { x } = labelOf(units[2]).baseWorldPosition;
    game.gameProcessor.destroyUnit(present(units[0]));
    run();
    expect([selectedSizes(), labelOf(units[2]).baseWorldPosition.x]).toEqual([[2], x]);
    for (const unit of units.slice(1)) game.gameProcessor.destroyUnit(unit);
    // The removal event is handled at once, not in the next frame, so the selection has to be
    // empty without another run.
    expect(selectedSizes()).toEqual([]);
  });

  it('leave nothing of a destroyed unit behind', () => {
    const { game, deploy, sizes, run } = setUp();
    const units = deploy('A', 'tank', 3, [0, 0]);
    game.gameProcessor.destroyUnit(present(units[0]));
    run();
    expect(sizes()).toEqual([2]);
    // Models are made for the first unit of a label, so three tanks have one between them. It goes
    // with `units[0]`, and the label of the remaining two makes one for `units[1]`. A forgotten
    // entry would show up here as a second key.
    expect([...game.unitController.modelsByUnit.keys()]).toEqual([units[1]]);
    expect([game.UNIT_LABELS.getCount(), game.UNIT_SPRITES.getCount()]).toEqual([1, 1]);
  });

  it('pile up with own ground units lowest and aircraft on top, and from afar show only the lowest', () => {
    const { game, deploy, labelOf, run } = setUp();
    const kinds = [
      ['A', 'fighter'],
      ['B', 'infantry'],
      ['A', 'tank'],
      ['A', 'artillery'],
      ['A', 'infantry'],
    ] as const;
    const labels = kinds.map(([letter, type]) => deploy(letter, type, 1, [1, 1])[0]).map(labelOf);
    expect(labels.map((label) => label.stackIndex)).toEqual([4, 3, 2, 1, 0]);
    // Ground models stop above row 2, so the foreign infantry in row 3 has none. Aircraft are
    // judged by the place in their own column, which is why the fighter in row 4 still shows one.
    expect(labels.map((label) => Boolean(label.unitSprite?.parent))).toEqual([true, false, true, true, true]);

    game.camera.zoomAtScreenPoint(game.camera.screenCenter, 0.4);
    run();
    // A miniature in row 1 or higher takes itself off the layer unless it is selected, which
    // leaves the own infantry of row 0.
    expect(game.UNIT_LABELS.container.children).toEqual([labels[4]]);
  });

  // The controller compares its threshold with the apparent zoom, which depends on the window too:
  // zoom 0.6 gives full labels at 1920 by 1080, but miniatures at 1280 by 720.
  it.each([
    [1920, 1080, 0.6, false],
    [3840, 2160, 0.4, true],
    [1280, 720, 0.6, true],
    [1280, 720, 0.8, false],
  ])('in a window of %i by %i at zoom %d are miniatures: %s', (innerWidth, innerHeight, zoom, isMiniature) => {
    const { game, deploy, labelOf, run } = setUp();
    const [unit] = deploy('A', 'infantry', 1, [1, 1]);
    Object.assign(window, { innerWidth, innerHeight });
    // Assigning the window's size fires no resize event, so the game has to be told.
    game.resize();
    game.camera.zoomAtScreenPoint(game.camera.screenCenter, zoom);
    run();
    expect(labelOf(unit).isMiniature).toBe(isMiniature);
  });

  it('let aircraft circle over their province, and never stray from it', () => {
    const { deploy, labelOf, at, run } = setUp();
    const plane = present(labelOf(deploy('A', 'fighter', 1, [0, 0])[0]).unitSprite);
    const track = Array.from({ length: 20 }, () => {
      run(500);
      return { x: plane.x - at(0, 0).centerPos.x, y: plane.y - at(0, 0).centerPos.y };
    });
    // A set drops equal values, so the sizes match only if no two samples share an x. A plane that
    // was treated as motionless would repeat itself.
    expect(new Set(track.map(({ x }) => x)).size).toBe(track.length);
    expect(Math.max(...track.map(({ x, y }) => Math.hypot(x, y)))).toBeLessThan(60);
  });

  it('show ships at sea and hide them in port', () => {
    const { deploy, labelOf } = setUp();
    const ships = [deploy('A', 'warship', 1, [0, 3]), deploy('A', 'warship', 1, [0, 2])];
    // Both ships have labels; only the model differs. A ship that has arrived in a land province
    // hides its model.
    expect(ships.map(([ship]) => Boolean(labelOf(ship).unitSprite?.parent))).toEqual([true, false]);
  });

  // A split halves a stack and rounds down: 5 keeps 2, 7 keeps 3. Single units cannot be halved,
  // so their number is: of three or of two singles one stays selected, and a lone one stays as it
  // is. Selecting one takes a unit from each larger stack, but a single label out of nothing but
  // singles.
  it.each([
    ['unit-control-split', [5], [2]],
    ['unit-control-split', [3, 1], [1, 1]],
    ['unit-control-split', [1, 1, 1], [1]],
    ['unit-control-split', [7, 1, 1], [3, 1]],
    ['unit-control-split', [1], [1]],
    ['unit-control-select-one', [3, 4], [1, 1]],
    ['unit-control-select-one', [1, 1, 1], [1]],
  ] as const)('%s of %j keeps %j selected, until letting go merges the rest', (command, before, after) => {
    const { game, deploy, select, selectedSizes, sizes, run } = setUp();
    // Each count gets a province of its own, since like units in the same one would share a label.
    select(...before.map((count, row) => deploy('A', 'infantry', count, [0, row])[0]));
    game.$globalEvents.$emit(command);
    run();
    expect(selectedSizes()).toEqual(after);
    game.inputManager.unselectEverything(true);
    // No frame runs after letting go, so unselecting has to merge the parts by itself.
    expect(sizes()).toEqual(before.toSorted());
  });
});

describe('the arrow of a selected stack', () => {
  it('loses its tail on the way, is drawn anew for another route, and gives back its graphics memory', () => {
    const { deploy, move, select, labelOf, setSpeed, runUntil, at } = setUp();
    const units = deploy('A', 'motorized', 1, [0, 0]);
    // A function, because the label destroys its arrow and makes another when the route changes. A
    // kept reference would point to the old one.
    const arrow = () => present(labelOf(units[0]).movementArrow);
    select(...units);
    move(units, [0, 2]);
    // Read before the march, so these are the buffers of the first drawing. Read later, they could
    // belong to the redrawn arrow and say nothing about what was given back.
    const { buffers } = present(arrow().fillMesh).geometry;
    setSpeed(3);
    runUntil(() => units[0]?.currentProvince === at(0, 1).gameProvince);
    setSpeed(0);
    expect(arrow().getLocalBounds().top).toBeGreaterThan(at(0, 1).y - 5);
    expect(buffers.map(({ destroyed }) => destroyed)).toEqual(buffers.map(() => true));

    move(units, [1, 1]);
    expect(arrow().smoothPoints.at(-1)).toEqual({ x: at(1, 1).x - 15, y: at(1, 1).y });
  });

  // The tip stops 15 short of the goal: 80 - 15 = 65. For a goal only 10 away that would give -5,
  // an arrow pointing backwards, so a length of 5 is expected instead.
  it.each([
    ['a very near goal', 10, 0, 5],
    ['a goal beyond the seam', 80, 1, 65],
  ])('points the short way at %s', (_, offset, laps, length) => {
    const { game, deploy, move, select, labelOf, run, at } = setUp();
    const units = deploy('A', 'infantry', 1, [0, 0]);
    // One lap takes the map's width off the goal's x. By its coordinate the goal then lies far to
    // the left, while the short way over the seam is still 80 to the right, hence the rotation of
    // 0 below.
    Object.assign(at(1, 0).centerPos, { x: at(0, 0).x + offset - laps * game.mapWidth });
    select(...units);
    move(units, [1, 0]);
    run(500);
    const { arrowhead } = present(labelOf(units[0]).movementArrow);
    expect(arrowhead.rotation).toBeCloseTo(0);
    expect(arrowhead.x - at(0, 0).x).toBeCloseTo(length);
  });
});

describe('the fog of war', () => {
  it('lifts next to friendly land and troops, and falls when they are gone', () => {
    const { game, deploy, labelOf, country, run } = setUp();
    const spies = (
      [
        [2, 0],
        [3, 2],
      ] satisfies Cell[]
    ).map((cell) => deploy('B', 'infantry', 1, cell)[0]);
    const seen = () => spies.map((unit) => !labelOf(unit).isCulled);
    expect(seen()).toEqual([true, false]);

    const [scout] = deploy('A', 'warship', 1, [3, 3]);
    expect(seen()).toEqual([true, true]);
    game.gameProcessor.destroyUnit(present(scout));
    run();
    expect(seen()).toEqual([true, false]);

    country('B')._isHuman = true;
    approach(country('A'), 'OFFER_ALLIANCE', country('B'));
    answer(country('B'), true);
    run();
    // The scout is gone, so the second spy can be seen only through the alliance.
    expect(seen()).toEqual([true, true]);
  });

  it('and what can be clicked follow a change of the own country', () => {
    const { game, deploy, clickLabel, country, run } = setUp();
    const [ours] = deploy('A', 'infantry', 1, [1, 0]);
    const [theirs] = deploy('B', 'infantry', 1, [3, 0]);
    clickLabel(ours);
    game.setOwnCountry(country('B').id);
    // The controller notices the new country at the start of its next update, then drops all
    // labels and regroups all units for the new viewer.
    run();
    clickLabel(ours);
    // Shows two things: the old selection went with its label, and a click on a unit that is now
    // foreign selects nothing.
    expect(game.$store.state.selectedUnitIds).toEqual([]);
    clickLabel(theirs);
    expect(game.$store.state.selectedUnitIds).toEqual([[theirs?.id]]);
  });

  it.each([
    [0, 10, 105, '10'],
    [1, 5, 123, '5-7'],
    [2, 10, 105, '4-12'],
    [3, 10, 105, '?'],
  ])('with a lead of %i in encryption, %i units under label %i read "%s"', (lead, count, labelId, text) => {
    const { game, deploy, country } = setUp();
    const units = deploy('B', 'infantry', count, [2, 0]);
    // A label takes its id from this counter. It is set after deploying, because the deployed
    // stack's own label has already used up a number, and the label created below must get the one
    // in the table.
    game.unitController.nextLabelId = labelId;
    country('B').encryptionStrength = country('A').decryptionStrength + lead;
    expect(game.unitController.createLabel(units).getFuzzyCountText()).toBe(text);
  });
});

describe('a battle', () => {
  function fight(attacker: 'A' | 'B') {
    const post = setUp();
    const { game, deploy, country } = post;
    startWar(country('A'), country('B'));
    const forces = { A: deploy('A', 'tank', 3, [1, 0]), B: deploy('B', 'infantry', 2, [2, 0]) };
    post.move(forces[attacker], attacker === 'A' ? [2, 0] : [1, 0]);
    post.setSpeed(3);
    // A battle that has fought at least one tick is awaited, and the game is then stopped, so that
    // values which tests write into the battle are not overwritten by further ticks.
    post.runUntil(() => [...game.gameProcessor.BATTLES].some((battle) => battle.fightTicksCounter > 0));
    post.setSpeed(0);
    return { ...post, forces, marker: present([...game.battleSpritesController.markers.values()][0]) };
  }

  it.each([
    ['A', '63', 0x14e805],
    ['B', '36', 0xd10d0d],
  ] as const)('begun by %s reads %s for A', (attacker, text, tint) => {
    const { marker, run } = fight(attacker);
    // Progress counts for the attacker. When A attacks, it reads 63.7 as 63; when B attacks, A
    // reads its own share, 100 - 63.7 = 36.3, as 36.
    Object.assign(marker.gameBattle, { progress: 63.7, progressTrend: 0.3 });
    run();
    expect([marker.text, marker.base.tint]).toEqual([text, tint]);
  });

  it('of two strangers is shown from the side that the own volunteers serve', () => {
    const { game, marker, deploy, country, run } = fight('A');
    game.gameProcessor.diplomacyProcessor.addVolunteerAgreement(country('C'), country('B'), 1);
    game.setOwnCountry(country('C').id);
    deploy('C', 'infantry', 1, [3, 0]);
    Object.assign(marker.gameBattle, { progress: 63.7, progressTrend: 0.3 });
    run();
    const { isPlayerAttacker } = game.battleSpritesController.extractBattleData(marker.gameBattle);
    // B defends here and C has volunteers with it, so C reads the defender's 36 although neither
    // army is its own.
    expect([marker.text, marker.base.tint, isPlayerAttacker]).toEqual(['36', 0xd10d0d, false]);
  });

  it('is a riddle to somebody without a country, and gone when he looks from afar, in a window of any size', () => {
    const { game, marker, run } = fight('A');
    game.setOwnCountry(null);
    Object.assign(window, { innerWidth: 844, innerHeight: 390 });
    game.resize();
    run();
    expect([marker.text, marker.visible]).toEqual(['?', true]);
    game.camera.zoomAtScreenPoint(game.camera.screenCenter, 0.3);
    run();
    // Without an own country the controller's update ends early, but only after it has followed
    // the camera, so the switch to small labels still reaches the marker.
    expect(marker.visible).toBe(false);
  });

  it('opens its window on a click, feeds it, and says once that it has ended', () => {
    const { game, marker, drag, heard, run, forces, setSpeed } = fight('A');
    // Listening has to start before the click, or the first event would be missed. The lists go on
    // filling while the test runs.
    const [shown, updates, ends] = [heard('show-battle-info'), heard('update-battle-info'), heard('battle-ended')];
    drag([{ x: marker.x, y: marker.y }]);
    run(200);
    expect(shown).toMatchObject([{ battleType: 'land', isPlayerAttacker: true }]);
    expect(updates.length).toBeGreaterThan(0);

    for (const unit of forces.B) game.gameProcessor.destroyUnit(unit);
    setSpeed(3);
    run(1000);
    expect(ends).toHaveLength(1);
    expect(game.BATTLE_SPRITES.getCount()).toBe(0);
  });

  it('lets shells land only while the game runs', () => {
    const { game, deploy, move, setSpeed, run, runUntil } = fight('A');
    move(deploy('A', 'artillery', 1, [1, 0]), [2, 0]);
    setSpeed(1);
    runUntil(() => game.effectsContainer.children.length > 0);
    setSpeed(0);
    // Lets the effects already under way finish. The 250 passes that follow (5000 / 20) must then
    // bring no new one.
    run(500);
    for (let waited = 0; waited < 5000; waited += 20) {
      run();
      expect(game.effectsContainer.children).toHaveLength(0);
    }
  });

  it('explains each attack value by steps that multiply up to it', () => {
    const { marker, game } = fight('A');
    const { attackingUnits, defendingUnits } = game.battleSpritesController.extractBattleData(marker.gameBattle);
    for (const unit of [...attackingUnits, ...defendingUnits]) {
      const products = [unit.primaryBreakdown, unit.apBreakdown, unit.airAttackBreakdown].map((steps) =>
        steps.reduce((product, step) => (step.isBase ? step.value : product * step.multiplier), 0),
      );
      const shown = [unit.effectivePrimaryAttack, unit.effectiveArmorPiercing, unit.effectiveAirAttack];
      expect(products).toEqual(shown.map((value) => expect.closeTo(value)));
    }
  });

  it('at sea counts no combined arms, and hides no ship that flees behind the aircraft of its carrier', () => {
    const { game, deploy, country, labelOf, setSpeed, run, runUntil } = setUp();
    startWar(country('A'), country('B'));
    const fleet = ['warship', 'aircraftCarrier'].flatMap((type) => deploy('A', type, 1, [1, 3]));
    deploy('B', 'warship', 2, [1, 3]);
    setSpeed(1);
    // Waits until the battle itself holds a bonus above 1. Otherwise the 1 expected from the
    // extracted data would prove nothing.
    runUntil(() => [...game.gameProcessor.BATTLES].some(({ defenderSideModifiers: own }) => own.combinedArms > 1));
    setSpeed(0);
    const data = game.battleSpritesController.extractBattleData(present([...game.gameProcessor.BATTLES][0]));
    expect(data.defenderSideModifiers.combinedArms).toBe(1);

    for (const ship of fleet) game.gameProcessor.unitForceRetreat(ship);
    run(1000);
    const [ship, carrier, fighter] = [...fleet, game.gameProcessor.UNITS.get(fleet[1]?.carrierFighterId)].map((unit) =>
      labelOf(unit ?? undefined),
    );
    expect(fighter?.baseWorldPosition).toEqual(ship?.baseWorldPosition);
    // If the carrier had no label, `Infinity` makes the comparison fail instead of letting it pass
    // unnoticed.
    expect(fighter?.stackIndex).toBeGreaterThan(carrier?.stackIndex ?? Infinity);
  });

  it('is drawn, with its stacks, on the copy of the world that is in view', () => {
    const { game, marker, labelOf, forces, run } = fight('A');
    game.camera.zoomAtScreenPoint(game.camera.screenCenter, 0.6);
    // The view is centred just before the map's right edge, while the battle lies near the left
    // one. It must therefore be drawn on the next copy, to the right of the centre.
    game.camera.setPosition(game.mapWidth - 1, 1100);
    run();
    expect(marker.x).toBeGreaterThan(game.camera.screenCenter.x);
    // Marker and label work out their wrap separately. If they chose different copies, they would
    // be a whole map's width apart.
    expect(Math.abs(labelOf(forces.A[0]).screenX - marker.x)).toBeLessThan(40);
  });
});
