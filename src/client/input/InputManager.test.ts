// @vitest-environment happy-dom
import { afterEach, describe, expect, it, vi } from 'vitest';
import { mapModes } from '@/app/mapModes';
import { gameConfig } from '@/simulation/config/gameConfig';
import { createFlagData } from '@/simulation/countries/FlagData';
import { idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { actionTypes } from '@/simulation/orders/actions';
import { addBuilding, startWar } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import { getBuildEffectLines } from '../countries/buildEffects';
import { createCommandPost } from '../testing/hands';
import { roomFor } from './building/building';

/**
 * Button 2 is the secondary mouse button in DOM pointer events.
 */
const RIGHT = { button: 2 };
const WHOLE_SCREEN = [
  { x: 1, y: 1 },
  { x: 1900, y: 1000 },
];

// Fake timers or a focused input left over from one test would change the next: the keys rest
// while an input has the focus.
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

describe('selecting', () => {
  it('by a box takes only own stacks and tells the interface once', () => {
    const { deploy, drag, heard, selectedSizes, spot } = createCommandPost();
    deploy('A', 'infantry', 2, [0, 0]);
    deploy('A', 'tank', 1, [1, 1]);
    deploy('B', 'infantry', 4, [2, 0]);
    const reports = heard('selected-units-data');
    drag(WHOLE_SCREEN);
    // One report of three units: two infantry and one tank. The four units of B lie in the box too
    // but are not counted.
    expect(reports.map((units) => units.length)).toEqual([3]);

    // With Shift, a box around nothing adds nothing and keeps what was selected. Without Shift it
    // clears the selection, as the last drag shows.
    const emptyBox = [spot(5, 0), spot(6, 1)];
    // Both ends share one y, so this box has no height. It must leave the selection alone, even
    // without Shift.
    const line = [spot(5, 0), { ...spot(5, 0), x: spot(6, 0).x }];
    drag(emptyBox, { shiftKey: true });
    drag(line);
    expect(selectedSizes()).toEqual([2, 1]);
    drag(emptyBox);
    expect(selectedSizes()).toEqual([]);
  });

  it('by clicks: alone, toggled with Shift, and all of a category with a double click', () => {
    const { deploy, clickLabel, selectedSizes } = createCommandPost();
    const [infantry] = deploy('A', 'infantry', 2, [0, 0]);
    const [tank] = deploy('A', 'tank', 1, [1, 1]);
    const [fighter] = deploy('A', 'fighter', 3, [1, 1]);
    // Each row holds the unit, whether Shift is down and the stack sizes selected afterwards. The
    // rows build on each other: Shift adds the tank to the fighters, and Shift on the fighters
    // takes them out again. The second click on the infantry counts as a double click and brings
    // in the tank but not the fighters, and the third starts afresh with the infantry alone.
    const clicks = [
      [fighter, false, [3]],
      [tank, true, [3, 1]],
      [fighter, true, [1]],
      [infantry, false, [2]],
      [infantry, false, [2, 1]],
      [infantry, false, [2]],
    ] as const;
    for (const [unit, shiftKey, sizes] of clicks) {
      clickLabel(unit, { shiftKey });
      expect(selectedSizes()).toEqual(sizes);
    }
  });

  it('an army splits the stacks that are only partly in it', () => {
    const { game, deploy, run } = createCommandPost();
    const ids = idsOf(deploy('A', 'infantry', 3, [0, 0]));
    deploy('A', 'fighter', 1, [0, 0]);
    // Only the middle one of three infantry belongs to an army. Asking for the reserves must
    // therefore split the stack and select the first and third, while the fighter in the same
    // province stays out because the category is land.
    const request = { unitAssignments: new Map([[present(ids[1]), 'first']]), category: unitCategories.LAND };
    game.$globalEvents.$emit('army-select-units', { ...request, armyId: 'reserves' });
    run();
    expect(game.$store.state.selectedUnitIds).toEqual([[ids[0], ids[2]]]);
  });

  it('is not undone by the release of a press that began on a panel', () => {
    const { deploy, drag, pointer, spot, selectedSizes } = createCommandPost();
    deploy('A', 'infantry', 1, [0, 0]);
    drag(WHOLE_SCREEN);
    // This release has no press on the map before it, so it must not count as a click on the
    // province and clear the selection.
    pointer('up', spot(1, 1));
    expect(selectedSizes()).toEqual([1]);
  });
});

describe('move orders', () => {
  // Deploys one stack of three infantry and selects it with a box, so that a right drag can follow
  // at once.
  function holdArmy() {
    const post = createCommandPost();
    const units = post.deploy('A', 'infantry', 3, [0, 1]);
    post.drag(WHOLE_SCREEN);
    // Taking the orders also empties the list, so each call sees only what came since the last
    // one. An order without a target would show up as false and fail the comparison.
    const targets = () => post.takeOrders().map((order) => 'targetProvinceId' in order && order.targetProvinceId);
    return { ...post, units, targets };
  }

  it.each([
    [{}, actionTypes.UNIT_MOVE],
    [{ shiftKey: true }, actionTypes.UNIT_MOVE_APPEND_PATH],
    [{ shiftKey: true, ctrlKey: true }, actionTypes.UNIT_SUPPORT_ATTACK],
  ])('a right click with %j sends order %i', (keys, type) => {
    const { drag, spot, at, takeOrders, units } = holdArmy();
    drag([spot(1, 1)], { ...RIGHT, ...keys });
    // The whole stack goes into one order; the keys change its type and nothing else.
    expect(takeOrders()).toEqual([{ type, unitsIdList: idsOf(units), targetProvinceId: at(1, 1).id, moveFlags: 0 }]);
  });

  it('a drag bridges gaps, skips neutral land and the sea, and shortens when drawn back', () => {
    const { drag, spot, at, targets } = holdArmy();
    // Neutral (2, 1) and the sea at (1, 3) drop out of the targets. Own (1, 1) is in them although
    // the drag does not name it, because the path from (1, 0) to (1, 2) is closed through it.
    drag([spot(1, 0), spot(2, 1), spot(1, 3), spot(1, 2)], RIGHT);
    expect(targets()).toEqual([at(1, 0).id, at(1, 1).id, at(1, 2).id]);
    // Going back from (1, 2) to (1, 1) takes the last province off the path again, which leaves
    // two targets.
    drag([spot(1, 0), spot(1, 1), spot(1, 2), spot(1, 1)], RIGHT);
    expect(targets()).toEqual([at(1, 0).id, at(1, 1).id]);
    // The highlight of a province on the path must be gone once the drag is over.
    expect(at(1, 1).filters ?? []).toEqual([]);
  });

  it('go neither into neutral land nor out of the build mode', () => {
    const { game, drag, spot, targets } = holdArmy();
    drag([spot(2, 1)], RIGHT);
    // In the build mode a right click on own land is no move order, though the army is still
    // selected. The one empty list at the end covers this drag and the one into neutral land.
    game.$store.commit('mapMode', mapModes.UNIT_BUILD);
    drag([spot(1, 1)], RIGHT);
    expect(targets()).toEqual([]);
  });

  it('against a coast without landing craft say why, after one search for like units', () => {
    const { game, drag, spot, country, heard } = holdArmy();
    startWar(country('A'), country('D'));
    const hints = heard('show-cursor-hint');
    // The spy only counts: the real search still runs and decides whether a path exists.
    const findPath = vi.spyOn(game.gameProcessor.pathfinder, 'findPath');
    drag([spot(1, 4)], RIGHT);
    // Three units fail to land, yet the player reads one hint.
    expect(hints.map((hint) => hint.text)).toEqual(['Landing Craft required in adjacent waters to land here']);

    startWar(country('A'), country('B'));
    // Drops the searches of the landing attempt, so that only those of the next order are counted.
    findPath.mockClear();
    drag([spot(3, 0)], RIGHT);
    // Three like units share one search. The hint count still includes the one from the coast, so
    // 1 means that this order added none.
    expect([findPath.mock.calls.length, hints.length]).toEqual([1, 1]);
  });
});

describe('the build mode', () => {
  // Money and materials are plentiful, so the number of orders depends on the place and the keys,
  // not on the price.
  function openBuildMode(itemValue: string) {
    const post = createCommandPost();
    Object.assign(post.country('A'), { money: 1e9, construction: 1e9, supplies: 1e9 });
    post.game.$store.commit('mapMode', mapModes.UNIT_BUILD);
    post.game.$store.commit('selectedBuildItemValue', itemValue);
    post.run();
    return post;
  }

  it('orders several levels with Ctrl, as far as there is room, and nothing abroad', () => {
    const { game, drag, spot, at, takeOrders } = openBuildMode('fort');
    drag([spot(2, 0)]);
    expect(takeOrders()).toEqual([]);
    drag([spot(0, 0)], { ctrlKey: true });
    // Ctrl turns one click into five orders where there is room for them.
    expect(takeOrders()).toHaveLength(5);

    const { gameProvince } = at(1, 0);
    const fort = present(game.inputManager.getSelectedBuildItem());
    // Fills the province until two levels are left, so that the same click yields two orders
    // instead of five.
    addBuilding(gameProvince, 'fort', roomFor(fort, gameProvince) - 2);
    drag([spot(1, 0)], { ctrlKey: true });
    expect(takeOrders()).toHaveLength(2);
    // A maximum of 0 means no limit: the forts that are already there no longer hold back the full
    // five.
    Object.assign(fort, { maxBuildingLevel: 0 });
    drag([spot(1, 0)], { ctrlKey: true });
    expect(takeOrders()).toHaveLength(5);
  });

  it('demolishes the own building at the pointer, and no foreign one', () => {
    const { game, drag, at, run, takeOrders } = openBuildMode('demolish');
    for (const graphics of [at(1, 0), at(2, 0)]) {
      addBuilding(graphics.gameProvince, 'fort');
      // The icon must exist before its place on the screen can be asked for, hence a run after the
      // building is added.
      run();
      drag([game.camera.worldToScreenPosition(present(graphics.buildingSprites.get('fort')))]);
    }
    // Two icons were clicked, but the list must hold exactly one order, for the own province.
    expect(takeOrders()).toMatchObject([{ type: actionTypes.DEMOLISH_BUILDING, targetProvinceId: at(1, 0).id }]);
  });

  it('previews the item that is chosen while the pointer rests, but not where a click would select a unit', () => {
    const { game, pointer, spot, run, deploy, labelOf } = openBuildMode('fort');
    // Reads the figure of each line, which stands second after its icon. The plate behind the
    // lines has no children and falls out through the empty list.
    const texts = () =>
      game.countryController.buildCostSpritesContainer.children.flatMap((line) => line.children[1] ?? []);
    pointer('move', spot(0, 0));
    run();
    expect(texts()[0]).toHaveProperty('text', '+15%');
    // The pointer does not move here. The next run alone must exchange the text for that of the
    // new item.
    game.$store.commit('selectedBuildItemValue', 'infantry');
    run();
    expect(texts()).toMatchObject([{ text: '+1' }]);
    const label = labelOf(deploy('A', 'infantry', 1, [0, 0])[0]);
    // The label stands in the same province, but a click on it would select the unit, so the
    // preview has to vanish.
    pointer('move', { x: label.screenX, y: label.screenY });
    run();
    expect(texts()).toEqual([]);
  });

  it.each([
    ['fort', 3, false, ['+9.2%']],
    ['port', 2, true, ['-20']],
    ['port', 1, true, ['-20', '-Range']],
    ['airport', 0, false, ['+Range']],
  ])('%s at level %i, demolishing %s, reads %j besides its upkeep', (itemValue, level, isDemolish, expected) => {
    const { game, at, country } = createCommandPost();
    // Replaces all buildings of the province, so that the item under test is the only one there.
    // Demolishing a port at level 2 leaves one standing and keeps the range; at level 1 the last
    // is lost and the range with it.
    const province = Object.assign(at(0, 2).gameProvince, { buildings: { [itemValue]: level } });
    const lines = getBuildEffectLines(country('A'), { province, itemValue, isDemolish }, game.uiController.strings);
    // Figures per tick end in '/t' and are left out, so that the table holds only the other
    // effects.
    expect(lines.map((line) => line.text).filter((text) => !text.endsWith('/t'))).toEqual(expected);
  });

  it("previews in a puppet's land what the puppet will get", () => {
    const { game, at, country } = createCommandPost();
    // Province (2, 0) belongs to B, which becomes the puppet of A; A is the one who looks at the
    // preview.
    game.gameProcessor.diplomacyProcessor.addPuppet(country('B'), country('A'));
    const lines = game.countryController.getBuildEffectLines(at(2, 0).gameProvince, 'goodsFactory', false);
    expect(lines[0]?.text).toBe('+0.9/t');
  });

  it('previews for every building what it is good for, not its upkeep alone', () => {
    const { game, at, country } = createCommandPost();
    const province = at(0, 2).gameProvince;
    const useless = gameConfig.buildableItems.filter(({ type, value: itemValue }) => {
      const intent = { province, itemValue, isDemolish: false };
      const lines = getBuildEffectLines(country('A'), intent, game.uiController.strings);
      // A building with no lines at all counts as useless too, since every() is true for an empty
      // list.
      return type === 'building' && lines.every(({ isNegative }) => isNegative);
    });
    // Comparing the names rather than a count lets a failure tell which buildings are concerned.
    expect(useless.map(({ value }) => value)).toEqual([]);
  });
});

describe('keys', () => {
  // Calls the key handlers directly instead of dispatching the event. It has to be cancelable, or
  // defaultPrevented would stay false whatever the handler does.
  function sitAtKeyboard() {
    const post = createCommandPost();
    const key = (type: 'keydown' | 'keyup', code: string, more: KeyboardEventInit = {}) => {
      const event = new KeyboardEvent(type, { code, cancelable: true, ...more });
      post.game.inputManager[type === 'keydown' ? 'onKeyDown' : 'onKeyUp'](event);
      return event;
    };
    return { ...post, key };
  }

  it('act once while held, keep Space from the focused button, and rest while the player types', () => {
    const { key, heard } = sitAtKeyboard();
    const [pauses, lists] = [heard('keyboard-toggle-pause'), heard('toggle-player-list-panel')];
    // The second keydown without a keyup between stands for a key held down: it is still kept from
    // the page but must not toggle the pause again.
    const events = [key('keydown', 'Space'), key('keydown', 'Space'), key('keyup', 'Space')];
    expect(events.map((event) => event.defaultPrevented)).toEqual([true, true, true]);
    expect(key('keydown', 'Tab', { ctrlKey: true }).defaultPrevented).toBe(false);
    document.body.appendChild(document.createElement('input')).focus();
    key('keydown', 'Space');
    // One pause from the three Space events, none from the Space typed into the input, and no
    // player list from Ctrl+Tab.
    expect([pauses.length, lists.length]).toEqual([1, 0]);
  });

  it('open no panel before the game runs but the list of players', () => {
    const { game, key, heard } = sitAtKeyboard();
    const panels = [heard('toggle-province-search-menu'), heard('keyboard-toggle-build-menu')];
    const lists = heard('toggle-player-list-panel');
    // Each key is released before the next, or a second round would count as holding it. Emptying
    // the lists with splice makes every call count from zero.
    const press = (...codes: string[]) => {
      for (const code of codes) for (const type of ['keydown', 'keyup'] as const) key(type, code);
      return [...panels, lists].map((calls) => calls.splice(0).length);
    };
    expect(press('KeyF', 'Digit1', 'Tab')).toEqual([1, 1, 1]);
    game.$store.commit('gameState', 'select_country');
    expect(press('KeyF', 'Digit1', 'Tab')).toEqual([0, 0, 1]);
  });

  it('step the speed between 1 and 5, and in a pause the speed to go on with', () => {
    const { game, key, takeOrders, setSpeed } = sitAtKeyboard();
    game.$store.commit('speedBeforePause', 2);
    key('keyup', 'NumpadAdd');
    // In a pause the stored speed goes from 2 to 3 and no order is sent.
    expect([game.$store.state.speedBeforePause, takeOrders()]).toEqual([3, []]);
    setSpeed(1);
    // Drops whatever setting the speed has left, so that only the keys are judged below.
    takeOrders();
    key('keyup', 'Minus');
    key('keyup', 'Equal');
    // Minus at speed 1 sends nothing, so the single order is the step from 1 to 2.
    expect(takeOrders()).toEqual([{ type: actionTypes.SET_GAME_SPEED, gameSpeed: 2 }]);
  });

  it('step the speed by their characters where a German keyboard has them', () => {
    const { key, takeOrders, setSpeed } = sitAtKeyboard();
    setSpeed(3);
    takeOrders();
    key('keyup', 'BracketRight', { key: '+' });
    key('keyup', 'Slash', { key: '-' });
    // Both steps start from 3, because the order for 4 has not been carried out when the second
    // key comes.
    expect(takeOrders()).toMatchObject([{ gameSpeed: 4 }, { gameSpeed: 2 }]);
  });
});

describe('fingers', () => {
  const FIRST = { pointerType: 'touch', pointerId: 1 };
  const SECOND = { pointerType: 'touch', pointerId: 2, isPrimary: false };

  it.each([
    [14, 0, [1]],
    [15, -7.5, []],
  ])('moving %i pixels pans by %d and selects %j', (distance, pan, sizes) => {
    // Up to 14 pixels a touch is still a tap and selects the stack. At 15 it pans instead: the
    // camera centre goes 7.5 to the left, half the distance of the finger.
    const { game, deploy, drag, labelOf, selectedSizes } = createCommandPost();
    const { screenX: x, screenY: y } = labelOf(deploy('A', 'infantry', 1, [0, 0])[0]);
    // A box drawn with the mouse before must not spoil the tap.
    drag([
      { x: 1, y: 1 },
      { x: 99, y: 99 },
    ]);
    // Read after the mouse box, so that only the finger's movement is measured.
    const before = game.camera.getCameraCenter().x;
    drag(
      [
        { x, y },
        { x: x + distance, y },
      ],
      FIRST,
    );
    expect([game.camera.getCameraCenter().x - before, selectedSizes()]).toEqual([pan, sizes]);
  });

  it.each([
    [false, 2],
    [true, 0],
  ])('a hold draws a front; with a second finger (%s) it gives %i orders', (isCut, count) => {
    const { deploy, drag, pointer, spot, takeOrders } = createCommandPost();
    deploy('A', 'infantry', 2, [0, 0]);
    drag(WHOLE_SCREEN);
    // The clock is faked before the finger goes down, so that advancing it by 250 ms makes the
    // press a hold.
    vi.useFakeTimers();
    pointer('down', spot(1, 0), FIRST);
    vi.advanceTimersByTime(250);
    pointer('move', spot(1, 1), FIRST);
    // The second finger comes when the front is already being drawn, and must still cancel it: the
    // release then gives no orders.
    if (isCut) pointer('down', spot(0, 0), SECOND);
    pointer('up', spot(1, 1), FIRST);
    expect(takeOrders()).toHaveLength(count);
  });
});

describe('painting provinces', () => {
  it('for a transfer takes own, free provinces up to the limit, and the right button erases', () => {
    const { game, drag, spot, at, country, heard, takeOrders } = createCommandPost();
    const updates = heard('transfer-provinces-updated');
    game.$globalEvents.$emit('request-transfer-province-limits', country('B').id);
    // No province is free yet, so the limit is 0. Emptying the list keeps this answer out of the
    // updates checked at the end.
    expect(updates.splice(0)).toMatchObject([{ maxProvinceCount: 0 }]);
    // Own provinces become free for a transfer once they are core land of no country; (0, 0) keeps
    // its cores and is passed over.
    for (const { coreCountryIdSet } of [at(1, 0).gameProvince, at(1, 1).gameProvince]) coreCountryIdSet.clear();
    game.$globalEvents.$emit('enter-transfer-province-selection', country('B').id);
    drag([spot(2, 0), spot(0, 0), spot(1, 0), spot(1, 1)]);
    drag([spot(1, 1), spot(1, 0)], RIGHT);
    // The updates come from entering the mode, the painting stroke and the erasing stroke. The
    // limit here is one province, so (1, 1) is not taken although it is own and free.
    expect(updates.map((update) => update.provinceIds)).toEqual([[], [at(1, 0).id], []]);
    // The right button erases while painting and must not send move orders.
    expect(takeOrders()).toEqual([]);
  });

  it('for a puppet takes taps and strokes in own land, after one that closes the keyboard, and a second tap takes out', () => {
    const { game, drag, spot, at, heard } = createCommandPost();
    const updates = heard('custom-puppet-provinces-updated');
    game.$globalEvents.$emit('custom-puppet-preview-start', { color: 0x123456 });
    game.$globalEvents.$emit('enter-custom-puppet-province-selection');
    document.body.appendChild(document.createElement('input')).focus();
    drag([spot(0, 0)], { pointerType: 'touch' });
    // The first tap only takes the focus from the input; it paints nothing.
    expect([document.activeElement, updates]).toEqual([document.body, []]);
    drag([spot(0, 0)], { pointerType: 'touch' });
    // Another finger rests on a panel.
    drag([spot(0, 0), spot(1, 1), spot(2, 1)], { pointerType: 'touch', isPrimary: false });
    // The stroke starts on (0, 0), which is painted already and stays so: only a tap takes out.
    // Foreign (2, 1) is ignored.
    expect(updates.at(-1)).toEqual([at(0, 0).id, at(1, 1).id]);
    drag([spot(0, 0)], { pointerType: 'touch' });
    game.$globalEvents.$emit('exit-custom-puppet-province-selection');
    drag([spot(0, 2)]);
    // The tap removed (0, 0), and the stroke after leaving the mode added nothing.
    expect(updates.at(-1)).toEqual([at(1, 1).id]);
  });

  it('for a puppet founds it without those that are lost by then', () => {
    const { game, at, country, takeOrders } = createCommandPost();
    const names = { name: 'Aria', baseName: 'Aria', adjName: 'Arian' };
    const provinceIds = [at(0, 0).id, at(1, 1).id];
    // The province changes hands after it was chosen, so the order must name only the one still
    // owned.
    game.gameProcessor.changeProvinceOwner(at(1, 1).gameProvince, country('B'));
    const look = { landColor: 0x123456, flagData: createFlagData({}) };
    game.$globalEvents.$emit('create-custom-puppet', { ...names, ...look, provinceIds });
    expect(takeOrders()).toMatchObject([{ provinceIds: [at(0, 0).id] }]);
  });
});
