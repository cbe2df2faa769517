/*
 * Checks the parts of the chat windows' settings that have sanitizers of their own: event
 * overrides per platform, hidden reward titles and the quick command layout.
 */
import { expect, test } from 'vitest';
import { desktopChatOverlay, vrChatOverlay } from './chatWindows.ts';
import { sanitizeQuickCommands } from './quickCommands.ts';

test('event switches of one platform: an empty map clears it, junk leaves it alone', () => {
  const sent = { twitch: {}, kick: { raid: false, 'Not an event': true }, tiktok: 'x', Bad: { raid: false } };
  expect(desktopChatOverlay({ eventTypesByPlatform: sent })).toEqual({
    eventTypesByPlatform: { twitch: {}, kick: { raid: false } },
  });
  // A value that is no object yields undefined, so the key is left out and the valid edgeX beside
  // it still counts.
  expect(vrChatOverlay({ eventTypesByPlatform: 'x', edgeX: 3 })).toEqual({ edgeX: 3 });
});

test('hidden reward titles are there once, in their first spelling', () => {
  expect(vrChatOverlay({ redeemHiddenTitles: [' Hydrate ', 'hydrate', '', 5, 'Dance'] })).toEqual({
    redeemHiddenTitles: ['Hydrate', 'Dance'],
  });
});

test('quick commands: known actions, each at its first place', () => {
  // The five characters of 'data:' count too, so length is that of the whole string.
  const picture = (length: number) => `data:${'A'.repeat(length - 5)}`;
  const layout = sanitizeQuickCommands({
    labelPlacement: 'top',
    categories: [
      {
        name: 'Mine',
        tiles: [
          { actionId: 'tts-toggle', label: '', image: picture(262_144) },
          { actionId: 'test', image: picture(262_145), labelPlacement: 'hidden' },
          { actionId: 'format-disk' },
        ],
      },
      { id: 'b', tiles: [{ actionId: 'tts-toggle' }] },
      'x',
    ],
  })!;
  expect(layout.labelPlacement).toBe('bottom');
  // The second 'tts-toggle' is dropped because the first category already holds it; its category
  // stays, though empty.
  expect(
    layout.categories.map(({ id, name, tiles }) => [id, name, tiles.map(tile => tile.actionId)]),
  ).toEqual([
    ['Mine', 'Mine', ['tts-toggle', 'test']],
    ['b', 'b', []],
  ]);
  const [first, second] = layout.categories[0]!.tiles;
  expect(first).toMatchObject({ label: null, labelPlacement: null, hidden: false });
  // 262,144 characters is the longest picture kept; the second tile's has one more and becomes
  // null, while the tile itself stays.
  expect(first?.image).toHaveLength(262_144);
  expect(second).toMatchObject({ image: null, labelPlacement: 'hidden' });
});
