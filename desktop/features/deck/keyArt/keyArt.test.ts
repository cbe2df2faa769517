import { expect, test } from 'vitest';
import { fitName } from './fitText.ts';
import { renderKey, renderStrip, toDataUrl } from './index.ts';
import type { Lettering } from './lettering.ts';

const lettering: Lettering = { font: 'sans', size: 22, weight: 700, spacing: 0 };
const linesOf = (name: string) => {
  const { lines, lettering: fitted } = fitName(name, lettering, 124);
  return [fitted.size, ...lines];
};

test('a name is wrapped, then made smaller, then cut', () => {
  expect(linesOf('Go live')).toEqual([22, 'Go live']);
  expect(linesOf('Just chatting')).toEqual([22, 'Just', 'chatting']);
  expect(linesOf('Vorbereitung heute')).toEqual([20, 'Vorbereitung', 'heute']);
  expect(linesOf('One more very long name of a scene')).toEqual([18, 'One more very', 'long name of…']);
  expect(linesOf('配信開始の準備画面')).toEqual([22, '配信開始の', '準備画面']);
  expect(linesOf('word '.repeat(50_000))).toEqual([18, 'word word', 'word word w…']);
  // An emoji is one letter, and never half of one.
  expect(linesOf('🎮'.repeat(20)).at(-1)).toMatch(/^🎮+…$/u);
});

test('a status keeps its end where a smaller letter or another place on the key saves it', () => {
  const key = (text: string, theme: 'neon' | 'tally') =>
    renderKey({ label: 'Clip', icon: 'Zap', status: { text, tone: 'dim' } }, theme);
  expect(key('Sin transmitir', 'neon')).toContain('>SIN TRANSMITIR<');
  expect(key('Desactivado', 'tally')).toContain('>DESACTIVADO<');
});

test('anybody’s words stay words, and no picture borrows the colours of another', () => {
  const name = 'a\u0000<script>&"\uffff\ud800';
  const pictures = ['prism', 'neon', 'tally'].map(theme =>
    renderKey({ label: name, icon: 'Zap' }, theme as 'neon'),
  );
  for (const picture of pictures) {
    expect(picture.toLowerCase()).toContain('&lt;script');
    expect(picture).not.toMatch(/[\0\uffff]/);
    expect(() => toDataUrl(picture)).not.toThrow();
  }
  const ids = [...pictures, renderKey({ label: 'b' }, 'prism')].flatMap(one => one.match(/ id="\w+"/g) ?? []);
  expect(new Set(ids).size).toBe(ids.length);
});

test('bars stay within their track', () => {
  const bar = (progress: number) =>
    [...renderKey({ label: 'x', progress }, 'prism').matchAll(/x="40" [^>]*width="(\d+)"/g)].map(
      ([, width]) => width,
    );
  expect([bar(0), bar(0.01), bar(5)]).toEqual([['64'], ['64', '6'], ['64', '64']]);
  const strip = (percent?: number) =>
    renderStrip({ icon: 'Check', label: 'Mic', percent }, 'tally').match(/<rect/g)!.length;
  expect([strip(), strip(0), strip(0.5)]).toEqual([1, 2, 3]);
});
