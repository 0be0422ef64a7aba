// Oil and Armour, the sample mod: oil comes out of wells, and armoured cars are paid for with it.
// It uses every kind of registration once. docs/mods.md explains them.

const { classes, modules, html } = Kestrova;

const texts = {
  resourceName_oil: 'Oil',
  resourceDescription_oil: 'Pumped by oil wells. Armoured cars are built with it.',
  buildItem_oilWell: 'Oil Well',
  buildItemDescription_oilWell: 'Pumps oil. It cannot be built on the coast.',
  buildItem_armouredCar: 'Armoured Car',
  buildItemDescription_armouredCar: 'Fast and lightly armoured. Recovers its morale quickly.',
  oilProspect: 'Prospect for Oil',
  economicActionDescription_prospect: 'Pays for a test drilling, which finds between 5 and 25 barrels of oil.',
  oilSettingsTitle: 'Oil and Armour',
  oilSettingsDust: 'Dust behind armoured cars',
};

// A translated mod gives a table for each language. This one gives its English to whichever is chosen.
Kestrova.store.watch(
  (state) => state.languageId,
  (languageId) => Kestrova.registerLocalizedStrings({ [languageId]: texts }),
  { immediate: true, flush: 'sync' },
);

// A resource, and the building that yields it

Kestrova.registerResource({
  resourceName: 'oil',
  icon: 'oil.png',
  startingAmount: 30,
  baseCountryGain: 0.02,
  factoryBuilding: 'oilWell',
  factoryGain: 0.1,
});

Kestrova.registerBuildingType({
  value: 'oilWell',
  icon: 'oilWell.png',
  placeAfter: 'suppliesFactory',
  timeToBuildMonths: 1,
  cost: 5000, // Money is counted in hundredths.
  costConstruction: 100,
  upkeepCost: 5,
  maxBuildingLevel: 5,
  canBuildInProvince: (province) => !province.isCoastalProvince,
});

// A setting. It belongs to one player, so it may change how things look, but never the world.

const DUST_KEY = 'oilAndArmour.dust';
const showsDust = Kestrova.interfaceLibrary.ref(localStorage.getItem(DUST_KEY) !== 'false');

function setDust(event) {
  showsDust.value = event.target.checked;
  localStorage.setItem(DUST_KEY, String(showsDust.value));
}

Kestrova.registerSettingsSection({
  titleKey: 'oilSettingsTitle',
  component: () => html`
    <label>
      <input type="checkbox" checked=${showsDust.value} onChange=${setDust} /> ${Kestrova.localizedStrings.oilSettingsDust}
    </label>
  `,
});

// A unit, with a class for its rules and a class for its look

class ArmouredCarUnit extends classes.CustomUnit {
  getMoraleRegainRate() {
    return 1.5 * super.getMoraleRegainRate();
  }
}

const dustPicture = Kestrova.registerTexture('dust.png');

class ArmouredCarSprite extends Kestrova.unitSpriteClasses.MotorizedSprite {
  // A child of the model is placed in the pixels of the model's picture.
  dust = this.modelSprite.addChild(
    new Kestrova.rendererLibrary.Sprite({ texture: dustPicture.texture ?? undefined, anchor: 0.5, x: -330, scale: 2 }),
  );
  drivingMs = 0;

  updateAnimation(frameMs) {
    super.updateAnimation(frameMs);
    if (!this.isGamePaused()) this.drivingMs += frameMs;
    this.dust.visible = showsDust.value && !this.gameUnit.isStationary;
    this.dust.alpha = 0.75 + 0.25 * Math.sin(this.drivingMs / 150);
  }
}

Kestrova.registerUnitType({
  value: 'armouredCar',
  category: Kestrova.unitCategories.LAND,
  modelSprite: 'armouredCarModel.png',
  icon: 'armouredCar.png',
  placeAfter: 'motorized',
  timeToBuildMonths: 2,
  cost: 5500,
  manpowerCost: 8000,
  supplyCost: 600,
  resourceCosts: { oil: 10 },
  movementSpeedMultiplier: 3.5,
  attackModifiers: { landAttack: 85, armor: 10, armorPiercing: 12, maxEntrenchment: 0.1 },
  labelStackPriority: 5,
  aiWeight: 4,
  unitClass: ArmouredCarUnit,
  spriteClass: ArmouredCarSprite,
});

// The computer players build the unit by its weight. For a building they need an action.

class BuildOilWells extends classes.Action {
  constructor(ai) {
    super('Build Oil Wells', ai);
    const { country } = this;
    this.condition(() => this.getQueuedBuildingCount('oilWell') === 0 && this.hasProvinceWithRoomFor('oilWell'));
    this.addFactor('Little oil', () => 1.2 - country.modResources.oil / 100);
    this.addFactor('Little gain', () => 1 - (country.previousResourceGainLoss.oil?.total ?? 0));
  }

  execute() {
    return this.queueBuildOrderAt('oilWell', this.getRandomItem(this.getProvincesWithRoomFor('oilWell'))?.id);
  }
}

Kestrova.registerEconomyAiAction(BuildOilWells, 1);

// An order. `processAction` runs on every player's page in the same tick; whoever sent it may have cheated.

const DRILLING_COST = 2500;

const PROSPECT = Kestrova.registerActionType({
  schema: { drillings: 'uint8' },
  processAction(game, { countryTakingActionId, drillings }) {
    const country = game.COUNTRIES.get(countryTakingActionId);
    for (let done = 0; done < drillings && country?.money >= DRILLING_COST; done++) {
      country.subtractMoney(DRILLING_COST);
      country.modResources.oil += 5 + Math.floor(21 * Kestrova.deterministicRandom());
    }
  },
});

// Its button, among the purchases of the economy tab

const buildMenu = Kestrova.components.buildMenuUi.methods;
const { updateEconomicItems, onClickEconomyAction } = buildMenu;

buildMenu.updateEconomicItems = function () {
  const lists = updateEconomicItems.call(this);
  if (!lists.Buy.some((entry) => entry.value === 'prospect')) {
    const name = Kestrova.localizedStrings.oilProspect;
    const icon = new URL('oil.png', import.meta.url).href;
    lists.Buy.push({ type: 'economic', value: 'prospect', name, icon, cost: DRILLING_COST });
  }
  return lists;
};

buildMenu.onClickEconomyAction = function (entry) {
  if (entry.value !== 'prospect') return onClickEconomyAction.call(this, entry);
  Kestrova.clientGame.networkCommunicator.sendGameActionOrder({ type: PROSPECT, drillings: 1 });
  modules.sound.playEffect('clickButton');
};
