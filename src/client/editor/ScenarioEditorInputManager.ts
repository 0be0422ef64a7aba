import { editorPaintBrushes, type PaintBrush } from '@/app/snapshots/editor';
import { include } from '@/simulation/foundations/include';
import type { ClientGame } from '../game/ClientGame';
import { DemolishHelper } from '../input/building/DemolishHelper';
import { MapPainter } from '../input/painting/MapPainter';
import { CursorController } from '../input/pointer/CursorController';
import type { MapPointer } from '../input/pointer/mapPointer';
import { listenToCanvas } from '../input/pointer/pointerDispatch';
import { BuildingEdits } from './buildingEdits';
import { CountryEdits } from './countryEdits';
import { EditorTouchControls } from './EditorTouchControls';
import { EditorPointer } from './editorPointer';
import { Painting, type Stroke } from './painting';
import type { ProvinceStates } from './provinceState';

export interface ScenarioEditorInputManager extends EditorPointer, Painting, CountryEdits, BuildingEdits {}

/** The map's input in the scenario editor. It sends no orders: it changes the world itself, which never ticks here. */
export class ScenarioEditorInputManager {
  /** Where the mouse rests; null while it is not over the map. */
  mouse: MapPointer | null = null;
  paintBrush: PaintBrush = editorPaintBrushes.OWNERSHIP_CORE;
  /** Where a pressed pointer last was in paint mode. */
  lastPaintPointer: MapPointer | null = null;
  /** What erasing goes back to: each province as it was before it was first painted. */
  paintOriginalStates: ProvinceStates = new Map();
  /** Each province as it was before the open stroke touched it. */
  readonly currentStroke: ProvinceStates = new Map();
  paintUndoStack: Stroke[] = [];
  paintRedoStack: Stroke[] = [];
  /** The real world, while a formable nation lies over it. */
  savedWorldState: ProvinceStates | null = null;

  /** What a click places. */
  selectedBuildingType: string | null = null;
  buildDeleteMode = false;

  readonly cursorController: CursorController;
  readonly demolishHelper: DemolishHelper;
  readonly mapPainter: MapPainter;
  readonly touchControls: EditorTouchControls;

  constructor(readonly game: ClientGame) {
    this.cursorController = new CursorController(game.renderer.canvas);
    this.demolishHelper = new DemolishHelper(game, { ownerOnly: false });
    this.mapPainter = new MapPainter(game, {
      onPaint: (province, pointer) => this.paintProvince(province, pointer),
      onErase: (province) => this.eraseProvince(province),
    });
    this.touchControls = new EditorTouchControls(game);

    listenToCanvas(game.renderer.canvas, this);
    this.listenToPainting();
    this.listenToCountryEdits();
    this.listenToBuildingEdits();
    game.$globalEvents.$onEach({
      'editor-enter-province-selection': ({ provinceIds }) => this.setProvinceSelection(new Set(provinceIds)),
      'editor-exit-province-selection': () => this.setProvinceSelection(null),
    });
  }

  get paintMode(): boolean {
    return this.game.editorPaintMode;
  }

  get buildMode(): boolean {
    return this.buildDeleteMode || this.selectedBuildingType !== null;
  }

  get provinceSelectionMode(): boolean {
    return this.game.editorProvinceSelectionMode;
  }

  private setProvinceSelection(provinceIds: Set<number> | null): void {
    this.game.editorProvinceSelectionMode = provinceIds !== null;
    this.game.editorProvinceSelectionIds = provinceIds;
    this.game.countryController.markProvinceTintDirty();
  }
}

include(ScenarioEditorInputManager, EditorPointer, Painting, CountryEdits, BuildingEdits);
