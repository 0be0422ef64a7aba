/*
 * Sorts province graphics into display containers, one per country, plus shared ones for water,
 * impassable and unowned land and for the puppet preview. containerOf picks the container and
 * placeProvince attaches the graphics to it. Country containers are made on first demand. A change
 * that may affect many provinces raises countryContainersDirty, and updateCountryContainers then
 * places them all again in one pass.
 */
import { Easing } from '@tweenjs/tween.js';
import type { Container } from 'pixi.js';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import { CountryContainer } from './CountryContainer';
import type { CountryController } from './CountryController';

const PULSE = { scale: 1.05, swellMs: 75, settleMs: 150 };

/** Keeps every province in the container of its owner. */
export class Territories {
  /** Makes the container when the country has none. */
  getCountryContainer(this: CountryController, countryId: number): CountryContainer {
    return this.COUNTRY_CONTAINERS.get(countryId) ?? this.createNewCountryContainer(countryId);
  }

  createNewCountryContainer(this: CountryController, countryId: number): CountryContainer {
    const container = this.COUNTRY_CONTAINERS.add(new CountryContainer(countryId));
    this.dressContainer(container);
    return container;
  }

  removeCountryContainer(this: CountryController, countryId: number): void {
    const container = this.COUNTRY_CONTAINERS.get(countryId);
    if (!container) return;
    // splice(0) empties the list as it hands the labels over, so the container keeps no reference
    // to a destroyed label.
    for (const label of container.labels.splice(0)) label.destroy();
    this.COUNTRY_CONTAINERS.remove(container);
    this.countryContainersDirty = true;
  }

  updateCountryContainers(this: CountryController): void {
    if (!this.countryContainersDirty) return;
    // Lowered before the loop, so that a flag raised while provinces are being placed survives for
    // the next call.
    this.countryContainersDirty = false;
    for (const graphics of this.game.PROVINCE_SPRITES) this.placeProvince(graphics);
  }

  placeProvince(this: CountryController, graphics: ProvinceGraphics): void {
    this.game.provinceCuller.attachProvinceSprite(graphics, containerOf(this, graphics));
    this.markProvinceTintDirty();
  }

  /** Lets a province swell for a moment, as the answer to a click. */
  pulseProvince(this: CountryController, provinceId: number): void {
    const { animations, PROVINCE_SPRITES } = this.game;
    const scale = PROVINCE_SPRITES.get(provinceId)?.scale;
    if (!scale) return;
    animations.animate(scale, { x: PULSE.scale, y: PULSE.scale }, PULSE.swellMs, {
      easing: Easing.Cubic.Out,
      // The way back starts only once the swelling has ended, since both animations write to the
      // same scale.
      onComplete: () => animations.animate(scale, { x: 1, y: 1 }, PULSE.settleMs, { easing: Easing.Bounce.Out }),
    });
  }
}

function containerOf(controller: CountryController, graphics: ProvinceGraphics): Container {
  const { puppetPreview, game } = controller;
  const { ownerCountry, isImpassable } = graphics.gameProvince;
  if (graphics.isWater) return game.WATER_PROVINCE_SPRITES.container;
  // The preview outranks the owner, so previewed provinces leave their country's container while
  // it exists.
  if (puppetPreview.container && puppetPreview.provinceIds.has(graphics.id)) return puppetPreview.container;
  // The owner must still be registered: getCountryContainer makes what it does not find, and would
  // bring back the container of a destroyed country.
  if (ownerCountry && game.gameProcessor.COUNTRIES.get(ownerCountry.id)) {
    return controller.getCountryContainer(ownerCountry.id);
  }
  return isImpassable ? controller.impassableCountryContainer : controller.noCountryContainer;
}
