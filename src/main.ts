/*
 * Starts the game page. The statements at the foot run in order: error reporting and logging come
 * first, then device detection and pointer handling, then the settings, and then the interface.
 * Mounting is asynchronous and is not awaited, so mod information, signing in and sound are
 * started while it still waits for the mods. The store is shared by nearly all these steps.
 */
import './ui/styles/index.css';
import Notifications from '@kyvg/vue3-notification';
import { createApp } from 'vue';
import { createRouter, createWebHashHistory } from 'vue-router';
import { globalEvents } from './app/bus/bus';
import { appGlobals } from './app/components/globals';
import { detectDevice, isTouchDevice } from './app/device/device';
import { installFocusRelease } from './app/device/focusRelease';
import { resolveGraphicsLevel } from './app/device/graphicsLevel';
import { installPressedButtonCorrection } from './app/device/pressedButton';
import { numFormat } from './app/formatting/numFormat';
import { commitModInfo, loadMods } from './app/mods/modLoader';
import { deployment } from './app/page/deployment';
import { startSigningIn } from './app/page/signIn';
import { exposeToTests } from './app/page/testHandle';
import { analytics } from './app/reporting/analytics';
import { reportComponentErrors, reportUncaughtErrors } from './app/reporting/crashReporter';
import { logStartUp } from './app/reporting/logger';
import { getDesktopBridge } from './app/shells/desktopBridge';
import { addBackButtonHandler, isMobileApp } from './app/shells/phoneShell';
import { sound, startSound } from './app/sound/sound';
import { saveManager } from './app/storage/saveManager';
import { store } from './app/store/store';
import { installLongPress } from './app/touch/longPress';
import { installTouchSliders } from './app/touch/touchSliders';
import { installTouchHover } from './app/touch/touchTooltips';
import { applyLiveUpdate } from './app/updates/liveUpdate';
import { pageEnvironment } from './server/environment';
import { gameConfig } from './simulation/config/gameConfig';
import { getDebugCompareGameState } from './simulation/state/compareState';
import App from './ui/app.vue';
import LandingPage from './ui/menus/start/landingPage.vue';
import PageNotFoundPage from './ui/widgets/routerPages/pageNotFoundPage.vue';

/**
 * The first two corrections apply to every device, the rest to touch devices only.
 */
function installPointerCorrections(): void {
  installPressedButtonCorrection();
  installFocusRelease();
  if (!isTouchDevice()) return;
  installTouchSliders();
  installTouchHover(globalEvents);
  installLongPress();
}

async function mountInterface(): Promise<void> {
  const router = createRouter({
    // Routes lie behind the "#", because the shells load the page from a file.
    history: createWebHashHistory(),
    routes: [
      { path: '/', component: LandingPage },
      // A game would not outlive leaving its screen.
      {
        path: '/:unknown(.*)',
        component: PageNotFoundPage,
        // Returning false cancels the navigation, so an unknown address shows its page only when
        // no game is visible or loading.
        beforeEnter: () => !store.state.isGameVisible && !store.state.isLoading,
      },
    ],
  });
  const app = createApp(App).use(router).use(appGlobals).use(Notifications).use(reportComponentErrors);
  // A new Vue app has no global properties yet, so this can be read only after the plugins are
  // installed.
  const keyboardManager = app.config.globalProperties.$keyboardManager;
  addBackButtonHandler(() => keyboardManager.goBack());
  exposeToTests({ keyboardManager });
  // Mounting waits for the update and then the mods, so components are first drawn after both are
  // done. The tables go in as a function, and their import begins only when loadMods calls it.
  if (isMobileApp()) await applyLiveUpdate(store, numFormat);
  await loadMods(store, app, async () => (await import('./modTables/tables')).modTables);
  app.mount('#app');
}

function followSettings(): void {
  store.watch(
    (state) => state.soundVolume,
    (volume) => sound.setGlobalSoundVolume(volume),
    { immediate: true },
  );
  // Probing the graphics card takes a moment, which the menu need not wait for.
  store.watch(
    (state) => (state.isGameVisible || isTouchDevice() ? state.graphicsLevel : null),
    (level) => level && store.commit('resolvedGraphicsLevel', resolveGraphicsLevel(level)),
    { immediate: true, flush: 'sync' },
  );
}

function enableDebugMode(): void {
  // Set before the event, so that listeners already find the flag on.
  gameConfig.aiDebug = true;
  globalEvents.$emit('debug-mode-enabled');
}

// Comes first, so that errors thrown by the later steps are reported as well.
reportUncaughtErrors();
logStartUp();
detectDevice();
installPointerCorrections();
gameConfig.feedbackFormUrl = deployment.feedbackFormUrl;
getDesktopBridge()?.onDevToolsOpened?.(enableDebugMode);
followSettings();
exposeToTests({ store, globalEvents, saveManager, pageEnvironment, getDebugCompareGameState });
if (deployment.analytics.appKey) analytics.init(store);
mountInterface();
commitModInfo(store);
startSigningIn();
// A failure to start the sound is only logged, and the game runs on in silence.
startSound().catch((error) => console.error('[sound] Playing without sound:', error));
