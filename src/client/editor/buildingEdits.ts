/*
 * Carries out the editor's building commands, which arrive as bus events with province ids or as
 * clicks on the map. Both ways meet in the same add and remove methods, and a change that succeeds
 * refreshes the province's sprite and sends out the whole buildings data again. The methods run
 * with the input manager as `this`, and share its chosen building type, its delete mode and its
 * demolish helper.
 */
import type { PointData } from 'pixi.js';
import type { ProvinceBuildings } from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import { hasEntries } from '@/simulation/foundations/values';
import type { Province } from '@/simulation/provinces/Province';
import type { ScenarioEditorInputManager } from './ScenarioEditorInputManager';

/** Buildings are placed and removed a level at a time, for nothing and in anybody's land. */
export class BuildingEdits {
  listenToBuildingEdits(this: ScenarioEditorInputManager): void {
    const { $globalEvents, gameProcessor } = this.game;
    // Building and deleting exclude each other, since the callers pass a type, or true, or
    // neither. The highlight goes as well, so that no icon stays marked from the mode before.
    const setMode = (buildingType: string | null, isDeleting: boolean) => {
      this.selectedBuildingType = buildingType;
      this.buildDeleteMode = isDeleting;
      this.demolishHelper.updateHighlight(null);
    };
    $globalEvents.$onEach({
      'editor-enter-build-mode': ({ buildingType }) => setMode(buildingType, false),
      'editor-enter-build-delete-mode': () => setMode(null, true),
      'editor-exit-build-mode': () => setMode(null, false),
      'editor-add-building': ({ provinceId, buildingType }) =>
        this.addBuilding(gameProcessor.PROVINCES.get(provinceId), buildingType),
      'editor-remove-building': ({ provinceId, buildingType }) =>
        this.removeBuilding(gameProcessor.PROVINCES.get(provinceId), buildingType),
      'editor-request-buildings-data': () => this.emitBuildingsData(),
    });
  }

  /** False when the rules allow no such building there. */
  addBuilding(this: ScenarioEditorInputManager, province: Province | undefined, buildingType: string): boolean {
    const { buildProcessor } = this.game.gameProcessor;
    // An id that finds no province arrives as undefined and is refused here, before the building
    // rules are asked.
    if (!province?.isOwnable || !buildProcessor.canPlaceBuildingInProvince(province, buildingType)) return false;
    province.addBuilding(buildingType);
    onBuildingsChanged(this, province);
    return true;
  }

  removeBuilding(this: ScenarioEditorInputManager, province: Province | undefined, buildingType: string): void {
    // When the province is missing or had nothing to remove, nothing is redrawn and no data is
    // sent.
    if (province?.removeBuilding(buildingType)) onBuildingsChanged(this, province);
  }

  removeBuildingAt(this: ScenarioEditorInputManager, point: PointData): void {
    const icon = this.demolishHelper.findNearestBuilding(point);
    if (!icon) return;
    this.removeBuilding(icon.gameProvince, icon.buildingValue);
    playEffect('buildBuilding');
    // The marked icon may be the one just removed, so the highlight is worked out afresh from the
    // same point. A right click in build mode also comes through here, with the delete mode off,
    // and then leaves nothing marked.
    this.demolishHelper.updateHighlight(this.buildDeleteMode ? point : null);
  }

  emitBuildingsData(this: ScenarioEditorInputManager): void {
    // Provinces without buildings are left out, so one that loses its last building drops off the
    // list. A listener has to take each list as the whole state, not as an addition.
    const builtUp = [...this.game.gameProcessor.PROVINCES].filter(({ buildings }) => hasEntries(buildings));
    this.game.$globalEvents.$emit('editor-buildings-data', builtUp.map(describeBuildings));
  }
}

function describeBuildings({ id, name, ownerCountry, buildings }: Province): ProvinceBuildings {
  return {
    provinceId: id,
    provinceName: name,
    ownerCountryId: ownerCountry?.id ?? null,
    buildings: { ...buildings },
  };
}

function onBuildingsChanged(input: ScenarioEditorInputManager, province: Province): void {
  input.game.PROVINCE_SPRITES.get(province.id)?.onBuildingsUpdated();
  input.emitBuildingsData();
}
