// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { describe, expect, it } from 'vitest';
import { writeSetting } from '@/app/store/settings';
import { createFlagData, type FlagData } from '@/simulation/countries/FlagData';
import { inApp } from '../../testing/screen';
import { availableIcons, searchHistoricalFlags } from './flagChoices';
import FlagCreator from './flagCreator.vue';
import { readSavedFlags } from './savedFlags';

/**
 * `click` and `press` do nothing when no element matches, so a missing button shows up only in the
 * expectations that follow. `press` wants the exact text of the button.
 */
function openEditor(flagData: Partial<FlagData>) {
  const editor = mount(FlagCreator, { ...inApp(), props: { country: { flagData } } });
  const click = (selector: string, index = 0) => editor.findAll(selector)[index]?.trigger('click');
  const press = (text: string) =>
    editor
      .findAll('.menu_button')
      .find((button) => button.text() === text)
      ?.trigger('click');
  return { editor, click, press };
}

describe('the flag editor', () => {
  // The base goes in as 0x123456 and comes out as 0x123457, because the editor holds whole degrees
  // and per cent: value 86/255 rounds to 34 %, which gives 87 on the way back. The main layer's
  // 0x084f96 is the second common colour, with hue 210, saturation 95 and value 59.
  it('hands over a layer with its colour, and drops the colour of a layer without an icon', async () => {
    const { editor, click, press } = openEditor({ firstColor: 0x123456, underIconName: 'flag_half', secondColor: 0 });
    await click('.flag_tab', 1);
    await click('.no_icon');
    await click('.flag_tab', 2);
    await click('.flag_swatch', 1);
    await click('img[alt="icon_plus"]');
    await press('Select Flag');
    expect(editor.emitted('save')).toEqual([
      [createFlagData({ firstColor: 0x123457, iconName: 'icon_plus', thirdColor: 0x084f96 })],
    ]);
    expect(editor.emitted('close')).toHaveLength(1);
  });

  // The second editor has a flag of its own, so the expected one can only come from the slot. The
  // click on the empty slot 6 then shows that an empty slot does not wipe the flag being edited.
  it('keeps a flag in a slot for another day', async () => {
    const flag = createFlagData({ firstColor: 0xff0000, historicalFlagName: 'italy_1936' });
    const first = openEditor(flag);
    await first.press('Save Flag');
    await first.click('.flag_slot', 5);

    const second = openEditor({ iconName: '001' });
    await second.click('.flag_slot', 5);
    await second.click('.flag_slot', 6);
    await second.press('Select Flag');
    expect(second.editor.emitted('save')).toEqual([[flag]]);
  });

  // Text is no flag, so its slot is empty; a wrong icon type costs only that field and the colour
  // 5 survives. Twenty empty slots fill the list up to 22.
  it('believes only what is a flag in the stored slots', () => {
    writeSetting('flagCreatorSavedFlags', ['red', { firstColor: 5, iconName: 7 }]);
    expect(readSavedFlags()).toEqual([null, createFlagData({ firstColor: 5 }), ...Array(20).fill(null)]);
  });

  it('sorts like shapes together with the numbered emblems last, and finds flags by a part of their name', () => {
    const opening = [
      'flag_bottom_only',
      'flag_center_horizontal',
      'flag_center_vertical',
      '01_stripe_center_vertical_thin',
    ];
    // The key of `flag_center_vertical` is the beginning of the fourth icon's name, so the two
    // sort side by side. The first numbered emblem stands 43rd from the end.
    expect([availableIcons.slice(0, 4), availableIcons.at(-43), availableIcons.length]).toEqual([opening, '001', 168]);
    expect(searchHistoricalFlags(' Spain ')).toEqual([
      'nationalist_spain_1936',
      'republican_spain_1936',
      'spain_modern',
    ]);
  });
});
