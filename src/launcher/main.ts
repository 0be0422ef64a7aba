// The page that the desktop shell opens before the game. It has no store and no router, and loads one language only.
import '@/ui/styles/index.css';
import { createApp } from 'vue';
import { sound, startSound } from '@/app/sound/sound';
import { DEFAULT_VOLUME, loadFraction } from '@/app/store/settings';
import LauncherWindow from './LauncherWindow.vue';

createApp(LauncherWindow).mount('#launcher_app');
sound.setGlobalSoundVolume(loadFraction('soundVolume', DEFAULT_VOLUME));
startSound().catch((error) => console.error('[sound] Playing without sound:', error));
