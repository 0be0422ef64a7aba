// The game asks for its pictures and sounds by name, and a missing one just draws nothing. These tests hold every
// name in the code, in its tables and in the scenarios against what `npm run art` has made.

import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { flagConstructorIcon, flagIconUrl, historicalFlags, historicalFlagUrl } from '@/app/assets/flagImages';
import { diplomacyIcons, menuIcons, statIcons, unitControlIcons } from '@/app/assets/iconNames';
import {
  buildItemIconUrl,
  diplomacyIconUrl,
  iconOfResource,
  menuIconUrl,
  resourceIconUrl,
  statIconUrl,
  unitControlIconUrl,
} from '@/app/assets/iconUrls';
import { battleLoopNames, effectNames, soundUrl } from '@/app/assets/soundNames';
import { spareModels, spareModelUrl } from '@/app/mods/modTextures';
import { getBuildEffectLines } from '@/client/countries/buildEffects';
import { getEnglishStrings } from '@/localisation/languages';
import { statusDisplays } from '@/rules/diplomacy/statusDisplays';
import { FLAG_LAYOUTS, IDEOLOGY_FLAG_RULES } from '@/rules/identities/flagLayouts';
import { buildableItems } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import { createUnitModelSprites } from '@/simulation/countries/unitModelSprites';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { scenarioPictureUrl } from '@/ui/menus/scenarios/scenarioList';
import type { SheetData } from './drawing/sheet';
import { readWorld } from './map/world';

/**
 * Paths count from the working directory, so the tests must run from the project's root.
 */
const read = (file: string) => readFileSync(file, 'utf8');
const readSheet = (name: string): SheetData => JSON.parse(read(`assets/sprites/${name}.json`));
/**
 * Returns the first capture group of each match. The pattern needs the g flag, or matchAll throws.
 */
const namesIn = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, name = '']) => name);
const missingFiles = (files: string[]) => files.filter((file) => !existsSync(file));

/**
 * The lookbehind drops names such as a.test.ts and keeps a.ts, so names that appear only in tests
 * need no files.
 */
const sourceFiles = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) =>
  /(?<!\.test)\.(ts|vue|css)$/.test(file),
);
const code = ['index.html', ...sourceFiles.map((file) => join('src', file))].map(read).join('\n');
const scenario1936 = read('assets/world/builtInScenario1936.json');
/**
 * Two JSON texts in a row are no longer valid JSON; this string serves for pattern searches only.
 */
const scenarios = scenario1936 + read('assets/world/builtInScenarioModernDay.json');

const sprites = readSheet('sprites-0');
const provincePages = [readSheet('worldmap-0'), readSheet('worldmap-1')];
/**
 * A name may stand for a single frame or for an animation, and either will do.
 */
const missingFrames = (names: string[]) =>
  names.filter((name) => !(name in sprites.frames || sprites.animations?.[name]));

it('has every file that the code names', () => {
  // This finds paths written out in full. One that is put together from variables does not match;
  // the tables in the next test cover names of that kind.
  const addresses = namesIn(code, /(assets\/(?:sprites|sounds)\/[\w/-]+\.\w+)/g);
  const resourceIcons = namesIn(code, /resourceIconUrl\('(\w+)'\)/g).map(resourceIconUrl);
  // A known path proves that the pattern still finds something; with an empty list the next check
  // would pass unseen.
  expect(addresses).toContain('assets/sprites/ui/logo.png');
  expect(missingFiles([...addresses, ...resourceIcons])).toEqual([]);
});

it("has a file for every row of the game's tables", () => {
  // The address builders are used here as file paths, so what they return must also hold from the
  // project's root.
  expect(
    missingFiles([
      ...[...effectNames, ...battleLoopNames].map(soundUrl),
      ...flagConstructorIcon.map(flagIconUrl),
      ...historicalFlags.map(historicalFlagUrl),
      ...buildableItems.map(({ value }) => buildItemIconUrl(value)),
      ...statusDisplays.map(({ iconPath }) => iconPath),
      ...menuIcons.map(menuIconUrl),
      ...spareModels.map(spareModelUrl),
      ...statIcons.map(statIconUrl),
      ...diplomacyIcons.map(diplomacyIconUrl),
      ...unitControlIcons.map(unitControlIconUrl),
      ...gameConfig.simpleGainableResources.map(({ resourceName }) => iconOfResource(resourceName)),
      ...namesIn(code, /thumbnailImage: '(\w+)'/g).map(scenarioPictureUrl),
    ]),
  ).toEqual([]);
});

it('has every frame and animation that the map names', () => {
  // Works in two steps: the pattern captures a call's arguments, then every quoted string in them
  // is taken. A call that chooses between 'mountain' and 'swords' thus yields both.
  const literalsIn = (call: RegExp) => namesIn(code, call).flatMap((list) => namesIn(list, /'([^']+)'/g));
  // The arguments end at the first closing parenthesis, so a name after a nested call is not seen.
  // The first argument of showIndicator stays outside the capture, as it is not looked up as a
  // frame.
  const asked = literalsIn(/\b(?:sprites\.frame\(|addFlagLayer\(|this\.addSprite\(|showIndicator\('\w+',)([^)]*)/g);
  // The lookahead for a default name ending in _cannon consumes nothing, so the opening quote
  // stays in the capture for the second step.
  const parts = literalsIn(/(?:\bcreate(?:Part|Mount)\(|\{ name = (?='\w+_cannon'))([^)]*)/g).map(
    (name) => `modelSprites/${name}`,
  );
  // The number is read from the source text. If the constant is renamed this becomes NaN, the list
  // below comes out empty, and the check for arrow_fill_10 fails.
  const fillSteps = Number(namesIn(code, /const FILL_STEPS = (\d+)/g)[0]);
  // Steps count from 0 up to and including FILL_STEPS, hence one frame more than there are steps.
  const arrowFills = Array.from({ length: fillSteps + 1 }, (_, step) => `arrow_fill_${step}`);
  const inFolders = namesIn(code, /'((?:modelSprites|\w+Icons\d+px|\w+Animation|explosion_\d|propeller)\/\w+)'/g);
  expect(asked).toEqual(expect.arrayContaining(['mountain', 'swords', 'nuke_flare', 'flagBackground', 'barbedWire']));
  expect([...parts, ...arrowFills]).toEqual(expect.arrayContaining(['modelSprites/fletcher_cannon', 'arrow_fill_10']));
  expect(missingFrames([...asked, ...parts, ...arrowFills, ...inFolders])).toEqual([]);
});

it('has an icon for every line of the build preview', () => {
  const { a, at } = createTestWorld();
  const lines = buildableItems.flatMap(({ value: itemValue }) =>
    getBuildEffectLines(a, { province: at(0, 0), itemValue, isDemolish: false }, getEnglishStrings()),
  );
  expect(missingFrames(lines.map(({ texture }) => texture))).toEqual([]);
});

it('has icons for all that can be built, and models for every country', () => {
  const units = buildableItems.filter(({ type }) => type === 'unit');
  // Takes every "name" value in the scenario's text as a country, so any other named thing in it
  // is tried as well.
  const models = namesIn(scenario1936, /"name":\s*"([^"]+)"/g).flatMap((country) =>
    Object.values(createUnitModelSprites(country)),
  );
  // The set is needed because countries share models: a missing one would otherwise be listed once
  // per country, and the comparison with a single name would fail.
  const frames = [
    ...buildableItems.map(({ value }) => `buildingIcons128px/${value}`),
    ...units.map(({ value }) => `unitLabelIcons76px/${value}`),
    ...new Set(models.map((model) => `modelSprites/${model}`)),
  ];
  // The anti-aircraft gun is put together from its base and its barrels.
  expect(missingFrames(frames)).toEqual(['modelSprites/m1a1_antiAir']);
});

it('has every flag picture of the scenarios and of generated countries', () => {
  const rules = Object.values(IDEOLOGY_FLAG_RULES);
  // Joins the general layouts with those that each ideology brings along, because a generated
  // flag's overlays can come from either.
  const layouts = [FLAG_LAYOUTS, ...rules.map((rule) => rule.layouts)].flatMap((table) => Object.values(table));
  const inScenarios = namesIn(scenarios, /"(?:historicalFlag|underIcon|icon|overIcon)Name":\s*"([^"]+)"/g);
  const generated = [
    ...layouts.flatMap(({ overlays }) => overlays),
    ...rules.flatMap(({ emblems }) => emblems.map(([image]) => image)),
  ];
  expect(inScenarios).toContain('albania_1936');
  expect(missingFrames([...inScenarios, ...generated])).toEqual([]);
});

it('has a frame for every province that covers it when drawn at twice its size', () => {
  // A frame is shown at twice its size divided by the page's scale. A land province 100 units wide
  // gets a frame of ceil(32.65) = 33 pixels at scale 0.64, which covers 66 / 0.64 = 103 units. Too
  // small a frame would leave gaps on the map.
  const covers = (id: number, width: number, height: number) =>
    provincePages.some(({ frames, meta }) => {
      // A province stands on one of the two pages; on the other the lookup gives undefined, which
      // counts as not covering.
      const box = frames[`prov_${id}`]?.frame;
      return box && (box.w * 2) / meta.scale >= width && (box.h * 2) / meta.scale >= height;
    });
  expect(
    readWorld()
      .provinces.filter(({ id, width, height }) => !covers(id, width, height))
      .map(({ id }) => id),
  ).toEqual([]);
});

it.each(['pistolAnimation/pistol', 'fireAnimation/fire', 'explosion_4/explosion_4'])(
  '%s rests on an empty frame',
  (name) => {
    // The last frame is the one an animation rests on. The test looks at its size alone: 1 x 1
    // stands for empty.
    const last = sprites.animations?.[name]?.at(-1) ?? '';
    expect(sprites.frames[last]?.frame).toMatchObject({ w: 1, h: 1 });
  },
);

it('keeps the sheets within 100 MB of graphics memory', () => {
  // Each mipmap level has a quarter of the pixels of the one before, and 1 + 1/4 + 1/16 and so on
  // comes to 4/3.
  const withMipmaps = 4 / 3;
  // Graphics memory holds four bytes per pixel, however small the file is. A sheet of 4096 x 4096
  // takes 67 MB, or 89 MB with mipmaps.
  const bytesOf = ({ meta: { size } }: SheetData) => size.w * size.h * 4;
  // The sum starts from the sprite sheet, the one counted with mipmaps, and adds the province
  // pages at their plain size.
  expect(provincePages.reduce((sum, page) => sum + bytesOf(page), bytesOf(sprites) * withMipmaps)).toBeLessThan(100e6);
});
