import type { Ticker } from 'pixi.js';
import { dispatchModEvent } from '@/app/mods/modEvents';
import { sound } from '@/app/sound/sound';
import type { ClientGame } from './ClientGame';

/** A burst of ticks is worked off in slices, so that the map keeps being drawn. */
const NETWORK_BUDGET_MS = 100;

/** Everything that moves on the map moves here. The world itself advances with the server's ticks, not with frames. */
export class FrameLoop {
  startFrameLoop(this: ClientGame): void {
    this.ticker.add((ticker) => {
      try {
        this.onTick(ticker);
      } catch (error) {
        // The ticker would not ask for another frame, and the map would stand still for good.
        reportError(error);
      }
    });
    this.ticker.start();
  }

  onTick(this: ClientGame, ticker: Ticker): void {
    const startMs = performance.now();
    this.processBufferedNetworkMessages();
    this.followServerStalls();
    this.showServerTicks();

    this.animations.update();
    this.camera.update();
    this.arrowKeyCamera.update(ticker.deltaMS);
    this.provinceCuller.cull();
    this.update(ticker);
    this.wrapGameElements();
    dispatchModEvent('onClientFrame', ticker.deltaMS);

    this.ground.refresh(this.renderer, this.camera);
    this.renderer.render(this.stage);
    followWithSound(this);
    this.tutorialController?.update();

    this.ticksElapsed++;
    this.timeElapsed += ticker.elapsedMS;
    const fps = this.hasFocus && this.frameRateMeter.onFPS(performance.now() - startMs, ticker.elapsedMS);
    if (fps) this.$store.commit('fps', fps);
  }

  /** The map's controllers, in a fixed order. `ticker.deltaMS` is capped, so that nothing leaps after a stall. */
  update(this: ClientGame, ticker: Ticker): void {
    this.countryController.update();
    this.unitController.update(ticker.deltaMS);
    this.battleSpritesController.update();
    if (!this.isScenarioEditor) this.inputManager.update();
    this.waterLinksDrawer.update();
    if (!this.isScenarioEditor) {
      this.updateRedOverlayMask();
      this.updateBlueOverlayMask();
      this.updateOrangeOverlayMask();
    }
    for (const effect of [...this.effectsContainer.children]) effect.update(ticker);
  }

  updateRedOverlayMask(this: ClientGame): void {
    this.rangeOverlays.showAircraftRange(this.inputManager);
  }

  updateBlueOverlayMask(this: ClientGame): void {
    this.rangeOverlays.showNavalRange(this.inputManager);
  }

  updateOrangeOverlayMask(this: ClientGame): void {
    this.rangeOverlays.showCarrierFighterRange(this.inputManager);
  }

  /** The first message is always handled, however long it takes. One that fails is not handled again. */
  processBufferedNetworkMessages(this: Pick<ClientGame, '_pendingNetworkMessages'>): void {
    const queue = this._pendingNetworkMessages;
    const startMs = performance.now();
    let handled = 0;
    try {
      while (handled < queue.length) {
        queue[handled++]!();
        if (performance.now() - startMs > NETWORK_BUDGET_MS) return;
      }
    } finally {
      queue.splice(0, handled);
    }
  }
}

function followWithSound({ camera, renderer, BATTLE_SPRITES }: ClientGame): void {
  const { x, y } = camera.getCameraCenter();
  sound.onTick();
  sound.setListenerView(x, y, camera.currentGameZoomScale, renderer.screen.width, renderer.screen.height);
  sound.updateBattleSounds(BATTLE_SPRITES.container.children);
}
