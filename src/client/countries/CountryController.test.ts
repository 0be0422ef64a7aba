// @vitest-environment happy-dom

import { NoiseFilter } from 'pixi.js';
import { ZoomBlurFilter } from 'pixi-filters/zoom-blur';
import { describe, expect, it } from 'vitest';
import { nextTick } from 'vue';
import { mapModes } from '@/app/mapModes';
import { gameConfig } from '@/simulation/config/gameConfig';
import { darkenColorByAmount } from '@/simulation/maths/colorUtils';
import { createPlayingClient } from '../testing/testClient';
import { tints } from './provinceColors';

describe('colours', () => {
  // The expected values stay grey up to 0.1 and then change evenly up to 1. At 0.55 the share is
  // (0.55 - 0.1) / 0.9 = 0.5, so red has risen by 32 of its 64 steps, from 0x80 to 0xa0.
  it.each([
    [0.1, 0x808080],
    [0.11, 0x818080],
    [0.55, 0xa06d6d],
    [1, 0xc05959],
  ])('reddens grey land at a devastation of %d', (devastation, color) => {
    const { game, at, country } = createPlayingClient();
    const province = Object.assign(at(0, 0).gameProvince, { devastation });
    expect(game.countryController.getProvinceColorWithDevastation(province, country('A'), 0x808080)).toBe(color);
  });

  // One of the two provinces is seen before and after the swap, so a tinter that merely compared
  // the number of visible provinces would miss the change.
  it('moves the fog when as many provinces are seen as before, but others; and lifts it from afar', () => {
    const { game, run, at, country } = createPlayingClient();
    const [first, second] = [at(6, 0), at(6, 1)];
    const lit = country('C').landColor;
    const fogged = darkenColorByAmount(lit, gameConfig.fogOfWarOpacity);
    first.onFogOfWarVisible();
    second.onFogOfWarHidden();
    // Long enough for the fog's fade of 600 ms to end, so that the fogged colour has its final
    // darkness.
    run(700);
    expect([first.tint, second.tint]).toEqual([lit, fogged]);

    first.onFogOfWarHidden();
    second.onFogOfWarVisible();
    // No time for a fade is needed here: the fog's strength stays as it is, and only its place
    // changes.
    run();
    expect([first.tint, second.tint]).toEqual([fogged, lit]);

    // The first province is still hidden at this point, so its full colour shows that the fog
    // itself has lifted.
    game.camera.zoomTowards(0.2);
    run(1000);
    expect(first.tint).toBe(lit);
  });

  it('shows where the chosen item can be built', () => {
    const { game, run, at, country } = createPlayingClient();
    const own = country('A');
    // Means beyond any price, so that the first round of colours depends on the place alone.
    Object.assign(own, { money: 1e9, construction: 1e9 });
    const [inland, coast, fullCoast, conquered, foreign] = [at(0, 0), at(0, 2), at(1, 2), at(3, 0), at(3, 1)];
    game.gameProcessor.changeProvinceOwner(conquered.gameProvince, own);
    // Removes the buildings the test map may have put there, which would otherwise affect both the
    // port and the demolition colours.
    for (const { gameProvince } of [inland, coast, conquered]) gameProvince.buildings = {};
    fullCoast.gameProvince.buildings = { port: 99 };
    const colorsFor = (item: string) => {
      game.$store.commit('selectedBuildItemValue', item);
      // Neither money nor buildings are among the inputs the tinter compares. Without this mark
      // the second round for 'port' would still show the colours from before the money was gone.
      game.countryController.markProvinceTintDirty();
      run();
      return [inland, coast, fullCoast, conquered, foreign].map((graphics) => graphics.tint);
    };
    const { grey, green, blue, darkGreen } = tints;
    game.$store.commit('mapMode', mapModes.UNIT_BUILD);
    expect(colorsFor('port')).toEqual([grey, green, blue, darkGreen, grey]);
    own.money = 0;
    expect(colorsFor('port')).toEqual([grey, grey, grey, grey, grey]);
    // Demolition is offered without any money, and just where the country has something to tear
    // down: the one province with a port.
    expect(colorsFor('demolish')).toEqual([grey, grey, green, grey, grey]);
  });

  it('follows the relations of the country whose diplomacy window is open', () => {
    const { game, run, at, country } = createPlayingClient();
    game.$store.commit('mapMode', mapModes.DIPLOMACY);
    game.$store.commit('diplomacyMapModeCountryId', country('B').id);
    run();
    expect([at(2, 0).tint, at(5, 0).tint]).toEqual([gameConfig.diplomacyMapModeSelfColor, tints.grey]);
    // Changes the set directly, without an event or a dirty mark. The new colour therefore depends
    // on the interface's update counter, and the run must be long enough for it to advance.
    country('B').countriesAlliedWithSet.add(country('C'));
    run(200);
    expect(at(5, 0).tint).toBe(gameConfig.diplomacyMapModeAllyColor);
  });
});

it('draws borders by graphics level, and gives a country its own back after a highlight', async () => {
  const { game, country } = createPlayingClient();
  const layer = game.countryController;
  const filterCounts = async (level: typeof game.$store.state.resolvedGraphicsLevel) => {
    game.$store.commit('resolvedGraphicsLevel', level);
    // Lets Vue's watchers react to the new level before the filters are counted.
    await nextTick();
    return [country('A'), country('B')].map(({ id }) => layer.getCountryContainer(id).filters?.length ?? 0);
  };
  expect(await filterCounts('very_low')).toEqual([0, 0]);
  expect(await filterCounts('high')).toEqual([2, 2]);
  layer.highlightCountry(country('B'));
  // At this level only the own country A has a border of its own, so the single filter on B is its
  // highlight.
  expect(await filterCounts('low')).toEqual([1, 1]);
  layer.highlightCountry(country('A'));
  // The highlight has moved: A now bears it on top of its border, and B is left with nothing.
  expect(await filterCounts('low')).toEqual([2, 0]);
  layer.unhighlightCountry();
  expect(await filterCounts('medium')).toEqual([1, 1]);
});

it('moves a name with its country, and takes it away with the last province', () => {
  // The client plays D here, so that the loss of D's last province counts as the player's own
  // defeat.
  const { game, run, at, country, heard } = createPlayingClient('D');
  const defeats = heard('player-country-destroyed');
  const names = (letter: 'A' | 'D') => game.countryController.COUNTRY_CONTAINERS.get(country(letter).id)?.labels ?? [];
  expect(names('A').map((label) => label.text)).toEqual([expect.stringContaining('ARLAND')]);
  const before = names('A')[0]!.x;
  // The three provinces lie to the east of A's land, so its name has to move to a larger x.
  for (const row of [0, 1, 2]) game.gameProcessor.changeProvinceOwner(at(2, row).gameProvince, country('A'));
  run(100);
  expect(names('A')[0]!.x).toBeGreaterThan(before + 20);

  for (const column of [1, 2]) game.gameProcessor.changeProvinceOwner(at(column, 4).gameProvince, country('A'));
  run(100);
  // Two provinces overseas are too few to bear the name a second time.
  expect(names('A')).toHaveLength(1);
  // One name each for the three countries that are left; D's is gone.
  expect(game.countryLabelContainer.children).toHaveLength(3);
  expect(defeats).toHaveLength(1);
});

it('lifts the provinces of a planned puppet out of their country, and returns them to whoever owns them then', () => {
  const { game, run, at, country } = createPlayingClient();
  const { puppetPreview, COUNTRY_CONTAINERS } = game.countryController;
  const province = at(0, 0);
  game.$globalEvents.$emit('custom-puppet-preview-start', { color: 0x123456 });
  puppetPreview.addProvince(province.id);
  // The owner changes while the province is lifted out. It must stay in the preview until the end,
  // and then go to B, not back to A from which it was taken.
  game.gameProcessor.changeProvinceOwner(province.gameProvince, country('B'));
  run();
  expect([province.parent, province.tint]).toEqual([puppetPreview.container, 0x123456]);
  // No frame is run after this event, so the return has to happen within its handler.
  game.$globalEvents.$emit('custom-puppet-preview-end');
  expect(province.parent).toBe(COUNTRY_CONTAINERS.get(country('B').id));
});

it('an atomic blast blurs the view whatever "auto" resolves to, and leaves the stage the filters of mods', () => {
  const { game, run, at } = createPlayingClient();
  // Lowers only what the level resolves to. The player's setting stays at 'auto', and that is what
  // decides about the blur.
  game.$store.commit('resolvedGraphicsLevel', 'low');
  const filter = new NoiseFilter();
  game.stage.filters = [filter];
  // The second blast comes while the first still blurs the view, and has to replace its filter
  // instead of adding another.
  for (let bombs = 0; bombs < 2; bombs++) game.countryController.atomicBlasts.explode(at(0, 0).gameProvince);
  expect(game.stage.filters).toEqual([filter, expect.any(ZoomBlurFilter)]);
  // Outlasts the blur's 5000 ms, after which its filter must have removed itself.
  run(6000);
  expect(game.stage.filters).toEqual([filter]);
});
