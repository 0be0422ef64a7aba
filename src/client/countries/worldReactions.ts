/*
 * Listens to the simulated world and passes its changes on as redraws, label updates, store
 * commits and interface events. Many handlers only raise a flag: areBuildCostsStale and
 * isOwnCountryReportDue wait for reportOwnCountry, countryContainersDirty for
 * updateCountryContainers. Several events between two frames therefore cost one update. Handlers
 * that concern the player's economy first check that the own country is involved, while map
 * handlers serve every country.
 */
import { dispatchModEvent } from '@/app/mods/modEvents';
import type { Country } from '@/simulation/countries/Country';
import { calculateAverageDevastation } from '@/simulation/countries/countryStats';
import type { BuildQueueItem } from '@/simulation/countries/holdings';
import { watchWorld } from '../game/watchWorld';
import type { CountryController } from './CountryController';

/** The speed at which a defeated player watches the world go on. */
const SPEED_AFTER_DEFEAT = 3;

/** Keeps the country layer, and the own country's economy in the interface, in step with the world. */
export class WorldReactions {
  subscribeToWorld(this: CountryController): void {
    subscribeToTerritory(this);
    subscribeToBuildings(this);
    subscribeToEconomy(this);
    subscribeToProgress(this);
  }

  /** For a world that was built or loaded as a whole. */
  redrawWorld(this: CountryController): void {
    this.redrawProvinces();
    this.refitAllLabels();
  }

  /** The same without the names, which are most of the cost. Those of new countries follow, one a frame. */
  redrawProvinces(this: CountryController): void {
    // Only asks for the provinces to be sorted into containers again; the building icons are
    // refreshed at once by the loop below.
    this.countryContainersDirty = true;
    for (const graphics of this.game.PROVINCE_SPRITES) graphics.onBuildingsUpdated();
  }

  /** Once a frame, however many ticks fell into it. */
  reportOwnCountry(this: CountryController): void {
    const { ownCountry: country, $store, $globalEvents } = this.game;
    // Sent before the country is looked at, so stale costs are announced even when there is no own
    // country or no tick has finished.
    if (this.areBuildCostsStale) $globalEvents.$emit('force-update-building-cost');
    this.areBuildCostsStale = false;
    // Without an own country the flag stays up, and the report goes out as soon as there is one.
    if (!this.isOwnCountryReportDue || !country) return;
    this.isOwnCountryReportDue = false;
    // Worked out once and shared by the store and the resources event, so both show the same
    // figure.
    const devastation = calculateAverageDevastation(country);
    $store.commit('ownCountryDevastation', devastation);
    $globalEvents.$emit('ui-resources-update', { country, devastation });
    $globalEvents.$emit('ui-buildlist-update', { country });
  }

  commitBuildableItemsToStore(this: CountryController): void {
    const { ownCountry, $store } = this.game;
    if (!ownCountry) return;
    // The store gets a new object for each item, so replacing a field on a copy leaves the
    // simulation's item alone. The copies are shallow: nested objects are still shared.
    const copies = ownCountry.buildableItems.map((item) => ({ ...item }));
    $store.commit('buildableItems', copies);
  }

  /** Opens the choice of a technology when the own country has one to make. */
  onCountryNewTechSelect(this: CountryController, country: Country | null): void {
    const { ownCountry, isWatchOnlySpectator, $globalEvents } = this.game;
    // Compares the country objects themselves, not their ids. A spectator who may only watch is
    // never asked to choose.
    if (!country || country !== ownCountry || isWatchOnlySpectator) return;
    if (country.rolledTechsForSelection.length > 0) $globalEvents.$emit('on-country-new-tech-select', country);
  }

  onDestroyCountry(this: CountryController, country: Country): void {
    this.removeCountryContainer(country.id);
    // Runs for every destroyed country, but the end of the game is handled only when it was the
    // player's.
    if (country.id === this.game.ownCountryId) onOwnCountryDestroyed(this, country);
  }
}

function subscribeToTerritory(controller: CountryController): void {
  const { game } = controller;
  const events = watchWorld(game.gameProcessor);
  const onCountryAppeared = ({ id }: { id: number }) => {
    controller.updateCountryLabel(id);
    // The new country may already own provinces whose graphics lie in other containers, so all are
    // placed again on the next update.
    controller.countryContainersDirty = true;
  };
  events.on('onNewCountry', onCountryAppeared);
  events.on('onCountryRestored', onCountryAppeared);
  events.on('onDestroyCountry', (country) => controller.onDestroyCountry(country));
  events.on('onProvinceChangeOwnership', ({ province, previousCountry, newCountry }) => {
    const graphics = game.PROVINCE_SPRITES.get(province.id);
    // A single change of owner moves just this province, without the full pass that the dirty flag
    // would cause.
    if (graphics) controller.placeProvince(graphics);
    // What the former owner had queued here is no longer shown.
    graphics?.onBuildingsUpdated();
    // Both names are updated, since one country's land shrank and the other's grew; either side
    // can be absent when land is or becomes unowned.
    for (const country of [previousCountry, newCountry]) if (country) controller.updateCountryLabel(country.id);
    // Both milestone checks hang on this one event. A province passing between two foreign
    // countries reaches neither.
    if (newCountry?.id === game.ownCountryId) controller.onOwnProvinceGained(newCountry);
    if (previousCountry?.id === game.ownCountryId) controller.onOwnProvinceLost(previousCountry);
  });
  events.on('onCountryFormed', ({ country }) => {
    controller.updateCountryLabel(country.id);
    controller.refreshCountryColors(country);
  });
  events.on('onFormablePuppetEstablished', ({ masterCountry, puppetCountry }) => {
    controller.updateCountryLabel(masterCountry.id);
    // The puppet is treated like any new country and gets a label and a container pass; its master
    // only needs its label renewed.
    onCountryAppeared(puppetCountry);
  });
  events.on('onAtomicBombDropped', ({ currentProvince }) => {
    if (currentProvince) controller.atomicBlasts.explode(currentProvince);
  });
  // Names can change length with the language, so every label is fitted again when the strings are
  // replaced.
  game.$store.watch(
    (state) => state.localizedStrings,
    () => controller.refitAllLabels(),
  );
}

function onOwnCountryDestroyed({ game }: CountryController, country: Country): void {
  // A spectator lost only the country being watched, so there is no defeat report, no change of
  // speed and no game-over event for mods.
  if (game.isSpectator) {
    game.onSpectatedCountryDestroyed();
    return;
  }
  const gameEndTick = game.gameProcessor.gameTickCounter;
  game.$globalEvents.$emit('player-country-destroyed', { stats: country.gameplayStats, gameStartTick: 0, gameEndTick });
  game.$globalEvents.$emit('click-game-speed-change', SPEED_AFTER_DEFEAT);
  dispatchModEvent('onClientGameOver', country);
}

/** The colours of the build mode depend on what the own country can afford. */
function onMeansChanged(controller: CountryController): void {
  controller.areBuildCostsStale = true;
  controller.markProvinceTintDirty();
}

function subscribeToBuildings(controller: CountryController): void {
  const { game } = controller;
  const { PROVINCE_SPRITES } = game;
  const events = watchWorld(game.gameProcessor);
  // One handler serves starting, finishing and cancelling, because each alters the queue and may
  // alter what the player can afford.
  const onQueueChanged = (item: BuildQueueItem) => {
    // Costs and tints follow only the player's own orders, while the province's icons below follow
    // the orders of any country.
    if (item.countryId === game.ownCountryId) onMeansChanged(controller);
    if (item.type === 'building') PROVINCE_SPRITES.get(item.targetProvinceId)?.onBuildingsUpdated();
  };
  events.on('onBuildAction', onQueueChanged);
  events.on('onBuildFinished', onQueueChanged);
  events.on('onCancelBuildAction', onQueueChanged);
  events.on('onBuildingsUpdated', (provinceId) => PROVINCE_SPRITES.get(provinceId)?.onBuildingsUpdated());
  events.on('onPortBlockadeChanged', ({ provinceId, isBlockaded }) => {
    PROVINCE_SPRITES.get(provinceId)?.updateBlockadeIndicator('port', isBlockaded);
  });
  events.on('onAirportBlockadeChanged', ({ provinceId, isBlockaded }) => {
    PROVINCE_SPRITES.get(provinceId)?.updateBlockadeIndicator('airport', isBlockaded);
  });
}

function subscribeToEconomy(controller: CountryController): void {
  const { game } = controller;
  const { resourcesProcessor } = game.gameProcessor;
  const events = watchWorld(game.gameProcessor);
  const onMarketMoved = () => {
    // A fresh copy gives the store a new object each time, rather than the one the simulation
    // holds.
    game.$store.commit('buySellMarketPressure', { ...resourcesProcessor.buySellMarketPressure });
    controller.areBuildCostsStale = true;
  };
  const onDeal = (country: Country) => {
    if (country === game.ownCountry) {
      game.uiController.updateOwnCountryDataForUi();
      controller.markProvinceTintDirty();
    }
    // Outside the condition on purpose of the market: a deal by any country renews the pressure
    // and the costs, while only the player's own deal refreshes the country data and the tints.
    onMarketMoved();
  };
  events.on('onBuyResources', onDeal);
  events.on('onSellResources', onDeal);
  events.on('onTakeLoan', onDeal);
  events.on('onResourcesTickFinished', () => {
    onMarketMoved();
    controller.markProvinceTintDirty();
  });
  for (const event of ['onAddEmbargo', 'onRemoveEmbargo'] as const) {
    events.on(event, ({ country, otherCountry, isSilent }) => {
      // Either side of the embargo may be the player. Silent embargoes are skipped, as are those
      // between two other countries.
      if (!isSilent && [country, otherCountry].some((side) => side === game.ownCountry)) onMeansChanged(controller);
    });
  }
  events.on('onTickFinished', () => {
    // Only a flag, so three ticks within one frame still lead to a single report.
    controller.isOwnCountryReportDue = true;
  });
}

function subscribeToProgress(controller: CountryController): void {
  const { game } = controller;
  const events = watchWorld(game.gameProcessor);
  const onUnlocksChanged = () => {
    // The items go to the store first, so listeners to the unlock event below already find the new
    // list there.
    controller.commitBuildableItemsToStore();
    game.uiController.updateOwnCountryDataForUi();
    game.$globalEvents.$emit('force-update-tech-unlocks');
  };
  events.on('onCountryNewTechSelect', (country) => controller.onCountryNewTechSelect(country));
  events.on('onCountryTechDoneSelecting', (country) => {
    // The selection window and the unlocks belong to the player, so another country finishing its
    // choice changes nothing here.
    if (country !== game.ownCountry) return;
    game.$globalEvents.$emit('hide-new-tech-select', country);
    onUnlocksChanged();
  });
  events.on('onCountryIdeologyChanged', ({ country }) => {
    controller.updateCountryLabel(country.id);
    if (country !== game.ownCountry) return;
    onUnlocksChanged();
    // A new ideology is treated as a change of means as well as of unlocks, so costs and tints are
    // renewed too.
    onMeansChanged(controller);
  });
}
