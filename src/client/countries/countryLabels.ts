/*
 * Fits country names to the territories they cover. Ids of changed countries gather in a shared
 * set, from which refitWaitingLabels takes a limited number per call; refitAllLabels empties the
 * set and does every country at once. Both end in refitLabels, which splits the land into
 * connected territories, chooses those that bear a name, reuses Text objects with unchanged words
 * and destroys the rest. The turning and scaling is done by fitLabel, which hides a name that
 * finds no room.
 */
import { CanvasTextMetrics, type PointData, Text, TextStyle } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import type { Province } from '@/simulation/provinces/Province';
import type { MapPoint } from '@/simulation/provinces/worldData';
import { calculateLetterSpacing, findBestTextRotationAndScale } from '../map/labelGeometry';
import { layText } from '../map/provinceNames';
import type { CountryController } from './CountryController';
import { findCountryProvinceBlobs, findHomeBlob, findLabelRoom } from './labelPlacement';

const REFITS_PER_FRAME = 1;
/** A territory other than the largest and the home needs this many provinces to bear the name. */
const LEAST_PROVINCES_FOR_NAME = 5;
/** How much of the largest size that fits a name takes. */
const NAME_FILL = 0.9;
const FULL_FONT_SIZE = 280;
const FULL_STROKE_WIDTH = 16;
const WIDEST_TEXTURE_PIXELS = 1024;
/** At its ordinary weight such a name is all outline. */
const IN_DEVICE_FONT = /[\p{Script=Han}\p{Script=Katakana}\p{Script=Hiragana}]/u;

/** Every country's name, written across its land. */
export class CountryLabels {
  /** Fitting is dear, so the country waits for its turn in one of the next frames. */
  updateCountryLabel(this: CountryController, countryId: number): void {
    this._dirtyLabelCountryIds.add(countryId);
  }

  refitWaitingLabels(this: CountryController): void {
    let refitted = 0;
    for (const countryId of this._dirtyLabelCountryIds) {
      // A name that only goes takes no turn.
      const hasLand = this.game.gameProcessor.COUNTRIES.get(countryId)?.provinceSet.size;
      // Skips rather than stops, so countries without land further on are still reached. With A
      // and B holding land and C holding none, one call refits A and C and leaves B waiting. The
      // counter rises only for countries with land.
      if (hasLand && refitted++ >= REFITS_PER_FRAME) continue;
      this._dirtyLabelCountryIds.delete(countryId);
      refitLabels(this, countryId);
    }
  }

  /** @param kept is the label that bore the same name before, if one did. */
  drawCountryLabelInProvinceBlob(
    this: CountryController,
    country: Country,
    blob: readonly Province[],
    kept?: Text,
  ): Text {
    const name = nameOnMap(this, country);
    // During a refit the container still lists the labels from before, so a name that spreads to a
    // further territory takes over the style of one already there and needs no new measuring.
    const sibling = this.getCountryContainer(country.id).labels.find((label) => label.text === name);
    return fitLabel(
      kept ?? createName(name, sibling?.style ?? createNameStyle(name, this.game.renderer.resolution)),
      blob,
    );
  }

  /** The largest first. */
  findCountryProvinceBlobs(country: Country): Province[][] {
    return findCountryProvinceBlobs(country);
  }

  removeLabel(label: Text): void {
    label.destroy();
  }

  getLargestCountryLabelPosition(this: CountryController, countryId: number): PointData | null {
    const labels = this.COUNTRY_CONTAINERS.get(countryId)?.labels ?? [];
    // Compares the drawn sizes of the names, not the territories. It sorts a copy, because
    // refitLabels pairs old labels with territories by their order in the list.
    const [largest] = labels.toSorted((a, b) => Math.abs(b.width * b.height) - Math.abs(a.width * a.height));
    return largest ? { x: largest.x, y: largest.y } : null;
  }

  refitAllLabels(this: CountryController): void {
    // Every country is refitted below, so requests still waiting would only repeat the work.
    this._dirtyLabelCountryIds.clear();
    for (const country of this.game.gameProcessor.COUNTRIES) refitLabels(this, country.id);
  }
}

function refitLabels(controller: CountryController, countryId: number): void {
  const { gameProcessor, countryLabelContainer } = controller.game;
  const country = gameProcessor.COUNTRIES.get(countryId);
  if (!country) return;
  const container = controller.getCountryContainer(countryId);
  const name = nameOnMap(controller, country);
  const previous = container.labels;
  // Texts with the same words and style share one texture, so a name that stays is not drawn again.
  const kept = previous.filter((label) => label.text === name);

  const blobs = controller.findCountryProvinceBlobs(country);
  const home = findHomeBlob(country, blobs);
  // The second rank counts only the territories that passed the filter. With sizes 40, 6, 3 and a
  // home of 2, the names go to 40, 6 and 2, and the home takes kept[2]. Past the end of kept a new
  // Text is made. Adding a kept label again only moves it to the end of its parent's children.
  container.labels = blobs
    .filter((blob, rank) => rank === 0 || blob === home || blob.length >= LEAST_PROVINCES_FOR_NAME)
    .map((blob, rank) =>
      countryLabelContainer.addChild(controller.drawCountryLabelInProvinceBlob(country, blob, kept[rank])),
    );
  // Goes by the finished list, so it removes both labels with an outdated name and those left over
  // when territories merge or vanish.
  for (const label of previous) if (!container.labels.includes(label)) controller.removeLabel(label);
}

function nameOnMap({ game }: CountryController, country: Country): string {
  const { localizedStrings, locale } = game.$store.state;
  // Capitals follow the rules of the locale: in Turkish, i becomes a dotted İ. Old labels are
  // matched against this same spelling.
  return getLocalizedCountryName(country, localizedStrings).toLocaleUpperCase(locale);
}

function createName(text: string, style: TextStyle): Text {
  return new Text({ text, style, anchor: 0.5, alpha: gameConfig.countryNameLabelMaxAlpha, autoGenerateMipmaps: true });
}

function createNameStyle(name: string, resolution: number): TextStyle {
  const spacing = calculateLetterSpacing(name.length, 5, 15, 10, 60);
  const styleAt = (share: number) =>
    new TextStyle({
      fontFamily: 'GameFont',
      fontWeight: IN_DEVICE_FONT.test(name) ? 'bold' : 'normal',
      fontSize: Math.floor(FULL_FONT_SIZE * share),
      letterSpacing: Math.round(spacing * share),
      fill: 0xffffff,
      stroke: { color: 0x000000, width: Math.max(1, Math.round(FULL_STROKE_WIDTH * share)), join: 'round' },
    });
  const fullWidth = CanvasTextMetrics.measureText(name, styleAt(1)).width + FULL_STROKE_WIDTH;
  // Shrinks font, spacing and stroke together so that the texture stays near the widest size. A
  // full width of 2048 at resolution 1 gives a share of 0.5, hence font size 140 and stroke 8; at
  // resolution 2 it is 0.25, hence 70 and 4. Short names are never enlarged beyond the full size.
  return styleAt(Math.min(1, WIDEST_TEXTURE_PIXELS / (fullWidth * resolution)));
}

function fitLabel(label: Text, blob: readonly Province[]): Text {
  const room = findLabelRoom(blob);
  // A label without room is hidden but still returned, so it stays in the country's list and can
  // be reused by a later refit.
  label.visible = room !== null;
  if (!room) return label;
  // These are local bounds, untouched by the label's own scale and rotation, so a reused label
  // measures the same as a new one.
  const { width, height } = label.bounds;
  const fitAt = (point: MapPoint) => ({
    point,
    ...findBestTextRotationAndScale(room.hull, width, height, point, room.foreign),
  });
  const [atCentre, atPole] = [fitAt(room.centre), fitAt(room.pole)];
  // Both points are tried and the better score wins; on a tie the name stays at the centre.
  const { point, rotation, scale } = atPole.score > atCentre.score ? atPole : atCentre;
  label.visible = scale > 0;
  label.position.set(...point);
  // The fit gives the largest scale that still has room. Taking 0.9 of it, such as 1.8 instead of
  // 2, keeps the name off the border.
  layText(label, rotation, scale * NAME_FILL);
  return label;
}
