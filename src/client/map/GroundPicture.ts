import { Container, type Renderer, RenderTexture, Sprite } from 'pixi.js';
import type { Camera } from '../input/camera/Camera';

/**
 * Sea, coast shadow and countries, kept as one picture of the screen. Their filters are the dearest thing on the
 * map, so they are drawn again only when the camera has moved or something in them has changed; every other frame
 * shows the kept picture.
 */
export class GroundPicture {
  /** The world-space root of the kept layers. It follows the camera exactly as the game stage does. */
  readonly stage = new Container({ label: 'Ground_Stage', isRenderGroup: true, eventMode: 'none' });
  /** Shows the picture, in screen pixels. */
  readonly sprite = new Sprite({ eventMode: 'none', blendMode: 'none' });
  private texture: RenderTexture | null = null;
  private isSmooth = false;
  private isStale = true;

  /** For changes that the scene graph does not notice by itself, such as one list of filters replacing another. */
  invalidate(): void {
    this.isStale = true;
  }

  /** Whether coasts and borders are drawn with multisampling. */
  setSmooth(isSmooth: boolean): void {
    this.isSmooth = isSmooth;
  }

  refresh(renderer: Renderer, camera: Camera): void {
    const target = this.fitTexture(renderer);
    this.follow(renderer, camera);
    if (!this.isStale && !this.hasSceneChanged()) return;
    this.isStale = false;
    renderer.render({ container: this.stage, target, clearColor: [0, 0, 0, 1] });
  }

  private fitTexture({ screen: { width, height }, resolution }: Renderer): RenderTexture {
    const kept = this.texture;
    if (kept?.width === width && kept.height === height && kept.source.antialias === this.isSmooth) return kept;
    this.texture = RenderTexture.create({ width, height, resolution, antialias: this.isSmooth, scaleMode: 'nearest' });
    this.sprite.texture = this.texture;
    kept?.destroy(true);
    this.isStale = true;
    return this.texture;
  }

  private follow({ screen }: Renderer, camera: Camera): void {
    const { x, y } = camera.getCameraCenter();
    const { pivot, scale, position } = this.stage;
    if (pivot.x !== x || pivot.y !== y || scale.x !== camera.pixelsPerWorldUnit) this.isStale = true;
    pivot.set(x, y);
    scale.set(camera.pixelsPerWorldUnit);
    position.set(screen.width / 2, screen.height / 2);
  }

  /** The render group already lists what was tinted, moved, attached or detached since it was last drawn. */
  private hasSceneChanged(): boolean {
    const { structureDidChange, childrenRenderablesToUpdate, childrenToUpdate } = this.stage.renderGroup;
    if (structureDidChange || childrenRenderablesToUpdate.index > 0) return true;
    return Object.values(childrenToUpdate).some((changed) => changed.index > 0);
  }
}
