import { BitmapText, type Container } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ProvinceCityLabel } from '@/simulation/provinces/worldData';
import type { ClientGame } from '../game/ClientGame';
import { calculateLetterSpacing, findBestTextRotationAndScale } from './labelGeometry';
import type { ProvinceGraphics } from './ProvinceGraphics';

/** How much of the largest size that fits a name takes. */
const NAME_FILL = 0.7;
const DEBUG_NAME_SCALE = 0.1;

/** Turns and sizes a name. One that would read upside down is given another half turn. */
export function layText(text: Container, rotation: number, scale: number): void {
  text.rotation = rotation;
  text.scale.set(rotation > Math.PI / 2 ? -scale : scale);
}

/** Gives every passable land province its name; the culler puts the names of those on screen into their layer. */
export function setupProvinceNameLabels(game: ClientGame, labels: Record<string, ProvinceCityLabel | undefined>): void {
  for (const graphics of game.PROVINCE_SPRITES) {
    const entry = labels[graphics.id];
    if (!entry || graphics.isWater || graphics.gameProvince.isImpassable) continue;
    graphics.nameLabel = gameConfig.provinceLabelDebug ? markCity(game, graphics, entry) : fitName(graphics, entry);
  }
}

function createName(name: string): BitmapText {
  const letterSpacing = calculateLetterSpacing(name.length, 4, 10, 15, 40);
  const style = { fontFamily: 'provinceNameText', fontSize: 64, fill: 0xffffff, letterSpacing };
  return new BitmapText({ text: name, style, anchor: 0.5 });
}

function fitName({ centerPos, contourPolygons }: ProvinceGraphics, entry: ProvinceCityLabel): BitmapText | null {
  const text = createName(entry.name);
  const { rotation, scale } =
    entry.labelRotation === undefined
      ? findBestTextRotationAndScale(contourPolygons[0] ?? [], text.width, text.height, [centerPos.x, centerPos.y])
      : { rotation: entry.labelRotation, scale: entry.labelScale };
  if (!scale) return null;
  layText(text, rotation, scale * NAME_FILL);
  text.position.copyFrom(centerPos);
  return text;
}

function markCity(game: ClientGame, { centerPos }: ProvinceGraphics, { name, cityX, cityY }: ProvinceCityLabel) {
  game.debugGraphics.circle(cityX, cityY, 1).fill(0xff0000);
  game.debugGraphics.moveTo(cityX, cityY).lineTo(centerPos.x, centerPos.y).stroke({ width: 0.3, color: 0xff0000 });
  const text = createName(name);
  text.scale.set(DEBUG_NAME_SCALE);
  text.position.set(cityX, cityY);
  return text;
}
