import { Easing } from '@tweenjs/tween.js';
import { Container } from 'pixi.js';
import type { Animation, Animations } from './Animations';

/** Takes a layer out of the scene graph, so that the renderer does not walk it, and puts it back in its place. */
export class LayerSwap {
  private readonly _placeholder = new Container({ visible: false, renderable: false });

  constructor(private readonly layer: Container) {}

  _removeFromSceneGraph(): void {
    replace(this.layer, this._placeholder);
  }

  _restoreToSceneGraph(): void {
    replace(this._placeholder, this.layer);
  }
}

function replace(present: Container, substitute: Container): void {
  const { parent } = present;
  if (!parent) return;
  parent.addChildAt(substitute, parent.getChildIndex(present));
  parent.removeChild(present);
}

/** Fades a layer, or any record with an alpha, in and out. Only a change of state starts a fade. */
export class AlphaTweener {
  showingObject = true;
  private labelTweenAlpha: Animation | null = null;
  private readonly swap: LayerSwap | null;

  constructor(
    private readonly game: { animations: Animations },
    private readonly objectToHide: { alpha: number; visible?: boolean },
    private readonly timeMs: number,
    { removeFromGraph = false } = {},
  ) {
    this.swap = removeFromGraph && objectToHide instanceof Container ? new LayerSwap(objectToHide) : null;
  }

  show(alpha = 1): void {
    if (this.showingObject) return;
    this.showingObject = true;
    this.swap?._restoreToSceneGraph();
    this.objectToHide.visible = true;
    this.fadeTo(alpha || 1);
  }

  /** Hiding to an alpha above 0 leaves the object visible at that alpha. */
  hide(alpha = 0): void {
    if (!this.showingObject) return;
    this.showingObject = false;
    this.fadeTo(alpha);
  }

  hideAtOnce(): void {
    this.objectToHide.alpha = 0;
    this.hide();
  }

  private fadeTo(alpha: number): void {
    this.labelTweenAlpha?.stop();
    const onComplete = () => {
      if (alpha > 0) return;
      this.objectToHide.visible = false;
      this.swap?._removeFromSceneGraph();
    };
    if (this.objectToHide.alpha === alpha) {
      onComplete();
      return;
    }
    this.labelTweenAlpha = this.game.animations.animate(this.objectToHide, { alpha }, this.timeMs, {
      easing: Easing.Quadratic.InOut,
      onComplete,
    });
  }
}
