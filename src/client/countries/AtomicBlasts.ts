/*
 * Shows and sounds an atomic explosion on the map. A call to explode starts independent
 * animations: a shockwave and a flare in the world for each blast, and a darkened, blurred view if
 * the blast is on screen. The animated parts remove or hide themselves when they end, while the
 * burn mark on ownable land has no end here. Since there is one darkness and one current blur, a
 * new blast stops their running animations before starting its own. The darkness covers the view
 * only as long as updateAtomicBombBlackScreen runs every frame.
 */
import { Easing } from '@tweenjs/tween.js';
import { type Container, type PointData, Sprite } from 'pixi.js';
import { AdvancedBloomFilter } from 'pixi-filters/advanced-bloom';
import { ZoomBlurFilter } from 'pixi-filters/zoom-blur';
import { isRichLevel } from '@/app/device/graphicsLevel';
import { sound } from '@/app/sound/sound';
import { blendColors } from '@/simulation/maths/colorUtils';
import { rectangleContains } from '@/simulation/maths/geometry';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../game/ClientGame';
import type { Animation } from '../map/Animations';

const SOUND_SPEED = 0.7;
const DARKNESS = { alpha: 0.6, fadeMs: 13000 };
const BLUR = { strength: 0.1, fadeMs: 5000 };
const SHOCKWAVE = { alpha: 0.5, scale: 0.45, growMs: 17000 };
/**
 * The flare shrinks for 13000 ms and then fades for 4000, so it is gone after 17000, together with
 * the shockwave.
 */
const FLARE = { scale: 0.5, shrunkScale: 0.2, shrinkMs: 13000, fadeMs: 4000 };
/**
 * Delay and cooling take 4000 + 11000 = 15000 ms. Keep the sum below the flare's 17000, because
 * the cooling writes to a sprite that is destroyed then.
 */
const EMBER = { color: 0xff5a1e, delayMs: 4000, coolMs: 11000 };
/**
 * The keys must be property names of AdvancedBloomFilter: the first set goes to its constructor,
 * the second is the goal of its animation.
 */
const BLOOM = {
  from: { bloomScale: 1.5, brightness: 1.4, blur: 8 },
  to: { bloomScale: 0.1, brightness: 1.1, blur: 3 },
};
const BLOOM_FADE_MS = 6000;
const BURN_MARK = { scale: 0.13, alpha: 0.8 };

/** The explosion of an atomic bomb. Darkness and blur belong to the latest blast in view; the rest to each blast. */
export class AtomicBlasts {
  private atomicBombBlackScreenTween: Animation | null = null;
  private nukeFilterTween: Animation | null = null;
  private _nukeZoomBlurFilter: ZoomBlurFilter | null = null;

  constructor(private readonly game: ClientGame) {
    game.atomicBombBlackScreen.texture = game.assets.sprites.frame('black');
  }

  explode({ centerPos, isOwnable }: Province): void {
    const { camera, burnMarksContainer, $store } = this.game;
    // The wrapped position serves the sound and the test for being in view; the sprites below are
    // placed at the unwrapped centre.
    const seen = this.asSeen(centerPos);
    const { graphicsLevel } = $store.state;
    // So rare a sight is worth a few slow frames, unless the player has chosen otherwise himself.
    const hasFilters = graphicsLevel === 'auto' || isRichLevel(graphicsLevel);
    sound.playEffectCustomSpeed('nukeExplosion', seen.x, seen.y, SOUND_SPEED);
    if (rectangleContains(seen, camera.getVisibleWorldRect())) {
      this.darkenScreen();
      if (hasFilters) this.blurScreen(centerPos);
    }
    this.sendShockwave(centerPos);
    this.lightFlare(centerPos, hasFilters);
    if (!isOwnable) return;
    const rotation = Math.random() * 2 * Math.PI;
    Object.assign(this.addSprite(burnMarksContainer, 'explosionBurnMark', centerPos), BURN_MARK, { rotation });
  }

  /** Keeps the darkness over the whole view. */
  updateAtomicBombBlackScreen(): void {
    const { atomicBombBlackScreen: darkness, camera } = this.game;
    // Copies the rectangle's place and size onto the sprite, which stretches it over the view. It
    // has to be repeated because the camera can move during the fade.
    if (darkness.visible) Object.assign(darkness, camera.getVisibleWorldRect());
  }

  private asSeen({ x, y }: PointData): PointData {
    return { x: this.game.wrappedX(x), y };
  }

  private addSprite(layer: Container, frame: string, position: PointData): Sprite {
    return layer.addChild(new Sprite({ texture: this.game.assets.sprites.frame(frame), anchor: 0.5, position }));
  }

  private darkenScreen(): void {
    const { atomicBombBlackScreen: darkness, animations } = this.game;
    // Without this stop the older fade would go on pulling at alpha and would hide the new
    // darkness too soon: with a second blast after 10 seconds, only 3 seconds into it.
    this.atomicBombBlackScreenTween?.stop();
    darkness.visible = true;
    darkness.alpha = DARKNESS.alpha;
    // The cubic easing holds the dark for long: halfway, at 6500 ms, an eighth of the way is done
    // and alpha is still 0.525.
    this.atomicBombBlackScreenTween = animations.animate(darkness, { alpha: 0 }, DARKNESS.fadeMs, {
      easing: Easing.Cubic.In,
      onComplete: () => {
        darkness.visible = false;
      },
    });
  }

  private blurScreen(blast: PointData): void {
    const { stage, camera, animations } = this.game;
    const blur = new ZoomBlurFilter({ strength: BLUR.strength, innerRadius: 0, radius: -1, maxKernelSize: 32 });
    // The filter wants its centre in screen coordinates while the blast is fixed in the world, so
    // the centre is worked out again at each step of the animation.
    const follow = () => {
      blur.center = camera.worldToScreenPosition(this.asSeen(blast));
    };
    follow();
    blur.resolution = 'inherit';
    this.nukeFilterTween?.stop();
    // Must come before the field is overwritten, since endBlur finds the old filter through it;
    // otherwise that filter would stay on the stage.
    this.endBlur();
    this._nukeZoomBlurFilter = blur;
    stage.filters = [...(stage.filters ?? []), blur];
    this.nukeFilterTween = animations.animate(blur, { strength: 0 }, BLUR.fadeMs, {
      easing: Easing.Quadratic.Out,
      onUpdate: follow,
      onComplete: () => this.endBlur(),
    });
  }

  /** Leaves the stage the filters of mods. */
  private endBlur(): void {
    const { stage } = this.game;
    // With no blur under way the field is null, which equals no filter, so the whole list is kept.
    stage.filters = (stage.filters ?? []).filter((filter) => filter !== this._nukeZoomBlurFilter);
    this._nukeZoomBlurFilter = null;
  }

  private sendShockwave(blast: PointData): void {
    const ring = this.addSprite(this.game.atomicBombEffectsContainer, 'nuke_shockwave', blast);
    ring.alpha = SHOCKWAVE.alpha;
    ring.scale.set(0);
    this.fadeAway(ring, SHOCKWAVE.scale, SHOCKWAVE.growMs);
  }

  private lightFlare(blast: PointData, hasBloom: boolean): void {
    const { animations, atomicBombEffectsContainer } = this.game;
    const flare = this.addSprite(atomicBombEffectsContainer, 'nuke_flare', blast);
    flare.scale.set(FLARE.scale);
    animations.animate(flare.scale, { x: FLARE.shrunkScale, y: FLARE.shrunkScale }, FLARE.shrinkMs, {
      easing: Easing.Quadratic.In,
      // The fade waits for the shrinking to end, so the two never animate the same scale at once.
      // It goes on from 0.2 down to 0.
      onComplete: () => this.fadeAway(flare, 0, FLARE.fadeMs),
    });
    // A share is animated instead of the colour, because counting a packed RGB number up or down
    // would run through unrelated hues.
    const cooling = { share: 0 };
    animations.animate(cooling, { share: 1 }, EMBER.coolMs, {
      easing: Easing.Quadratic.In,
      delayMs: EMBER.delayMs,
      onUpdate: () => {
        flare.tint = blendColors(EMBER.color, 0xffffff, cooling.share);
      },
    });
    if (!hasBloom) return;
    const bloom = new AdvancedBloomFilter({ ...BLOOM.from, threshold: 0.3, quality: 4 });
    bloom.resolution = 'inherit';
    flare.filters = [bloom];
    animations.animate(bloom, BLOOM.to, BLOOM_FADE_MS, { easing: Easing.Quadratic.Out });
  }

  /**
   * Serves growth and shrinking alike: the ring goes from 0 to 0.45, the flare from 0.2 to 0. The
   * sprite is destroyed at the end, so callers must not use it after that.
   */
  private fadeAway(sprite: Sprite, scale: number, durationMs: number): void {
    const { animations } = this.game;
    animations.animate(sprite.scale, { x: scale, y: scale }, durationMs);
    animations.animate(sprite, { alpha: 0 }, durationMs, { onComplete: () => sprite.destroy() });
  }
}
