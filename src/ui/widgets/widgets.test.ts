// @vitest-environment happy-dom
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { globalEvents } from '@/app/bus/bus';
import { KeyboardManager } from '@/app/keys/KeyboardManager';
import { store } from '@/app/store/store';
import { createFlagData } from '@/simulation/countries/FlagData';
import { createRandom } from '@/simulation/maths/random';
import { heard, inApp, pressEscape, wordsOf } from '../testing/screen';
import ColorSelectorSliders from './colors/ColorSelectorSliders.vue';
import { CssFilterColor } from './colors/CssFilterColor';
import { CssFilterSolver } from './colors/CssFilterSolver';
import GameSelect from './controls/GameSelect.vue';
import CountryName from './display/CountryName.vue';
import CountryFlag from './display/countryFlag.vue';
import OverlayBackdrop from './overlays/OverlayBackdrop.vue';
import SimpleNotification from './overlays/SimpleNotification.vue';
import BasicTooltip from './tooltips/basicTooltip.vue';
import ResourceCounterTooltip from './tooltips/resourceCounterTooltip.vue';

// The spies sit on shared prototypes and on Math, so without the restore one test's boxes and
// random numbers would reach the next. IS_MOBILE_DEVICE is a plain global that no restore touches,
// so it is set back by hand.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  window.IS_MOBILE_DEVICE = false;
});

/**
 * Searches the whole body, so a test finds an element even where it does not lie under the root of
 * the mounted component.
 */
const page = () => new DOMWrapper(document.body);
/**
 * The spy is on the prototype, so every element reports this same box until `afterEach` restores
 * it. The DOM of the tests does no layout that could give real boxes.
 */
const placeElements = (box: DOMRect) => vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(box);

describe('the backdrop', () => {
  // The backdrop closes only when press and release both land on it. A text selection dragged out
  // of the content, or a press dragged into it, must not close it.
  it.each([
    ['.overlay_backdrop', '.overlay_backdrop', 1],
    ['p', '.overlay_backdrop', 0],
    ['.overlay_backdrop', 'p', 0],
  ])('pressed on %s and released on %s closes %i times', async (pressed, released, closings) => {
    const backdrop = mount(OverlayBackdrop, { ...inApp(), slots: { default: '<p />' } });
    await page().get(pressed).trigger('mousedown');
    await page().get(released).trigger('mouseup');
    // One more release, without a press of its own. It must not add a second closing in the first
    // row, and in the last row it shows that the release on the paragraph has already used up the
    // press.
    await backdrop.trigger('mouseup');
    expect(backdrop.emitted('close')?.length ?? 0).toBe(closings);
  });
});

describe('Escape on a message box', () => {
  it.each([
    [['Yes', 'Cancel'], ['Cancel']],
    [['Ok'], ['Ok']],
    [[], []],
  ])('with the buttons %j presses %j, and never opens the game menu', async (texts, pressed) => {
    // With the game visible, an Escape that nobody catches would toggle the menu. The last step of
    // the test relies on this.
    store.commit('isGameVisible', true);
    const toggles = heard('toggle-esc-menu');
    const answers: string[] = [];
    const buttons = texts.map((text) => ({ text, onClick: () => answers.push(text) }));
    const box = mount(SimpleNotification, { ...inApp(), props: { visible: true, buttons } });
    pressEscape();
    expect(answers).toEqual(pressed);
    // The click handlers only note their text and `visible` stays true, so the box is still open
    // here and must swallow a second Escape too.
    pressEscape();
    expect(toggles).toEqual([]);
    // The counter-check: once the box is hidden the same key does reach the menu, so the empty
    // list above did not come from a key that nobody heard.
    await box.setProps({ visible: false });
    pressEscape();
    expect(toggles).toHaveLength(1);
  });
});

describe('the select', () => {
  // The labels are chosen to collide. "africa" occurs in four of them and "#12" in two search
  // texts, so a row passes only if the matches are also ranked.
  const options = [
    { value: 1, label: 'France' },
    { value: 2, label: 'Germany', searchText: '#12 Germany' },
    { value: 3, label: 'Africa' },
    { value: 4, label: 'Central Africa', searchText: 'Central Africa #120' },
    { value: 5, label: 'African Union' },
    { value: 6, label: 'South Africa' },
  ];

  // Matches at the start of the text come first: "africa" lists Africa, then African Union, ahead
  // of Central Africa, so Down and Enter give 5. "an" matches 1, 2 and 5, and Up from the first
  // wraps to the last. An empty search starts on the current value 2, so Up twice passes 1 and
  // wraps to 6. Without a match Enter emits nothing, and `emitted` gives undefined.
  it.each([
    ['FR', ['Enter'], [[1]]],
    ['africa', ['Enter'], [[3]]],
    ['africa', ['Down', 'Enter'], [[5]]],
    ['#12', ['Enter'], [[2]]],
    ['an', ['Up', 'Enter'], [[5]]],
    ['', ['Up', 'Up', 'Enter'], [[6]]],
    ['zz', ['Down', 'Enter'], undefined],
  ])('searched for %j picks with %j', async (search, keys, picked) => {
    const select = mount(GameSelect, { ...inApp(), props: { options, modelValue: 2 } });
    await select.trigger('mousedown');
    await page().get('input').setValue(search);
    for (const key of keys) await page().get('input').trigger(`keydown.${key.toLowerCase()}`);
    expect(select.emitted('update:modelValue')).toEqual(picked);
  });

  it.each([
    ['mouse', false],
    ['touch, with the on-screen keyboard closed,', true],
  ])('opened by %s closes at Escape without opening the pause menu', async (_, isTouch) => {
    window.IS_MOBILE_DEVICE = isTouch;
    store.commit('isGameVisible', true);
    const toggles = heard('toggle-esc-menu');
    await mount(GameSelect, { ...inApp(), props: { options } }).trigger('mousedown');
    // On touch the search field is left without focus, which would call up the on-screen keyboard.
    // Escape then cannot depend on a key handler of the input.
    expect(KeyboardManager.isInputFocused()).toBe(!isTouch);
    // Sent to whatever has the focus, as a browser does with a real key, so both rows take the
    // path that a player's key would take.
    await new DOMWrapper(document.activeElement).trigger('keydown', { key: 'Escape' });
    expect(page().findAll('[role=option]')).toHaveLength(0);
    expect(toggles).toEqual([]);
  });

  it('stays open at a press in its list and closes at one elsewhere', async () => {
    const select = mount(GameSelect, { ...inApp(), props: { options } });
    await select.trigger('mousedown');
    // This press bubbles up to the document as well, so the select has to tell by its target that
    // it came from the list.
    await page().get('input').trigger('pointerdown');
    expect(page().findAll('[role=option]')).toHaveLength(options.length);
    await page().trigger('pointerdown');
    expect(page().findAll('[role=option]')).toHaveLength(0);
  });
});

describe('the colour sliders', () => {
  // The track is 100 wide and stands for 10 to 90, and values land on multiples of 5. A press at
  // 30 means 10 + 0.3 * 80 = 34, which gives 35, and 40 means 42, which gives 40. At -40 the
  // result is held at 10. A finger that has moved 10 is not dragging yet, one that has moved 20
  // is.
  it.each([
    ['a mouse press snaps at once', 'mouse', [], 'pointerup', [35]],
    ['a drag beyond the end stays in the band', 'mouse', [-40], 'pointerup', [35, 10]],
    ['a tap counts where it is lifted', 'touch', [40], 'pointerup', [40]],
    ['a finger drags once it has moved far enough', 'touch', [40, 50], 'pointerup', [50]],
    ['a swipe that scrolls changes nothing', 'touch', [35], 'pointercancel', []],
  ])('%s', async (_, pointerType, moves, ending, values) => {
    placeElements(new DOMRect(0, 0, 100, 10));
    const seen: number[] = [];
    const props = { color: { h: 0, s: 50, v: 90 }, minValue: 10, maxValue: 90, onUpdate: ({ v = 0 }) => seen.push(v) };
    const sliders = mount(ColorSelectorSliders, { ...inApp(), props });
    // The third slider is the one that changes `v`, the only part that `onUpdate` records.
    await sliders.findAll('.color_slider')[2]?.trigger('pointerdown', { clientX: 30, pointerType });
    for (const clientX of moves) window.dispatchEvent(new PointerEvent('pointermove', { clientX }));
    // In the row without moves `clientX` is undefined and becomes 0. The list stays at 35 there,
    // so lifting the mouse button sets no value.
    window.dispatchEvent(new PointerEvent(ending, { clientX: moves.at(-1) }));
    // A move after the end must change nothing: the slider may not go on listening to the window
    // once the pointer is up or cancelled.
    window.dispatchEvent(new PointerEvent('pointermove', { clientX: 99 }));
    expect(seen).toEqual(values);
  });
});

describe('flags and names', () => {
  it.each([
    [204, 10, 43],
    [8, 79, 150],
    [242, 200, 12],
    [0, 0, 0],
  ])('finds a filter that turns black into rgb(%i, %i, %i)', (r, g, b) => {
    // A seeded generator in place of chance, so a colour that passes once passes on every run. It
    // is created once per row, and the four tries draw on from the same sequence.
    vi.spyOn(Math, 'random').mockImplementation(createRandom('flag').quick);
    const solver = new CssFilterSolver(new CssFilterColor(r, g, b));
    // A single search may end in a poor spot, so the best of four has to come close enough, not
    // each of them.
    expect(Math.min(...[1, 2, 3, 4].map(() => solver.solve().loss))).toBeLessThan(3);
  });

  it('tints a layer over a historical flag, and searches for a colour only once', () => {
    const filter = 'filter: invert(8%);';
    // Replaced by a fixed answer, because this test counts the searches and does not care about
    // their quality. With a loss of 2.9 one call is enough.
    const solve = vi
      .spyOn(CssFilterSolver.prototype, 'solve')
      .mockReturnValue({ values: [0, 0, 0, 0, 0, 0], loss: 2.9, filter });
    const flagData = createFlagData({
      firstColor: 1,
      historicalFlagName: 'italy_1936',
      iconName: '001',
      thirdColor: 0xff,
    });
    // The first flag fills the cache in the store. The second, with the same colour, has to take
    // its filter from there.
    mount(CountryFlag, { props: { country: { flagData } } });
    const flag = mount(CountryFlag, { props: { country: { flagData } } });
    expect(
      flag.findAll('img').map((image) => [image.attributes('src')?.split('/').at(-1), image.attributes('style')]),
    ).toEqual([
      ['italy_1936.png', undefined],
      ['001.png', filter],
      ['flag_wave_overlay.png', undefined],
    ]);
    // The key is the colour as six hex digits, so 0xff becomes 0000ff. The whole cache is
    // compared, so the test needs it to be empty when it starts.
    expect([solve.mock.calls.length, store.state.flagsCssColorCache]).toEqual([1, { '0000ff': filter }]);
  });

  it('brightens a name, shows its player as text and opens diplomacy', async () => {
    const opened = heard('click-country-show-diplomacy-menu');
    const country = {
      id: 12,
      name: 'Italy',
      playerName: '<i>Ann</i>',
      landColor: 0x336699,
      flagData: createFlagData(),
    };
    const name = mount(CountryName, { props: { country } });
    await name.trigger('click');
    // The tags of the player's name have to appear as letters. Were the name inserted as HTML, the
    // text would read only Ann.
    expect([wordsOf(name), opened]).toEqual(['Italy [<i>Ann</i>]', [12]]);
    // The colour is scaled until its largest channel is full: 0x33, 0x66 and 0x99 are 51, 102 and
    // 153, and times 255/153 they are 85, 170 and 255, or 55aaff.
    expect(name.html()).toContain('#55aaff');
  });
});

describe('tooltips', () => {
  it('hides when its source leaves the page without a word', async () => {
    vi.useFakeTimers();
    const source = document.createElement('div');
    // A plain assignment, which `afterEach` does not undo, so this function also answers in the
    // tests that follow.
    document.elementFromPoint = (x) => (x === 300 ? source : null);
    const boxes = vi.spyOn(source, 'getClientRects');
    const tooltip = mount(BasicTooltip, inApp());
    // Tells the tooltip where the mouse is. The source is found from that point, since the event
    // that shows the tooltip names no element.
    document.body.dispatchEvent(new MouseEvent('mouseover', { bubbles: true, clientX: 300 }));
    globalEvents.$emit('show-basic-tooltip', { lines: [{ header: 'Attack' }, { label: 'Fort', value: '-15%' }] });
    await vi.advanceTimersByTimeAsync(200);
    expect([tooltip.isVisible(), wordsOf(tooltip)]).toEqual([true, expect.stringMatching(/Attack ?Fort -15%/)]);
    // An element that is no longer rendered has no boxes. Until here the spy passes calls through;
    // from now on it gives an empty list, and no hide event is sent, so the tooltip must notice by
    // itself within the next 200 ms.
    boxes.mockReturnValue(Object.assign([], { item: () => null }));
    await vi.advanceTimersByTimeAsync(200);
    expect(tooltip.isVisible()).toBe(false);
  });

  it('appears beside a tap, which moves no mouse', async () => {
    const tooltip = mount(BasicTooltip, inApp());
    document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: 300, clientY: 400 }));
    globalEvents.$emit('show-basic-tooltip', 'Touch and hold');
    await flushPromises();
    // The place is the point of the tap plus 15 pixels each way, taken from `pointerdown` alone.
    expect(tooltip.attributes('style')).toBe('left: 315px; top: 415px;');
  });

  // In a window of 1000, the middle of an anchor at 450 is 500, so 50%. Its lower edge at 40 is
  // 4%, and a gap of 1% makes 5%. The anchor at 900 would give 95%, which is held back to 80%, and
  // the offset of -2 lifts 5% to 3%.
  it.each([
    [450, undefined, 'left: 50%; top: 5%;'],
    [900, { y: -2 }, 'left: 80%; top: 3%;'],
  ])('hangs under an anchor at %i, moved by %j', async (left, offset, style) => {
    Object.assign(window, { innerWidth: 1000, innerHeight: 1000 });
    placeElements(new DOMRect(left, 0, 100, 40));
    const tooltip = mount(ResourceCounterTooltip, inApp());
    const event = new MouseEvent('mouseenter');
    // Dispatching gives the event its target. An event that was only constructed has none, and the
    // tooltip would have no element to measure.
    document.body.dispatchEvent(event);
    globalEvents.$emit('show-tooltip', { event, title: 'Money', offset });
    await flushPromises();
    expect(tooltip.get('.tooltip_anchor').attributes('style')).toBe(style);
  });
});
