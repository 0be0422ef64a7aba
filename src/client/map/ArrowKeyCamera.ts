/*
 * Pans the camera with a speed that builds up and dies away. The window listeners only keep a set
 * of held key codes; `update` compares that set with the player's bindings, moves the velocity
 * towards its goal and hands velocity times elapsed time to the camera.
 */
import { KeyboardManager } from '@/app/keys/KeyboardManager';
import type { ClientGame } from '../game/ClientGame';

/** At zoom 1, in world units and ms. Divided by the zoom, so that the map crosses the screen equally fast at any. */
const TOP_SPEED = 1.25;
const ACCELERATION = 0.007;
const DECELERATION = 0.01;
const STANDSTILL = 0.001;

/**
 * Lands exactly on the target once it is within one step, so the speed cannot swing back and forth
 * around it.
 */
function moveTowards(current: number, target: number, step: number): number {
  return Math.abs(target - current) <= step ? target : current + Math.sign(target - current) * step;
}

/** Pans the map while the player holds the map-movement keys. */
export class ArrowKeyCamera {
  readonly velocity = { x: 0, y: 0 };
  readonly keysPressed = new Set<string>();

  constructor(private readonly game: Pick<ClientGame, '$store' | 'camera'>) {
    window.addEventListener('keydown', ({ code }) => {
      if (!KeyboardManager.areGameKeysResting()) this.keysPressed.add(code);
    });
    // Releases count even while game keys rest; otherwise a key let go in that time would stay
    // held.
    window.addEventListener('keyup', ({ code }) => this.keysPressed.delete(code));
  }

  clearPressedKeys(): void {
    this.keysPressed.clear();
  }

  update(deltaMs: number): void {
    const { velocity } = this;
    const { camera, $store } = this.game;
    if (camera.isLocked) return;
    const zoom = camera.currentGameZoomScale;
    const keys = $store.state.keyBindings;
    const held = (code: string) => (this.keysPressed.has(code) ? 1 : 0);
    const [up, down] = [held(keys.moveMapUp), held(keys.moveMapDown)];
    const [left, right] = [held(keys.moveMapLeft), held(keys.moveMapRight)];
    // A diagonal pan takes 1.25 / √2 ≈ 0.88 per axis at zoom 1, which keeps the combined speed at
    // 1.25.
    const topSpeed = TOP_SPEED / zoom / ((up || down) && (left || right) ? Math.SQRT2 : 1);
    const approach = (speed: number, direction: number) =>
      moveTowards(speed, direction * topSpeed, ((direction ? ACCELERATION : DECELERATION) / zoom) * deltaMs);

    velocity.x = approach(velocity.x, right - left);
    velocity.y = approach(velocity.y, down - up);
    if (Math.abs(velocity.x) > STANDSTILL || Math.abs(velocity.y) > STANDSTILL) {
      camera.panBy(velocity.x * deltaMs, velocity.y * deltaMs);
    } else {
      velocity.x = 0;
      velocity.y = 0;
    }
  }
}
