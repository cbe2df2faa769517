/*
 * Checks the parts of the deck that are plain functions: key texts, the starting list and the
 * arithmetic of the grid. Nothing is rendered or requested.
 */
import { expect, test } from 'vitest';
import { defaultDeckKeys } from './defaultKeys.ts';
import { cellUnder, gridOf, movedTo } from './grid.ts';
import { deckKeyId, parseDeckKeyId } from './keyIds.ts';

test('a key and its settings stand in one text', () => {
  const key = deckKeyId('scene', { scene: 'A & B?', source: '' });
  expect(parseDeckKeyId(key)).toEqual({ id: 'scene', settings: { scene: 'A & B?' } });
  // "x" becomes NaN, which is not above 0, so the slot falls back to 1.
  expect(parseDeckKeyId('scene?slot=x').settings).toEqual({ slot: 1 });
  expect(deckKeyId('scene', { scene: '' })).toBe('scene');
});

test('the first keys are what the streamer has', () => {
  const none = { hasTwitch: false, hasMusic: false, hasOverlay: true, hasOwnVoice: true };
  expect(defaultDeckKeys({ ...none, catalog: { scenes: [], actions: [] } })).toEqual([
    ...['clearoverlay', 'censor', 'ttstoggle', 'ttsskip'],
  ]);
  const ofPhone = defaultDeckKeys({ ...none, hasOverlay: false, catalog: { scenes: [], actions: [] } });
  expect(ofPhone).toEqual(['ttstoggle', 'ttsskip']);
  const scenes = ['Game', 'Just Chatting', 'Be Right Back', 'Outro'];
  // "Be Right Back" is left out of the scenes and stands as "brb" after them, which lets "Outro"
  // be the third.
  expect(defaultDeckKeys({ ...none, catalog: { scenes, actions: [] } }).slice(0, 5)).toEqual([
    ...['scene?scene=Game', 'scene?scene=Just+Chatting', 'scene?scene=Outro', 'brb', 'mic'],
  ]);
});

test('a dragged key takes a cell near its middle, and none at an edge between two', () => {
  const grid = gridOf(200);
  // floor((200 + 8) / 66) is 3, and (200 - 2 * 8) / 3 is about 61.3.
  expect(grid.columns).toBe(3);
  expect(grid.size).toBeCloseTo(61.3, 1);
  // The first middle is at 30.7 and reaches 23.3 each way: 31 is within it, 66 is not. 500 is held
  // to the last column, whose middle at 169.3 is too far away.
  expect([cellUnder(31, 31, grid), cellUnder(66, 31, grid), cellUnder(500, 100, grid)]).toEqual([
    0,
    null,
    null,
  ]);
  // Column 2 of row 1: 1 * 3 + 2 = 5.
  expect(cellUnder(170, 100, grid)).toBe(5);
  expect(movedTo(['a', 'b', 'c'], 'a', 9)).toEqual(['b', 'c', 'a']);
});
