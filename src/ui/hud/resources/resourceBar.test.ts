// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { describe, expect, it } from 'vitest';
import { defineComponent, nextTick } from 'vue';
import { globalEvents } from '@/app/bus/bus';
import type { Country } from '@/simulation/countries/Country';
import { modResourceRegistry } from '@/simulation/registries';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { heard, inApp } from '../../testing/screen';
import { resourceBar } from './resourceBar';

/**
 * Mounts the mixin without markup, since the tests read its computed counters directly. The update
 * function writes its fields into the country itself before announcing it, so changes add up over
 * several calls.
 */
function showBar() {
  const { a: country } = createTestWorld();
  const bar = mount(defineComponent({ mixins: [resourceBar], render: () => null }), inApp()).vm;
  const update = (fields: Partial<Country> = {}) =>
    globalEvents.$emit('ui-resources-update', { country: Object.assign(country, fields), devastation: 0 });
  const counter = (key: string) => bar.topBarCounters.find((entry) => entry.key === key);
  return { bar, country, update, counter };
}

describe('the resource bar', () => {
  // The pairs lie around the points where the notation changes. Money is stored in hundredths:
  // 99,949 is 999.49 and keeps one decimal, while 100,000 is 1,000 and drops it. Supplies turn
  // compact at 100,000, and manpower gains two decimals in the millions.
  it.each([
    ['money', 99_949, '999.5'],
    ['money', 100_000, '1,000'],
    ['supplies', 99_999, '99,999'],
    ['supplies', 100_000, '100K'],
    ['manpower', 674_300, '674K'],
    ['manpower', 1_500_000, '1.50M'],
  ])('writes %s of %i as %s', (resource, amount, text) => {
    const { update, counter } = showBar();
    update({ [resource]: amount });
    expect(counter(resource)?.value).toBe(text);
  });

  it('shows nuclear fuel only to a country that can breed it', () => {
    const { update, counter } = showBar();
    update();
    expect(counter('nuclearFuel')).toBeUndefined();
    // The id is the one that the bar looks for. Small stocks keep enough decimals to be seen, and
    // the change has three in any case.
    update({ techsUnlockedIdSet: new Set([931]), nuclearFuel: 0.005 });
    expect(counter('nuclearFuel')).toMatchObject({ value: '0.005', delta: '(0.000)' });
  });

  it("heads a mod's resource that has no text with its id", () => {
    // Registering is enough: the tooltip works before any update has brought figures for the
    // resource.
    modResourceRegistry.registerModResource('tin', 5);
    expect(showBar().bar.getResourceTooltip('tin').title).toBe('tin');
  });

  it('breaks a pay-out down into what a day brings, and keeps the open tooltip current until it is hidden', async () => {
    const { bar, country, update } = showBar();
    const requests = heard('show-tooltip');
    bar.showTooltip(new MouseEvent('mouseenter'), 'money');
    await nextTick();
    // In hundredths and per pay-out, which is 1.4 times what a day brings: 210 becomes 2.10 and
    // then 1.5 a day, and -350 becomes -2.5.
    Object.assign(country.previousResourceGainLoss.money, {
      gainBaseCountry: 210,
      lossFromTroopUpkeep: -350,
      total: -140,
    });
    update({ money: 1230 });
    await nextTick();
    expect(requests.at(-1)?.items?.map(({ value, label }) => `${value} ${label}`)).toEqual([
      '12.3 Current',
      '(-1.0) Per day',
      '+1.5 Country Base',
      '-2.5 Troop upkeep',
    ]);
    globalEvents.$emit('hide-tooltip');
    update({ money: 5 });
    await nextTick();
    // One request came from opening and one from the first update. The update after hiding adds
    // none.
    expect(requests).toHaveLength(2);
  });
});
