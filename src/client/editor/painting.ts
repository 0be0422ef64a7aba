/*
 * Gives and takes land and cores for one country, and keeps an undo and a redo history of whole
 * strokes. The first touch of a province in a press stores its state in the current stroke;
 * finishing the stroke adds the state after it and moves both onto the undo stack. Undo and redo
 * pass strokes from one stack to the other and apply the matching side. Entering, switching or
 * leaving the paint mode starts all of this anew.
 */
import { editorPaintBrushes, type PaintBrush } from '@/app/snapshots/editor';
import type { Province } from '@/simulation/provinces/Province';
import type { MapPointer } from '../input/pointer/mapPointer';
import { applyState, type Claim, type ProvinceState, setClaim, stateOf } from './provinceState';
import type { ScenarioEditorInputManager } from './ScenarioEditorInputManager';

/** The provinces that one press has touched, in that order. */
export type Stroke = { province: Province; before: ProvinceState; after: ProvinceState }[];

/**
 * setClaim makes both flags true to the letter, so a brush can also take away. Painting `core` on
 * a province that the country owns leaves it with the core and the province without an owner.
 */
const CLAIMS: Record<PaintBrush, Claim> = {
  ownershipCore: { owns: true, hasCore: true },
  ownership: { owns: true, hasCore: false },
  core: { owns: false, hasCore: true },
  remove: { owns: false, hasCore: false },
};

/** Paints one country's land and cores. The history of strokes lasts as long as the paint mode. */
export class Painting {
  listenToPainting(this: ScenarioEditorInputManager): void {
    this.game.$globalEvents.$onEach({
      'editor-enter-paint-mode': ({ countryId }) => this.setPaintCountry(countryId),
      'editor-exit-paint-mode': () => this.setPaintCountry(null),
      'editor-set-paint-brush': (brush) => {
        this.paintBrush = brush;
      },
    });
    window.addEventListener('keydown', (event) => this.onPaintKeyDown(event));
  }

  /** Null ends the paint mode. */
  setPaintCountry(this: ScenarioEditorInputManager, countryId: number | null): void {
    const { game } = this;
    game.editorPaintMode = countryId !== null;
    game.editorPaintCountryId = countryId;
    this.paintBrush = editorPaintBrushes.OWNERSHIP_CORE;
    // Erasing a formable nation uncovers the real world.
    this.paintOriginalStates = new Map(this.savedWorldState);
    // Strokes of one country must not be undone while another is painted, so the unfinished stroke
    // goes too, without being recorded.
    this.currentStroke.clear();
    this.paintUndoStack = [];
    this.paintRedoStack = [];
    this.mapPainter.setActive(game.editorPaintMode);
    game.countryController.markProvinceTintDirty();
  }

  paintProvince(this: ScenarioEditorInputManager, province: Province, pointer: MapPointer): void {
    // Decided before the held keys are looked at, so Ctrl or Shift does not turn the eraser into
    // another brush.
    if (this.paintBrush === editorPaintBrushes.REMOVE) {
      this.eraseProvince(province);
      return;
    }
    if (!province.isPassableLand) return;
    // Only the first visit counts, because a later one would store painted land as the original.
    // While a formable nation is shown, the saved world is already in the map and takes precedence
    // over what is seen now.
    if (!this.paintOriginalStates.has(province)) this.paintOriginalStates.set(province, stateOf(province));
    // Before the claim, or the stroke would hold the new state as its old one.
    touch(this, province);
    claim(this, province, forcedBrush(pointer) ?? this.paintBrush);
  }

  /** What was painted goes back to how the paint mode found it; elsewhere the country loses land and core. */
  eraseProvince(this: ScenarioEditorInputManager, province: Province): void {
    if (!province.isPassableLand) return;
    touch(this, province);
    const original = this.paintOriginalStates.get(province);
    if (original) applyState(province, original);
    else claim(this, province, editorPaintBrushes.REMOVE);
  }

  finishStroke(this: ScenarioEditorInputManager): void {
    // cancelDrags calls this after presses that painted nothing too. Without this test they would
    // add empty strokes and wipe the redo history.
    if (this.currentStroke.size === 0) return;
    const stroke = Array.from(this.currentStroke, ([province, before]) => ({
      province,
      before,
      after: stateOf(province),
    }));
    this.paintUndoStack.push(stroke);
    // The undone strokes were recorded on top of a world that this stroke has just changed, so
    // they can no longer be repeated.
    this.paintRedoStack = [];
    this.currentStroke.clear();
  }

  undoPaint(this: ScenarioEditorInputManager): void {
    if (this.paintUndoStack.length === 0) return;
    this.finishStroke();
    replay(this, this.paintUndoStack, 'before', this.paintRedoStack);
  }

  redoPaint(this: ScenarioEditorInputManager): void {
    replay(this, this.paintRedoStack, 'after', this.paintUndoStack);
  }

  onPaintKeyDown(this: ScenarioEditorInputManager, event: KeyboardEvent): void {
    // The listener sits on the whole window, so outside the paint mode keys pass through with
    // their usual effect.
    if (!this.paintMode || !(event.ctrlKey || event.metaKey)) return;
    // With Shift held the key arrives as "Z", which must still match below.
    const key = event.key.toLowerCase();
    if (key !== 'z' && key !== 'y') return;
    event.preventDefault();
    // Ctrl+Z undoes, while Ctrl+Shift+Z and Ctrl+Y both redo. Cmd works like Ctrl.
    if (key === 'z' && !event.shiftKey) this.undoPaint();
    else this.redoPaint();
  }
}

/** The brush that a held key puts in place of the chosen one. */
function forcedBrush({ ctrlKey, shiftKey }: MapPointer): PaintBrush | null {
  // Ctrl wins when both keys are held.
  if (ctrlKey) return editorPaintBrushes.CORE;
  return shiftKey ? editorPaintBrushes.OWNERSHIP : null;
}

function touch({ currentStroke, game }: ScenarioEditorInputManager, province: Province): void {
  // A stroke may cross the same province several times. Keeping the first state lets a single undo
  // reach back to before the press.
  if (!currentStroke.has(province)) currentStroke.set(province, stateOf(province));
  game.countryController.markProvinceTintDirty();
}

function claim({ game }: ScenarioEditorInputManager, province: Province, brush: PaintBrush): void {
  const country = game.gameProcessor.COUNTRIES.get(game.editorPaintCountryId);
  if (country) setClaim(province, country, CLAIMS[brush]);
}

function replay(input: ScenarioEditorInputManager, from: Stroke[], side: 'before' | 'after', to: Stroke[]): void {
  const stroke = from.pop();
  if (!stroke) return;
  // The states hold the owner and all cores, so other countries get back what the stroke took from
  // them.
  for (const entry of stroke) applyState(entry.province, entry[side]);
  to.push(stroke);
  input.game.countryController.markProvinceTintDirty();
  // The province under a resting mouse may have changed its owner, and with it the menu and the
  // cursor.
  input.updateHover();
}
