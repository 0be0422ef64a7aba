/*
 * Plays effects, battle loops and music through the shared PixiJS sound library. Effects and loops
 * are requested as soon as the player is created and sound only once they have loaded; a piece of
 * music is fetched on its first request and then kept in a map of its own. Both ways of playing
 * hand back an instance only if one exists at once, so callers must be ready for undefined.
 */
import { sound as library, Sound } from '@pixi/sound';
import {
  type BattleLoopName,
  battleLoopNames,
  type EffectName,
  effectNames,
  musicNames,
  musicUrl,
  soundUrl,
} from '../assets/soundNames';
import type { AudioPlayer } from './SoundManager';

/** Starts loading every effect and battle loop at once, and a piece of music when it is first played. */
export function createWebAudioPlayer(): AudioPlayer {
  // The manager decides what falls silent when the window loses the focus.
  library.disableAutoPause = true;
  const sounds = new Map<EffectName | BattleLoopName, Sound>();
  const music = new Map<string, Sound>();

  function preload(name: EffectName | BattleLoopName, loop: boolean): void {
    const loaded = (error: Error | null) => error && console.error(`Could not load the sound ${name}:`, error);
    try {
      sounds.set(name, Sound.from({ url: soundUrl(name), preload: true, loop, loaded }));
    } catch (error) {
      console.error(error);
    }
  }
  for (const name of effectNames) preload(name, false);
  for (const name of battleLoopNames) preload(name, true);

  return {
    play(name, volume, speed) {
      const sound = sounds.get(name);
      // A sound that is still loading is skipped: `play` on it would return a promise and be heard
      // late, once the loading ends.
      const instance = sound?.isLoaded ? sound.play({ volume, speed }) : undefined;
      return instance instanceof Promise ? undefined : instance;
    },
    playMusic(name, volume) {
      if (!musicNames.includes(name)) return undefined;
      const piece = music.get(name) ?? Sound.from({ url: musicUrl(name), singleInstance: true });
      music.set(name, piece);
      const instance = piece.play({ volume });
      // On the first request the piece is not loaded yet, so `play` gives a promise. The music
      // still starts when the loading ends, but the caller gets undefined and no handle on it.
      if (!(instance instanceof Promise)) return instance;
      instance.catch((error) => console.error(`Could not load the music ${name}:`, error));
      return undefined;
    },
    instancesOf: (name) => sounds.get(name)?.instances ?? [],
    stopAllEffects() {
      for (const name of effectNames) {
        const sound = sounds.get(name);
        if (sound?.isPlaying) sound.stop();
      }
    },
    setMuted: (isMuted) => (isMuted ? library.muteAll() : library.unmuteAll()),
  };
}
