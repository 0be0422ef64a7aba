// The three modes in which a click on the map picks a country. A click beside all countries leaves the mode on.
import type { PointData } from 'pixi.js';
import { playEffect } from '@/app/sound/sound';
import type { ClientGame } from '../../game/ClientGame';

function countryAt(game: ClientGame, screenPoint: PointData) {
  return game.camera.getProvinceFromMousePosition(screenPoint)?.ownerCountry ?? null;
}

/** The choice takes effect when the server confirms it. Returns whether one was sent. */
export function pickOwnCountry(game: ClientGame, screenPoint: PointData): boolean {
  const country = countryAt(game, screenPoint);
  if (!country || !game.canSelectCountry(country)) return false;
  game.countryController.unhighlightCountry();
  playEffect('clickButtonKeystroke');
  game.networkCommunicator.sendSelectCountry(country.id);
  return true;
}

export function pickSpectatedCountry(game: ClientGame, screenPoint: PointData): void {
  const country = countryAt(game, screenPoint);
  if (!country) return;
  game.spectatorPickMode = false;
  playEffect('clickButtonKeystroke');
  game.spectateNewCountry(country.id);
}

/** The army panel ends this mode, so that several countries can be picked in a row. */
export function pickArmyTargetCountry(game: ClientGame, screenPoint: PointData): void {
  const country = countryAt(game, screenPoint);
  if (!country) return;
  game.$globalEvents.$emit('army-country-selected', { countryData: game.uiController.getCountryUiData(country) });
}
