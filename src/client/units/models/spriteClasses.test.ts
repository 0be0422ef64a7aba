// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { setUnitSpriteClass } from '@/app/mods/modTextures';
import { startWar } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import { createCommandPost } from '../../testing/hands';
import { WarshipSprite } from './shipSprites';

class MonitorSprite extends WarshipSprite {
  constructor(...args: ConstructorParameters<typeof WarshipSprite>) {
    super(...args);
    // super() has to come first, because addCannons appends to the turrets: the test finds this
    // one at index 4, behind the four that the base class mounts.
    this.addCannons([{ name: 'modelSprites/fletcher_cannon', x: 40, y: -8, defaultRotation: 1, scale: 2 }]);
  }
}

it("mounts a cannon where a mod's class puts it, and fires it with the others", () => {
  // The class has to be registered before the deployment, since createModel looks it up at the
  // moment it builds a model and never swaps it afterwards.
  setUnitSpriteClass('warship', MonitorSprite);
  const { country, deploy, labelOf, run, runUntil, setSpeed } = createCommandPost();
  const [ship] = deploy('A', 'warship', 5, [1, 3]);
  run();
  const model = labelOf(ship).unitSprite;
  const turret = present(model instanceof MonitorSprite ? model.turrets[4] : undefined);
  expect(turret.sprite).toMatchObject({ x: 40, y: -8, rotation: 1 });
  expect(turret.sprite.scale.x).toBe(2);

  startWar(country('A'), country('B'));
  deploy('B', 'warship', 5, [1, 3]);
  setSpeed(1);
  runUntil(() => turret.flash !== undefined);
  // The turret rested at rotation 1, so a quarter turn to either side shows that it has been aimed
  // since.
  expect(Math.abs(turret.sprite.rotation)).toBe(Math.PI / 2);
});
