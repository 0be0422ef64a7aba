// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import type { Territory } from '@/app/snapshots/editor';
import { createTestScenario, provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { tints } from '../countries/provinceColors';
import type { Cell } from '../testing/hands';
import { connectAlone, createLoadedClient } from '../testing/testClient';

const { A, B } = testCountryIds;
const FORMABLE = 200;
const TOP_ROW: Cell[] = [0, 1, 2, 3].map((column) => [column, 0]);
/**
 * The top row as loaded: A owns the first two provinces, B the next two, and each holds the core
 * of its own land.
 */
const AT_FIRST = [`${A}:${A}`, `${A}:${A}`, `${B}:${B}`, `${B}:${B}`];

/**
 * Builds a fresh editor for each test, with a map that also knows a formable country, and returns
 * the client with helpers that work through real pointer events. The map is loaded over the bus
 * once the client is connected, and the camera is zoomed in before any position is read.
 */
function openMap() {
  const client = createLoadedClient({ isScenarioEditor: true, mapConfiguration: undefined });
  const { game, at, run } = client;
  const bus = game.$globalEvents;
  connectAlone(client);
  bus.$emit(
    'editor-load-map-configuration',
    createTestScenario({ formableCountries: [{ id: FORMABLE, name: 'Union' }] }),
  );
  game.camera.zoomAtScreenPoint(game.camera.screenCenter, 3);
  run();
  const dragOver = (points: { x: number; y: number }[], more: PointerEventInit = {}) => {
    for (const [index, { x, y }] of points.entries()) {
      const init = { clientX: x, clientY: y, pointerType: 'mouse', isPrimary: true, button: 0, ...more };
      // The first point presses, later ones move, and the last also releases. A single point thus
      // gives a press and a release on the spot, which is a click.
      const types = [
        index === 0 ? 'pointerdown' : 'pointermove',
        ...(index === points.length - 1 ? ['pointerup'] : []),
      ];
      for (const type of types) game.renderer.canvas.dispatchEvent(new PointerEvent(type, init));
    }
    run();
  };
  return {
    ...client,
    bus,
    dragOver,
    // Cells become screen points at the moment of the drag, so they match the camera as it stands
    // then.
    drag: (cells: Cell[], more?: PointerEventInit) =>
      dragOver(
        cells.map((cell) => game.camera.worldToScreenPosition(at(...cell))),
        more,
      ),
    /** "owner:cores" for each province of the top row. */
    topRow: () =>
      TOP_ROW.map((cell) => at(...cell).gameProvince).map(
        ({ ownerCountry, coreCountryIdSet }) => `${ownerCountry?.id ?? ''}:${[...coreCountryIdSet]}`,
      ),
  };
}

const pressWithCtrl = (key: string, shiftKey = false) =>
  window.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey: true, shiftKey }));

describe('painting', () => {
  // Each row gives the brush, the keys or button held, the expected state of columns 1 and 2, and
  // the tint of column 1. Column 1 begins as A's own land and column 2 as B's, so one drag covers
  // both cases. The last tint, 0x707070, is the unowned 0xe0e0e0 dimmed by half.
  it.each([
    ['ownershipCore', {}, [`${A}:${A}`, `${A}:${B},${A}`], tints.green],
    ['ownershipCore', { shiftKey: true }, [`${A}:`, `${A}:${B}`], tints.darkGreen],
    ['ownership', { ctrlKey: true, shiftKey: true }, [`:${A}`, `${B}:${B},${A}`], tints.yellow],
    ['core', { pointerType: 'touch' }, [`:${A}`, `${B}:${B},${A}`], tints.yellow],
    ['core', { button: 2 }, [':', `${B}:${B}`], 0x707070],
    ['remove', { ctrlKey: true }, [':', `${B}:${B}`], 0x707070],
  ] as const)('with the brush %s and %j over own and foreign land', (brush, hand, expected, ownTint) => {
    const { bus, drag, topRow, at } = openMap();
    bus.$emit('editor-enter-paint-mode', { countryId: A });
    bus.$emit('editor-set-paint-brush', brush);
    drag(TOP_ROW.slice(1, 3), hand);
    // The outer two provinces must stay as they were, which shows that the stroke does not spill
    // over its ends.
    expect(topRow()).toEqual([AT_FIRST[0], ...expected, AT_FIRST[3]]);
    expect(at(1, 0).tint).toBe(ownTint);
  });

  // Only the two ends of the long stroke are sent as events, so the provinces between them have to
  // be filled in by the painter.
  it('misses no province under a quick hand, leaves sea and impassable land, and takes back stroke by stroke', () => {
    const { bus, drag, topRow, country, at } = openMap();
    bus.$emit('editor-enter-paint-mode', { countryId: B });
    // biome-ignore format: the two ends of one stroke
    drag([[3, 0], [0, 0]]);
    const painted = [`${B}:${A},${B}`, `${B}:${A},${B}`, `${B}:${B}`, `${B}:${B}`];
    expect(topRow()).toEqual(painted);
    // biome-ignore format: the two ends of one stroke
    drag([[5, 4], [6, 4]]);
    // Still without an owner after the stroke, although the brush would have given ordinary land
    // to B.
    expect([at(5, 4), at(6, 4)].map(({ gameProvince }) => gameProvince.ownerCountry)).toEqual([null, null]);

    // With this brush Ctrl takes the owner away but leaves both cores, and the right button then
    // restores the province as loaded. They are two strokes, so one undo returns to the ownerless
    // state in between.
    drag([[0, 0]], { ctrlKey: true });
    drag([[0, 0]], { button: 2 });
    expect(topRow()[0]).toBe(AT_FIRST[0]);
    pressWithCtrl('z');
    expect(topRow()[0]).toBe(`:${A},${B}`);
    for (const key of 'zzz') pressWithCtrl(key);
    expect(topRow()).toEqual(AT_FIRST);
    // Checks the country's own sets as well: undo has to restore both sides of the link between
    // province and country.
    expect([country('B').provinceSet.size, country('B').coreProvinceSet.size]).toEqual([6, 6]);
    pressWithCtrl('Z', true);
    expect(topRow()).toEqual(painted);

    drag([[3, 0]], { shiftKey: true });
    pressWithCtrl('y');
    bus.$emit('editor-exit-paint-mode');
    pressWithCtrl('z');
    // Only column 3 differs from the first stroke: Ctrl+Y after a new stroke brings no old one
    // back, and Ctrl+Z outside paint mode does not take the new one away.
    expect(topRow()).toEqual(painted.with(3, `${B}:`));
  });

  it('shows the new owner under a resting mouse, and the old one when the stroke is taken back', () => {
    const { bus, drag, game, at } = openMap();
    const owners: (number | undefined)[] = [];
    bus.$on('show-province-info-menu', ({ province }) => owners.push(province.ownerCountry?.id));
    bus.$emit('editor-enter-paint-mode', { countryId: A });
    const { x, y } = game.camera.worldToScreenPosition(at(2, 0));
    game.renderer.canvas.dispatchEvent(
      new PointerEvent('pointermove', { clientX: x, clientY: y, pointerType: 'mouse' }),
    );
    drag([[2, 0]]);
    pressWithCtrl('z');
    // The mouse moves only once, before the stroke. The second and third entries come from
    // painting and undoing under it, not from a new hover.
    expect(owners).toEqual([B, A, B]);
  });

  it('a formable nation borrows the land, erases towards the real world, and gives everything back', () => {
    const { bus, drag, topRow } = openMap();
    const [first, second, third] = [provinceAt(0, 0), provinceAt(1, 0), provinceAt(2, 0)];
    // The lists hold an id that fits no province, 12345, and a core at (4, 0), which has no owner;
    // neither comes back in the territory handed over at the end.
    const lists = { provincesIdList: [second, first, 12345], coreProvinceIdList: [first, provinceAt(4, 0)] };
    bus.$emit('editor-activate-formable', { countryId: FORMABLE, ...lists });
    bus.$emit('editor-enter-paint-mode', { countryId: FORMABLE });
    drag([[2, 0]]);
    // The second province was lent to the formable nation, yet erasing returns it to A with A's
    // core: the way back leads to the real world, not to the lists given above.
    drag([[1, 0]], { button: 2 });
    expect(topRow()).toEqual([
      `${FORMABLE}:${A},${FORMABLE}`,
      AT_FIRST[1],
      `${FORMABLE}:${B},${FORMABLE}`,
      AT_FIRST[3],
    ]);

    bus.$emit('editor-exit-paint-mode');
    const kept: Territory[] = [];
    bus.$emit('editor-deactivate-formable', { countryId: FORMABLE }, (territory) => kept.push(territory));
    // The nation's land is handed over before the real world returns: the first province from the
    // lists and the third from painting, without the erased second.
    expect(kept).toEqual([{ provincesIdList: [first, third], coreProvinceIdList: [first, third] }]);
    expect(topRow()).toEqual(AT_FIRST);
  });
});

it('places buildings where the rules allow, and removes them by either button', () => {
  const { bus, drag, dragOver, heard, game, run } = openMap();
  const lists = heard('editor-buildings-data');
  const levels = () => lists.at(-1)?.map(({ buildings }) => buildings);
  bus.$emit('editor-enter-build-mode', { buildingType: 'port' });
  drag([[1, 1]]);
  bus.$emit('editor-enter-build-mode', { buildingType: 'supplyHub' });
  drag([[4, 1]]);
  // Both placements were refused, the port at (1, 1) and the supply hub at (4, 1), and a refused
  // click sends no list.
  expect(lists).toEqual([]);
  for (let click = 0; click < 4; click++) drag([[1, 1]]);
  // Four clicks give three lists and level 3, so the fourth click is refused at the top level.
  expect([lists.length, levels()]).toEqual([3, [{ supplyHub: 3 }]]);

  run(1000);
  // A function, because the icons change with each removal and their positions must be read anew
  // before every click.
  const icon = () => game.BUILDING_ICONS.container.children.map((shown) => game.camera.worldToScreenPosition(shown));
  // The right button takes one level off while the supply hub is still selected for building, from
  // 3 to 2.
  dragOver(icon(), { button: 2 });
  expect(levels()).toEqual([{ supplyHub: 2 }]);
  bus.$emit('editor-enter-build-delete-mode');
  for (let click = 0; click < 2; click++) dragOver(icon());
  // Two clicks in delete mode bring level 2 down to 0, after which the province leaves the list
  // and its icon is gone.
  expect([levels(), icon()]).toEqual([[], []]);
});

it('a click names province and owner, or toggles land while provinces are being selected', () => {
  const { bus, drag, heard, at } = openMap();
  const [provinces, owners] = [heard('canvas-map-editor-select-province'), heard('cavas-map-editor-select-country')];
  const selections = heard('editor-province-selection-changed');
  drag([[2, 0]], { pointerType: 'touch' });
  drag([[4, 0]]);
  bus.$emit('editor-enter-province-selection', { provinceIds: [provinceAt(0, 0), provinceAt(1, 0)] });
  for (const column of [0, 4, 3]) drag([[column, 0]]);
  // Both clicks named a province but only the first had an owner, hence two against one. The three
  // clicks in selection mode add nothing to either list.
  expect([provinces.length, owners]).toEqual([2, [B]]);
  // Starting from columns 0 and 1, the click on 0 removes it, the one on 4 is ignored and the one
  // on 3 adds it.
  expect(selections.at(-1)?.map(({ provinceId }) => provinceId)).toEqual([provinceAt(1, 0), provinceAt(3, 0)]);
  expect(TOP_ROW.map((cell) => at(...cell).tint === tints.green)).toEqual([false, true, false, true]);
});
