/*
 * Checks the finished key and strip pictures, mostly by searching the SVG text. The tests cover
 * how names and statuses are fitted, that translated words aren't cut in any language or theme,
 * that odd characters are escaped, and that bars keep to their track. The widest test sends every
 * key through lookOf and renderKey in several deck states, so a new key or translation is covered
 * without being added here.
 */
import { expect, test } from 'vitest';
import { LANGUAGE_CODES, t } from '../../../../src/i18n/node.ts';
import { type DeckState, KEYS, lookOf } from '../catalog/index.ts';
import { fitName } from './fitText.ts';
import { renderKey, renderStrip, THEME_LIST, toDataUrl } from './index.ts';
import type { Lettering } from './lettering.ts';

const lettering: Lettering = { font: 'sans', size: 22, weight: 700, spacing: 0 };
/**
 * The size comes first in the result, so one comparison covers both the shrinking and the
 * wrapping.
 */
const linesOf = (name: string) => {
  const { lines, lettering: fitted } = fitName(name, lettering, 124);
  return [fitted.size, ...lines];
};

// From 22 the steps are 22, 20, 18, 16 and 15. A name that fits at none of them is cut at the
// third, which is why the cut ones expect 18.
test('a name is wrapped, then made smaller, then cut', () => {
  expect(linesOf('Go live')).toEqual([22, 'Go live']);
  expect(linesOf('Just chatting')).toEqual([22, 'Just', 'chatting']);
  expect(linesOf('Vorbereitung heute')).toEqual([20, 'Vorbereitung', 'heute']);
  expect(linesOf('One more very long name of a scene')).toEqual([18, 'One more very', 'long name of…']);
  // Text without spaces breaks between words found by the segmenter, and its lines are joined
  // without a space.
  expect(linesOf('配信開始の準備画面')).toEqual([22, '配信開始の', '準備画面']);
  // fitName keeps at most 100 letters of these 250,000 before it measures anything.
  expect(linesOf('word '.repeat(50_000))).toEqual([18, 'word word', 'word word w…']);
  // An emoji is one letter, and never half of one.
  expect(linesOf('🎮'.repeat(20)).at(-1)).toMatch(/^🎮+…$/u);
});

test('a status keeps its end where a smaller letter or another place on the key saves it', () => {
  const key = (text: string, theme: 'neon' | 'tally') =>
    renderKey({ label: 'Clip', icon: 'Zap', status: { text, tone: 'dim' } }, theme);
  expect(key('Sin transmitir', 'neon')).toContain('>SIN TRANSMITIR<');
  expect(key('Desactivado', 'tally')).toContain('>DESACTIVADO<');
  // Turkish writes the capital of i with a dot, so the language has to reach the drawing.
  expect(renderKey({ label: 'Bitti' }, 'tally', 'tr')).toContain('>BİTTİ<');
});

test('no key cuts its own words, in any language and style', () => {
  const obs = { connected: true, current: 'A', scenes: ['A'] };
  const off = { app: true, obs, twitch: { connected: true, live: false }, music: { playing: false } };
  const sound = { name: '', muted: true };
  // 4,000,000 ms is 1 hour, 6 minutes and 40 seconds, which puts hours into the clock texts as
  // well.
  const since = Date.now() - 4_000_000;
  const poll = { left: 4_000_000 };
  const states: DeckState[] = [
    { app: false },
    { app: true },
    { ...off, stream: { hasFailed: true } },
    { ...off, stream: { kind: 'test', health: 'weak' } },
    { ...off, stream: { kind: 'onair', since, viewers: 1234, health: 'poor' }, fun: { poll } },
    {
      ...off,
      stream: { kind: 'brb', since, viewers: 999 },
      obs: { ...obs, mic: sound, recording: { since }, visible: {} },
      chat: { slow: 120, emoteOnly: true },
      censor: true,
      testAlertsBlocked: true,
      tts: { on: true, queue: 12 },
      platforms: [{ platform: 'twitch', on: true, state: 'live' }],
    },
  ];
  // Cut texts are collected rather than failing at once, so one run names them all with language,
  // theme and key.
  const cut: string[] = [];
  for (const language of LANGUAGE_CODES) {
    for (const [state, { id }] of states.flatMap(state => KEYS.map(key => [state, key] as const))) {
      // 0 means that no second press is awaited; 0.5 brings up the "Press again" look.
      for (const confirm of [0, 0.5]) {
        const look = lookOf(id, state, { confirm }, (text, values) => t(text, values, language));
        // A text that ends in "…" by itself can't be told from a cut one, so that look is skipped.
        const isOpen = [look.label, look.status?.text].some(text => text?.endsWith('…'));
        for (const theme of isOpen ? [] : THEME_LIST) {
          const [end] = renderKey(look, theme.id, language).match(/[^>]*…(?=<)/) ?? [];
          if (end) cut.push(`${language} ${theme.id} ${id}: ${end}`);
        }
      }
    }
  }
  expect(cut).toEqual([]);
});

test('anybody’s words stay words, and no picture borrows the colours of another', () => {
  // Holds a NUL and U+FFFF, which XML doesn't allow, markup that must be escaped, and half a
  // surrogate pair, on which encodeURIComponent throws.
  const name = 'a\u0000<script>&"\uffff\ud800';
  const pictures = ['prism', 'neon', 'tally'].map(theme =>
    renderKey({ label: name, icon: 'Zap' }, theme as 'neon'),
  );
  for (const picture of pictures) {
    expect(picture.toLowerCase()).toContain('&lt;script');
    expect(picture).not.toMatch(/[\0\uffff]/);
    expect(() => toDataUrl(picture)).not.toThrow();
  }
  // Pictures placed in one page share its ids, so a repeated id could point to another key's
  // colours. Two prism keys are included because the same theme has to differ as well.
  const ids = [...pictures, renderKey({ label: 'b' }, 'prism')].flatMap(one => one.match(/ id="\w+"/g) ?? []);
  expect(new Set(ids).size).toBe(ids.length);
});

test('bars stay within their track', () => {
  const bar = (progress: number) =>
    [...renderKey({ label: 'x', progress }, 'prism').matchAll(/x="40" [^>]*width="(\d+)"/g)].map(
      ([, width]) => width,
    );
  // The first width is the track, 64. Progress 0 draws no bar, 0.01 gets a width of 6 rather than
  // 0.64, and 5 stops at the full 64.
  expect([bar(0), bar(0.01), bar(5)]).toEqual([['64'], ['64', '6'], ['64', '64']]);
  const strip = (percent?: number) =>
    renderStrip({ icon: 'Check', label: 'Mic', percent }, 'tally').match(/<rect/g)!.length;
  // Without a percent there is one rectangle. Zero adds the track, and 0.5 adds the bar as well.
  expect([strip(), strip(0), strip(0.5)]).toEqual([1, 2, 3]);
});
