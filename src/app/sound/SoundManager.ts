import { unitCategories } from '@/simulation/kinds';
import { type BattleLoopName, battleLoopNames, type EffectName } from '../assets/soundNames';
import { clamp } from '../clamp';
import { errorText } from '../formatting/errorText';

export interface SoundInstance {
  volume: number;
  speed: number;
  paused: boolean;
  stop(): void;
}

/** What the manager needs of an audio player. */
export interface AudioPlayer {
  /** Nothing while the sound has not loaded. */
  play(name: EffectName | BattleLoopName, volume: number, speed: number): SoundInstance | undefined;
  /** Nothing for an unknown name, nor while the piece is loading: it then starts once it has arrived. */
  playMusic(name: string, volume: number): SoundInstance | undefined;
  /** Oldest first. */
  instancesOf(name: EffectName): readonly SoundInstance[];
  stopAllEffects(): void;
  setMuted(isMuted: boolean): void;
}

/** Effects that are not listed play at 1. */
const EFFECT_VOLUMES: Partial<Record<EffectName, number>> = {
  airUnitSelect: 0.7,
  airUnitMoveOrder: 0.9,
  messageReceived: 0.8,
  chatClick: 0.5,
  chatMention: 0.8,
};

/** Within this distance of the listener, in map pixels, an effect is at full loudness. */
const FULL_LOUDNESS_DISTANCE = 400;
const MAX_OVERLAPPING_INSTANCES = 8;
const DEDUPE_WINDOW_MS = 300;
const BATTLE_SILENT_ZOOM = 0.2;
const BATTLE_LOUDEST_ZOOM = 4;
const BATTLE_FADE_PER_FRAME = 0.002;
const INAUDIBLE = 0.001;

const randomPitch = (): number => 0.95 + 0.1 * Math.random();

/** Effects, which fade with their distance from the middle of the view, the noise of the battles on screen, and music. */
export class SoundManager {
  private player: AudioPlayer | null = null;
  private view = { x: 0, y: 0, zoom: 1, width: 1920, height: 1080 };
  private effectVolume = 0.3;
  private musicVolume = 1;
  private playbackSpeed = 1;
  private isFocused = true;
  /** While a frame's window is open, each effect sounds once, however many callers ask for it. */
  private dedupeWindowStart: number | null = null;
  private readonly requestedInWindow = new Set<EffectName>();
  private battleLoop: SoundInstance | undefined;
  private battleVolume = 0;

  /** Until it has a player the manager is silent. */
  attach(player: AudioPlayer): void {
    this.player = player;
  }

  setFocused(isFocused: boolean): void {
    this.isFocused = isFocused;
    if (!isFocused) this.player?.stopAllEffects();
  }

  playEffect(name: EffectName, hasRandomPitch = true, volumeScale = 1): SoundInstance | undefined {
    if (performance.now() - (this.dedupeWindowStart ?? 0) > DEDUPE_WINDOW_MS) this.dedupeWindowStart = null;
    return this.playEffectCustomSpeed(name, this.view.x, this.view.y, hasRandomPitch ? randomPitch() : 1, volumeScale);
  }

  /** Plays an effect at a point of the map. */
  playEffectCustomSpeed(name: EffectName, x: number, y: number, speed = 1, volumeScale = 1): SoundInstance | undefined {
    if (!this.isFocused || !this.player) return undefined;
    if (this.dedupeWindowStart !== null) {
      if (this.requestedInWindow.has(name)) return undefined;
      this.requestedInWindow.add(name);
    }
    const playing = this.player.instancesOf(name);
    if (playing.length > MAX_OVERLAPPING_INSTANCES) this.stopSound(playing[0]);
    const volume = this.attenuation(x, y) * this.effectVolume * volumeScale * (EFFECT_VOLUMES[name] ?? 1);
    return this.player.play(name, volume, speed * this.playbackSpeed);
  }

  playLoopEffect(name: BattleLoopName): SoundInstance | undefined {
    return this.player?.play(name, this.effectVolume, 1);
  }

  playMusic(name: string): SoundInstance | undefined {
    return this.player?.playMusic(name, this.musicVolume);
  }

  updatePositionalSound(instance: SoundInstance | undefined, x: number, y: number): void {
    if (instance) instance.volume = this.attenuation(x, y) * this.effectVolume;
  }

  setSoundSpeed(instance: SoundInstance | undefined, speed: number): void {
    if (instance?.speed) instance.speed = speed;
  }

  pauseSound(instance: SoundInstance | undefined, isPaused: boolean): void {
    try {
      if (instance) instance.paused = isPaused;
    } catch (error) {
      console.error(error);
    }
  }

  stopSound(instance: SoundInstance | undefined): void {
    try {
      // The player cannot stop an instance that is paused.
      if (instance?.paused) instance.paused = false;
      instance?.stop();
    } catch (error) {
      console.warn(`Stopping sound failed: ${errorText(error)}`);
    }
  }

  /** The map point in the middle of the view, the camera's zoom and the view's size in pixels. */
  setListenerView(x: number, y: number, zoom = 1, width = 1920, height = 1080): void {
    this.view = { x, y, zoom, width, height };
  }

  /** Call once a frame. */
  onTick(): void {
    this.dedupeWindowStart = performance.now();
    this.requestedInWindow.clear();
  }

  /** Call once a frame, with the battle markers in screen pixels. */
  updateBattleSounds(markers: Iterable<{ x: number; y: number }>): void {
    const target = this.battleLoudness(markers) * this.effectVolume;
    if (target > INAUDIBLE && !this.battleLoop) this.startBattleLoop();
    this.battleVolume += clamp(target - this.battleVolume, -BATTLE_FADE_PER_FRAME, BATTLE_FADE_PER_FRAME);
    if (!this.battleLoop) return;
    try {
      this.battleLoop.volume = this.battleVolume;
    } catch {
      this.battleLoop = undefined;
    }
    if (this.battleVolume < INAUDIBLE) this.stopAllBattleSounds();
  }

  stopAllBattleSounds(): void {
    this.stopSound(this.battleLoop);
    this.battleLoop = undefined;
    this.battleVolume = 0;
  }

  setGlobalSoundVolume(volume: number): void {
    this.effectVolume = volume;
    console.log(`Set global sound volume to ${volume.toFixed(2)}`);
  }

  /** Holds for music that is started afterwards. */
  setGlobalMusicVolume(volume: number): void {
    this.musicVolume = volume;
  }

  setGlobalSoundSpeed(gameSpeed: number): void {
    this.playbackSpeed = gameSpeed === 1 ? 1 : 0.4 + 0.6 * gameSpeed;
  }

  muteAll(): void {
    console.log('Muting all sounds');
    this.player?.setMuted(true);
  }

  unmuteAll(): void {
    console.log('Unmuting all sounds');
    this.player?.setMuted(false);
  }

  getUnitSelectSound(category: number): EffectName {
    if (category === unitCategories.WATER) return 'waterUnitSelect';
    return category === unitCategories.AIR ? 'airUnitSelect' : 'landUnitSelect';
  }

  getUnitMoveOrderSound(category: number): EffectName {
    if (category === unitCategories.WATER) return 'waterUnitMoveOrder';
    return category === unitCategories.AIR ? 'airUnitMoveOrder' : 'landUnitMoveOrder';
  }

  private attenuation(x: number, y: number): number {
    return Math.min(1, FULL_LOUDNESS_DISTANCE / Math.hypot(x - this.view.x, y - this.view.y));
  }

  /** A battle is loudest in the middle of the screen and from close up; the loudest one counts. */
  private battleLoudness(markers: Iterable<{ x: number; y: number }>): number {
    const { zoom, width, height } = this.view;
    let centrality = 0;
    for (const { x, y } of markers) {
      const offCentre = Math.max(Math.abs(x - width / 2) / (width / 2), Math.abs(y - height / 2) / (height / 2));
      centrality = Math.max(centrality, 1 - offCentre);
    }
    const closeness = Math.log(zoom / BATTLE_SILENT_ZOOM) / Math.log(BATTLE_LOUDEST_ZOOM / BATTLE_SILENT_ZOOM);
    return (centrality * clamp(closeness, 0, 1)) ** 1.5;
  }

  private startBattleLoop(): void {
    const name = battleLoopNames[Math.floor(Math.random() * battleLoopNames.length)]!;
    this.battleLoop = this.player?.play(name, 0, randomPitch());
    if (this.battleLoop) this.battleVolume = 0;
  }
}
