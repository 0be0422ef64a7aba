// A mod that fails wherever it can.
const { classes, unitSpriteClasses } = Kestrova;

const fail = (where) => {
  throw new Error(`clumsy ${where}`);
};

// The handler takes itself off before it throws; the other way round, the off call would never be
// reached.
Kestrova.on('onTickFinished', function once() {
  Kestrova.off('onTickFinished', once);
  fail('handler');
});

Kestrova.registerActionType({ processAction: () => fail('order') });

Kestrova.registerBuildingType({
  value: 'folly',
  icon: 'missing.png',
  timeToBuildMonths: 1,
  cost: 1,
  maxBuildingLevel: 1,
  canBuildInProvince: () => fail('rule'),
});

class Dither extends classes.Action {
  constructor(ai) {
    super('Dither', ai);
    this.addFactor('Always', () => 1);
  }

  /**
   * Throws when the action is carried out, not when it is registered.
   */
  execute() {
    fail('action');
  }
}
Kestrova.registerEconomyAiAction(Dither, 100);

class Wreck extends unitSpriteClasses.TankSprite {
  updateAnimation() {
    fail('sprite');
  }
}
const costs = { timeToBuildMonths: 1, cost: 1, manpowerCost: 1, supplyCost: 1 };
Kestrova.registerUnitType({ value: 'wreck', category: 2, visualsFromUnit: 'tank', spriteClass: Wreck, ...costs });

// Comes last, so everything above is already registered when the script fails.
fail('script');
