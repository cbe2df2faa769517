/*
 * Checks how customScenes.ts repairs saved layers, scenes and window sizes. Layers go straight
 * through sanitizeSceneElement, while scenes go through the whole section, which also shows which
 * keys are left out.
 */
import { expect, test } from 'vitest';
import { customScenes, sanitizeSceneElement } from './customScenes.ts';

/**
 * A layer without an id is refused, so each case gets one and names just the fields it is about.
 */
const layer = (fields: object) => sanitizeSceneElement({ id: 'l', ...fields });

test.each([
  [{ opacity: 0 }, { opacity: 0 }],
  [{ opacity: 1.7 }, { opacity: 1 }],
  [{}, { opacity: 1, width: 20, height: 10, color: '#ffffff' }],
  [{ type: 'video' }, { type: 'text', aspectLocked: false }],
  [{ type: 'image' }, { aspectLocked: true }],
  [{ type: 'image', aspectLocked: false }, { aspectLocked: false }],
  [{ zIndex: 2.5 }, { zIndex: 3 }],
  [{ fontWeight: '800' }, { fontWeight: 800 }],
  [{ fontWeight: 500 }, { fontWeight: 700 }],
  [{ color: '#fff' }, { color: '#ffffff' }],
  [{ emoji: '👨‍👩‍👧‍👦' }, { emoji: '👨‍👩‍👧‍👦' }],
  [{ enterAnimation: true }, { enterAnimation: null }],
  [{ enterAnimation: {} }, { enterAnimation: { type: 'fade', durationMs: 400, easing: 'ease-out' } }],
  [
    { loopAnimation: { iterationCount: 250 } },
    { loopAnimation: { type: 'wave', durationMs: 1000, iterationCount: 100 } },
  ],
])('layer %o', (fields, expected) => {
  // Compares only the fields that a row names; the other defaults may change without breaking it.
  expect(layer(fields)).toMatchObject(expected);
});

test('a picture that is written out is never cut in half', () => {
  const picture = `data:image/png;base64,${'A'.repeat(3000)}`;
  expect(layer({ imageUrl: picture })?.imageUrl).toBe(picture);
  // An ordinary address is cut at 2000 characters, while the written-out picture above is longer
  // than that and stays whole.
  expect(layer({ imageUrl: `https://${'a'.repeat(3000)}` })?.imageUrl).toHaveLength(2000);
});

test('scenes and the size of their window', () => {
  const scenes = [{ id: 'a', durationMs: 100 }, { id: 'b', durationMs: 'x', trigger: 5 }, { name: 'no id' }];
  const kept = customScenes({ windowWidth: 10_000, windowHeight: '600', scenes });
  expect(kept).toMatchObject({
    windowWidth: 7680,
    scenes: [
      { id: 'a', durationMs: 500 },
      {
        id: 'b',
        durationMs: 5000,
        trigger: { type: 'manual', chatCommand: '', platform: '*' },
        elements: [],
      },
    ],
  });
  // The text '600' is refused and leaves no key, whereas the number 10,000 was pulled down to
  // 7680.
  expect(kept).not.toHaveProperty('windowHeight');
});
