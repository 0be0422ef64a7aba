// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import type { MapPoint } from '@/simulation/provinces/worldData';
import { order, startWar } from '@/simulation/testing/testForces';
import { createTestMap, provinceAt } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { homeX } from '../map/wrap';
import { createCommandPost } from '../testing/hands';

/** The test map, turned until A lies at its eastern edge and B at its western one. */
function createMapAcrossSeam() {
  const map = createTestMap();
  const { provinces, mapWidth } = map.world;
  // This province's x becomes the new zero, and the other provinces are placed by their distance
  // from it.
  const seamX = present(provinces.find(({ id }) => id === provinceAt(2, 0))).x;
  for (const province of provinces) {
    // Kept as a difference because the outline and the borders must move exactly as far as the
    // province does. Wrapping each point by itself would tear apart an outline that crosses the
    // seam.
    const shift = homeX(province.x - seamX, mapWidth) - province.x;
    const moved = (points: MapPoint[]) => points.map(([x, y]): MapPoint => [x + shift, y]);
    province.x += shift;
    province.contourPolygons = province.contourPolygons.map(moved);
    for (const border of province.borderPolylines) border.points = moved(border.points);
  }
  return map;
}

// The camera stands one world unit to either side of the seam at x = 0. The expected numbers are
// the same for both, so nothing may depend on the side it looks from.
describe.each([
  ['west', -1],
  ['east', 1],
])('seen from the %s of the seam', (_side, cameraX) => {
  function setUp() {
    const post = createCommandPost(createMapAcrossSeam());
    const { camera } = post.game;
    camera.setPosition(cameraX, 1150);
    /** How far east of the seam a point of the screen lies, in world units. */
    const eastOfSeam = (screenX: number) => (screenX - camera.screenCenter.x) / camera.pixelsPerWorldUnit + cameraX;
    return { ...post, eastOfSeam };
  }

  it('a battle stands between its two sides, and the guns fire across it', () => {
    const { game, country, deploy, at, run, runUntil, setSpeed, labelOf, eastOfSeam } = setUp();
    startWar(country('A'), country('B'));
    const guns = deploy('A', 'artillery', 3, [1, 0]);
    const [defender] = deploy('B', 'infantry', 3, [2, 0]);
    order(guns, at(2, 0).gameProvince);
    setSpeed(3);
    runUntil(() => game.effectsContainer.children.length > 0);
    run();

    const marker = present([...game.battleSpritesController.markers.values()][0]);
    // The second argument counts digits, and the tolerance is half of ten to the power of its
    // negative: 0 allows 0.5, and the -1.3 further down allows about 10, so the guns may stand
    // between -30 and -10.
    expect(eastOfSeam(marker.x)).toBeCloseTo(0, 0);
    expect(marker.arrow?.rotation).toBeCloseTo(0);
    expect(eastOfSeam(labelOf(defender).screenX)).toBeCloseTo(40, 0);
    expect(eastOfSeam(labelOf(guns[0]).screenX)).toBeCloseTo(-20, -1.3);
    expect(labelOf(guns[0]).unitSprite?.rotation).toBeCloseTo(0, 0);
    const burst = game.camera.worldToScreenPosition(present(game.effectsContainer.children[0]));
    // A precision of -2 allows 50, which is loose, but still tells a burst near the defender from
    // one drawn a whole map width away.
    expect(eastOfSeam(burst.x)).toBeCloseTo(40, -2);
  });

  it('the line from a carrier to its fighters takes the short way', () => {
    const { game, deploy, run, labelOf, eastOfSeam } = setUp();
    const carrier = present(deploy('A', 'aircraftCarrier', 1, [1, 3])[0]);
    const fighter = present(deploy('A', 'carrierFighter', 1, [2, 3])[0]);
    carrier.carrierFighterId = fighter.id;
    game.inputManager.selectUnit(labelOf(carrier));
    run();
    const { minX, maxX } = game.inputManager.carrierLinkGraphics.bounds;
    // Each end may be off by 5. A line drawn the long way round would span most of the map instead
    // of about 80 units.
    expect([minX, maxX].map(eastOfSeam)).toEqual([expect.closeTo(-40, -1), expect.closeTo(40, -1)]);
  });
});
