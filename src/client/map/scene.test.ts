// @vitest-environment happy-dom
import { Container, Texture } from 'pixi.js';
import { expect, it, vi } from 'vitest';
import { ProvinceRange } from '@/simulation/ranges/ProvinceRange';
import { createTestMap, provinceAt } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { createCommandPost } from '../testing/hands';
import { createLoadedClient, createPlayingClient } from '../testing/testClient';
import { triangulateGrownShape } from './grownShape';
import { LayerItemContainer } from './LayerItemContainer';
import { joinIntoChains } from './mapEdge';
import { nearestCopyX } from './wrap';

// In the last two rows both copies are exactly 500 away, and the western one wins: -300 rather
// than 700, and 200 rather than 1200.
it.each([
  [100, 900, 1100],
  [900, 100, -100],
  [700, 200, -300],
  [200, 700, 200],
])('on a map 1000 wide, x = %d seen from %d stands at %d', (x, cameraX, shownX) => {
  expect(nearestCopyX(x, cameraX, 1000)).toBe(shownX);
});

it('takes provinces, icons, straits, names and burn marks across the seam together', () => {
  const { game, run, at } = createPlayingClient();
  const province = at(0, 0);
  // Building icons show only for a province in sight, so it is uncovered before the fort is added.
  province.onFogOfWarVisible();
  province.gameProvince.buildings.fort = 1;
  province.onBuildingsUpdated();
  // The blast leaves the burn mark that is read below as the first child of its layer.
  game.countryController.atomicBlasts.explode(province.gameProvince);
  game.camera.zoomAtScreenPoint(game.camera.screenCenter, 0.4);
  run();
  const { BUILDING_ICONS, waterLinkGraphics, countryLabelContainer, burnMarksContainer } = game;
  const layers = [BUILDING_ICONS.container, waterLinkGraphics, countryLabelContainer, burnMarksContainer];
  const items = [province, ...layers.map((layer) => layer.children[0]!)];
  const homes = items.map((item) => item.x);

  // West of the seam. The shift expected below is one map width to the east, so the camera has to
  // end up near the eastern edge instead of staying at -200.
  game.camera.setPosition(-200, 1200);
  run();
  // One common shift for all the items: a layer left out of the wrapping would keep its old x and
  // stay behind on the far side.
  expect(items.map((item) => item.x)).toEqual(homes.map((x) => expect.closeTo(x + game.mapWidth)));
  expect(province.parent).not.toBeNull();
});

it('keeps a province out of the scene while it is off screen, even when it changes hands there', () => {
  const { game, run, at, country } = createPlayingClient();
  const province = at(2, 0);
  game.camera.setPosition(8000, 4000);
  run();
  expect(province.parent).toBeNull();

  // The new owner must not pull the province into its container while the culler is keeping it
  // out.
  game.gameProcessor.changeProvinceOwner(province.gameProvince, country('A'));
  run();
  expect(province.parent).toBeNull();

  game.camera.setPosition(1280, 1200);
  run();
  // The change made off screen must not be lost: on its return the province joins the container of
  // its new owner.
  expect(province.parent).toBe(game.countryController.COUNTRY_CONTAINERS.get(country('A').id));
});

it('keeps every province in the scene from afar, on its copy in view, and culls again from near', () => {
  const { game, run, at } = createPlayingClient();
  const province = at(2, 0);
  game.camera.zoomAtScreenPoint(game.camera.screenCenter, 0.15);
  // Near the western edge the province stays at its original x; near the eastern edge its nearest
  // copy lies one map width further on.
  for (const [cameraX, shiftX] of [
    [1000, 0],
    [game.mapWidth - 1000, game.mapWidth],
  ] as const) {
    game.camera.setPosition(cameraX, 3500);
    run();
    expect([province.parent !== null, province.x]).toEqual([true, province.originalX + shiftX]);
  }
  // At zoom 1 the same camera place as in the test before must hide the province again, so that
  // the far view leaves no lasting exemption from culling.
  game.camera.zoomAtScreenPoint(game.camera.screenCenter, 1);
  game.camera.setPosition(8000, 4000);
  run();
  expect(province.parent).toBeNull();
});

it('shows buildings in a row, the port on the coast, and only while the province is in sight', () => {
  const { game, at } = createPlayingClient();
  const graphics = at(3, 0);
  const { gameProvince: province, centerPos, buildingSprites } = graphics;
  // Hidden first, so that the buildings are added out of sight and no icon may appear until the
  // fog lifts.
  graphics.onFogOfWarHidden();
  province.buildings = { city: 2, port: 1, fort: 1 };
  graphics.onBuildingsUpdated();
  const shown = () => game.BUILDING_ICONS.container.children.filter((icon) => icon.gameProvince === province);
  expect(shown()).toEqual([]);

  graphics.onFogOfWarVisible();
  // The port is placed by the province's port position, while city and fort share the row around
  // the centre, 9 units apart.
  expect(shown().map((icon) => [icon.buildingValue, icon.text.text, icon.x])).toEqual([
    ['city', '2', centerPos.x - 9],
    ['port', '1', province.portPosition?.x],
    ['fort', '1', centerPos.x],
  ]);

  // Types missing from the new record must lose their icons, and the city's must remain.
  province.buildings = { city: 2 };
  graphics.onBuildingsUpdated();
  expect(shown()).toEqual([buildingSprites.get('city')]);
});

it('strews mountains clear of the name', () => {
  const id = provinceAt(2, 2);
  // A given labelRotation makes the label code skip its search for the best fit and use these
  // values, so the name lies the same way in every run.
  const label = { name: 'U', cityX: 0, cityY: 0, labelRotation: 0.2, labelScale: 1.8 };
  const map = { ...createTestMap(), provinceCityLabels: { [id]: label } };
  const { nameLabel, mountainContainer } = present(createLoadedClient({}, map).game.PROVINCE_SPRITES.get(id));
  const name = present(nameLabel);
  // The matrix used below is only as fresh as its last update, so it is brought up to date before
  // being inverted.
  name.updateLocalTransform();
  // In the name's own frame the text lies level, so y tells how far a peak stands from its middle
  // line, whatever the rotation.
  const heights = present(mountainContainer).children.map(
    ({ position }) => name.localTransform.applyInverse(position).y,
  );
  // Five is the lower bound on the number of mountains tried for, so here each of them must have
  // found room.
  expect(heights).toHaveLength(5);
  // The height includes the scale, which is divided out because the peaks are measured in the
  // text's unscaled units.
  expect(Math.min(...heights.map(Math.abs))).toBeGreaterThan((0.3 * name.height) / name.scale.y);
});

it('grows a mask shape outwards, whichever way its ring runs', () => {
  const square = [
    [0, 0],
    [10, 0],
    [10, 10],
    [0, 10],
  ] as const;
  // The reversed ring winds the other way; growth that relied on one direction would shrink one of
  // the two.
  for (const ring of [square, square.toReversed()]) {
    const { positions, indices } = triangulateGrownShape([ring]);
    // Each side moves out by 2.5: 0 becomes -2.5 and 10 becomes 12.5, with the points still in
    // ring order. Two triangles fill the square, hence six indices.
    expect([...positions]).toEqual(ring.flat().map((value) => (value ? 12.5 : -2.5)));
    expect(indices).toHaveLength(6);
  }
});

it('strings the edge of a flat map together across small gaps only', () => {
  const line = (from: number, to: number) => [[from, 0] as const, [to, 0] as const];
  // From 10 the nearest free end is 60, a gap of 50, so the line given last is joined first. From
  // 70 to 500 the gap is 430, beyond the limit of 100, and a new chain begins.
  const chains = joinIntoChains([line(0, 10), line(500, 510), line(60, 70)]);
  expect(chains.map((chain) => chain.map(([x]) => x))).toEqual([
    [0, 10, 60, 70],
    [500, 510],
  ]);
});

it.each([
  ['infantry', [0, 0], []],
  ['fighter', [0, 0], ['red']],
  ['warship', [0, 3], ['blue']],
] as const)('hatches what a selected %s cannot reach, until it is let go', (type, cell, colours) => {
  const { game, run, deploy, labelOf } = createCommandPost();
  const overlays = { red: game.redOverlaySprite, blue: game.blueOverlaySprite, orange: game.orangeOverlaySprite };
  // Looks at all three overlays, so a hatching of the wrong colour fails the test as well as a
  // missing one.
  const hatched = () => Object.entries(overlays).flatMap(([colour, { visible }]) => (visible ? colour : []));
  game.inputManager.selectUnit(labelOf(deploy('A', type, 1, [...cell])[0]));
  run();
  expect(hatched()).toEqual(colours);
  game.inputManager.unselectEverything(false);
  run();
  expect(hatched()).toEqual([]);
});

it('gives back the graphics memory of a hatching whose range has changed', () => {
  const { game, run, deploy, labelOf, country } = createCommandPost();
  const [fighter] = deploy('A', 'fighter', 1, [0, 0]);
  game.inputManager.selectUnit(labelOf(fighter));
  run();
  // Held before the range changes, so that the old buffers can still be asked about afterwards.
  const { buffers } = game.redOverlayMask.geometry;
  country('A').provincesWithinAircraftRangeSet = new ProvinceRange([], game.gameProcessor.provinceMaskWordCount);
  run();
  expect(buffers.map(({ destroyed }) => destroyed)).toEqual(buffers.map(() => true));
});

it('finds no picture under a name that every object knows', () => {
  const { game } = createPlayingClient();
  // A plain object inherits this name from its prototype, so a bare lookup would find a function
  // instead of nothing.
  expect(game.assets.sprites.frame('constructor')).toBe(Texture.EMPTY);
});

it('a layer reports a missing item and goes on', () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const layer = new LayerItemContainer(new Container());
  // The missing item comes back as null and is not counted.
  expect([layer.add(null), layer.getCount()]).toEqual([null, 0]);
  expect(report).toHaveBeenCalledOnce();
});
