import { Graphics, GraphicsContext } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ClientGame } from '../game/ClientGame';
import { roundBorder } from './roundCorners';

/** A province's own rim can only be darker than the province, and nothing darker shows on the sea. */
const LINE = { color: 0x9db4c4, alpha: 0.3, pixelLine: true };

/** Draws the borders between sea provinces, three times over on a world that wraps. */
export function laySeaBorders({ gameProcessor: { PROVINCES }, seaBorderContainer, mapWidth }: ClientGame): void {
  const context = new GraphicsContext();
  for (const sea of PROVINCES) {
    if (!sea.isPassableWater) continue;
    for (const { neighbor_province_id: neighbourId, points } of sea.borderPolylines) {
      const neighbour = PROVINCES.get(neighbourId);
      if (neighbour?.isPassableWater && sea.id < neighbour.id) context.poly(roundBorder(points).flat(), false);
    }
  }
  context.stroke(LINE);
  const shifts = gameConfig.isWorldWrapAround ? [-mapWidth, 0, mapWidth] : [0];
  seaBorderContainer.addChild(...shifts.map((x) => new Graphics({ context, x })));
}
