/*
 * Keeps a temporary country container and a set of province ids in step with the global events of
 * the puppet designer. Starting registers and dresses the container; adding or removing a province
 * first changes the set, then has the controller place that province's graphics again. Ending
 * gives all provinces back before the container is destroyed. A change of colour or of painting
 * only marks the tint dirty.
 */
import type { Province } from '@/simulation/provinces/Province';
import { CountryContainer, countryZIndex, PUPPET_PREVIEW_ID } from './CountryContainer';
import type { CountryController } from './CountryController';

/** While the player designs a puppet state, shows its provinces as a country of their own. */
export class PuppetPreview {
  container: CountryContainer | null = null;
  color: number | null = null;
  /** The player is choosing provinces on the map. */
  paintingProvinces = false;
  readonly provinceIds = new Set<number>();

  constructor(private readonly controller: CountryController) {
    controller.game.$globalEvents.$onEach({
      'custom-puppet-preview-start': ({ color }) => this.start(color),
      'custom-puppet-preview-end': () => this.end(),
      'custom-puppet-color-changed': (color) => this.updateColor(color),
      'enter-custom-puppet-province-selection': () => this.setPainting(true),
      'exit-custom-puppet-province-selection': () => this.setPainting(false),
    });
  }

  get isActive(): boolean {
    return this.container !== null;
  }

  /** Null for a province that is not part of the puppet. */
  colorOf(province: Province): number | null {
    return this.provinceIds.has(province.id) ? this.color : null;
  }

  start(color: number): void {
    // A second start during a running preview is ignored, so the first container, its provinces
    // and its colour stay.
    if (this.container) return;
    this.container = new CountryContainer(PUPPET_PREVIEW_ID, countryZIndex.highlighted);
    this.controller.dressContainer(this.controller.COUNTRY_CONTAINERS.add(this.container));
    this.color = color;
  }

  addProvince(provinceId: number): void {
    const graphics = this.controller.game.PROVINCE_SPRITES.get(provinceId);
    if (!graphics || !this.container) return;
    // The id goes in first, so colorOf already answers for the province when the controller places
    // it.
    this.provinceIds.add(provinceId);
    this.controller.placeProvince(graphics);
  }

  removeProvince(provinceId: number): void {
    const graphics = this.controller.game.PROVINCE_SPRITES.get(provinceId);
    // The delete yields true only for an id that was in the set, so other provinces are not placed
    // again.
    if (graphics && this.provinceIds.delete(provinceId)) this.controller.placeProvince(graphics);
  }

  updateColor(color: number): void {
    this.color = color;
    this.controller.markProvinceTintDirty();
  }

  end(): void {
    if (!this.container) return;
    // A Set may lose the current entry while it is iterated, so removeProvince can delete as the
    // loop runs.
    for (const provinceId of this.provinceIds) this.removeProvince(provinceId);
    this.container.destroy();
    this.container = null;
    this.color = null;
    this.setPainting(false);
  }

  private setPainting(isPainting: boolean): void {
    this.paintingProvinces = isPainting;
    this.controller.markProvinceTintDirty();
  }
}
