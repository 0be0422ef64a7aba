// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { EventBus } from '../bus/bus';
import { numFormat } from '../formatting/numFormat';
import { defaultKeyBindings, getKeyAction } from '../keys/keyBindings';
import { readSetting, writeSetting } from './settings';
import { Store, store } from './store';

// A Store reads local storage when it is created, so a setting left by one test would change the
// starting state of the next.
beforeEach(() => localStorage.clear());
afterEach(() => vi.restoreAllMocks());

describe('settings', () => {
  it('are stored in a fixed encoding and survive any text', () => {
    writeSetting('gameDisplayName', 'abc');
    // Pins the exact stored text: with another encoding, settings that players already have could
    // no longer be read.
    expect(localStorage.getItem('sg_1_gameDisplayName')).toBe('JTIyYWJjJTIy');
    // Has characters beyond Latin-1, which btoa alone would refuse, and a quote, a percent sign
    // and a # that must survive both escapes.
    writeSetting('gameDisplayName', 'Žygis "100%" 将軍, #1');
    expect(readSetting('gameDisplayName')).toBe('Žygis "100%" 将軍, #1');
  });

  it('come back on the next page', () => {
    const before = new Store();
    // Zero is a real choice for the volume and the frame rate, and must not be taken for a missing
    // value.
    before.commit('soundVolume', 0);
    before.commit('maxFps', 0);
    before.commit('toggleNewsFilter', 'majorsOnly');
    // Ann is blocked and then unblocked by the same mutation, so only Bo is left.
    for (const name of ['Ann', 'Bo', 'Ann']) before.commit('togglePlayerBlocked', name);
    for (const hint of ['ports', 'ports']) before.commit('markOneTimeHintSeen', hint);
    // A second Store stands for the next page: it shares nothing with the first but local storage.
    expect(new Store().state).toMatchObject({
      soundVolume: 0,
      maxFps: 0,
      newsFilters: { majorsOnly: true, hideEmbargoes: false },
      blockedPlayerNames: ['Bo'],
      oneTimeHintsSeen: ['ports'],
    });
  });

  it.each([
    ['graphicsLevel', 'ultra', 'auto'],
    ['maxFps', '30', 60],
    ['soundVolume', 7, 1],
    ['eulaAccepted', 'true', false],
    ['languageId', 'xx', 'en'],
    ['touchSelectButtonPosition', { x: 0.5 }, null],
    ['blockedPlayerNames', { length: 1 }, []],
    ['keyBindings', { pause: 'KeyP', haltUnit: 3, warp: 'KeyW' }, { ...defaultKeyBindings, pause: 'KeyP' }],
  ] as const)('do not believe a stored %s of %j', (name, stored, expected) => {
    writeSetting(name, stored);
    expect(new Store().state[name]).toEqual(expected);
  });

  it('fall back to the default when the stored text is garbage', () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    localStorage.setItem('sg_1_graphicsLevel', '***');
    expect(new Store().state.graphicsLevel).toBe('auto');
    // Exactly one error, because the other settings are merely absent, and that is not logged.
    expect(logged).toHaveBeenCalledOnce();
  });

  it('give a key to one action only, and an event without a code to none', () => {
    new Store().commit('updateKeyBinding', { action: 'pause', code: 'KeyS' });
    const { keyBindings } = new Store().state;
    // The key that pause has taken belonged to splitUnits, which is now unbound. Its empty binding
    // must not answer to an event with an empty code.
    expect(keyBindings.splitUnits).toBe('');
    expect(['KeyS', 'Space', ''].map((code) => getKeyAction(keyBindings, code))).toEqual([
      'pause',
      undefined,
      undefined,
    ]);
  });
});

// The $once handler emits again from within the first emit, so the inner round with false runs in
// full before the outer one goes on. The leaver then removes itself during the outer round, yet
// the stayer behind it must still be called. The second emit reaches the stayer alone.
it('the bus serves every handler of an emit, though some leave meanwhile', () => {
  const bus = new EventBus();
  const heard: string[] = [];
  bus.$once('loading', () => {
    heard.push('once');
    bus.$emit('loading', false);
  });
  const leave = bus.$onEach({
    loading: (isShown) => {
      heard.push(`leaver ${isShown}`);
      if (isShown) leave();
    },
  });
  bus.$on('loading', (isShown) => heard.push(`stayer ${isShown}`));

  bus.$emit('loading', true);
  bus.$emit('loading', true);
  expect(heard).toEqual(['once', 'leaver false', 'stayer false', 'leaver true', 'stayer true', 'stayer true']);
});

// The two small negative values round to zero and must then show no minus sign, even where a sign
// is asked for.
it.each([
  [Number.NaN, {}, ''],
  [undefined, {}, ''],
  [-0.00004, { signed: true }, '0'],
  [-0.4, { fractionDigits: 0 }, '0'],
  [0.456, { percent: true, maxFractionDigits: 0 }, '46%'],
  [1500, { compact: true }, '1.5K'],
  [1500, { compact: 'long' }, '1.5 thousand'],
  [3, { signed: true, fractionDigits: 2 }, '+3.00'],
  [-3, { signed: true, signDisplay: 'never' }, '3'],
] as const)('formats %d with %j as "%s"', (value, options, text) => {
  expect(numFormat(value, options)).toBe(text);
});

it.each(['de', 'zh', 'ja'])('groups the thousands of compact and plain numbers alike in "%s"', (language) => {
  // This store is shared by the whole module, so the language has to be put back. Registered
  // before the change, the reset also runs when the expectation fails.
  onTestFinished(() => store.commit('setLanguage', 'en'));
  store.commit('setLanguage', language);
  // Intl's compact notation by default leaves a four-digit number ungrouped, while the plain one
  // has its separator.
  expect(numFormat(4000, { compact: true })).toBe(numFormat(4000));
});
