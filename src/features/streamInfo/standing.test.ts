/*
 * Checks the rules that decide which platforms an edit reaches and what the page shows as shared
 * and own info. Blocks stand in for the server's reading of each platform, and the functions under
 * test are pure, so no server is needed.
 */
import { expect, test } from 'vitest';
import type { StreamInfoBlock } from '#shared/contract/streamInfo.ts';
import { infoIn, ownIn, standingOf } from './standing.ts';

/**
 * An editable platform that shows nothing; each test overrides only what it is about.
 */
const block = (fields: Partial<StreamInfoBlock> = {}): StreamInfoBlock => ({
  available: true,
  reason: '',
  fields: { title: true, category: true, tags: true, titleMax: 140 },
  title: '',
  category: '',
  tags: [],
  ...fields,
});
const closed = block({ available: false, reason: 'why' });

test('only a platform that can be edited is a target, and one that needs a sign-in is not even shown', () => {
  const on = { twitch: true, youtube: true, kick: true };
  const blocks = { twitch: block(), youtube: closed, kick: closed };
  // YouTube and Kick are both closed, but only YouTube is signed in, so it is shown as blocked
  // while Kick is left out.
  expect(standingOf(blocks, on, { twitch: true, youtube: true })).toEqual({
    shown: ['twitch', 'youtube'],
    blocked: ['youtube'],
    signedOut: ['kick'],
    targets: ['twitch'],
  });
  // Twitch is usable but not switched on, and Kick is switched on but not usable.
  expect(standingOf(blocks, { kick: true }, { twitch: true }).targets).toEqual([]);
});

test('a platform’s own title says nothing of the others, and its category follows theirs until one is picked', () => {
  const blocks = {
    twitch: block({ title: 'Twitch only', category: 'Chess' }),
    youtube: block({ title: 'Night' }),
    kick: block({ title: 'Night', category: 'Chess' }),
  };
  const custom = { twitch: true };
  // Twitch has its own title, so it is asked last: YouTube gives the title and Kick, next in line,
  // the category.
  expect(infoIn(blocks, custom)).toMatchObject({ title: 'Night', category: 'Chess' });
  expect(ownIn(blocks, 'twitch', { custom, ownCategory: {} })).toEqual({
    title: 'Twitch only',
    category: '',
  });
  // It is in another game, which nobody has picked for it alone.
  const behind = { ...blocks, twitch: block({ title: 'Own', category: 'Pac-Man' }) };
  expect(ownIn(behind, 'twitch', { custom, ownCategory: {} }).category).toBe('');
  const picked = { custom: { kick: true }, ownCategory: { kick: 'Poker' } };
  // Kick's title equals the shared "Night", so it isn't its own; only the picked category is.
  expect(ownIn({ ...blocks, twitch: block({ title: 'Night' }) }, 'kick', picked)).toEqual({
    title: '',
    category: 'Poker',
  });
});

test('tags that no platform showed stay unknown, so that applying takes none off', () => {
  const youtube = block({ title: 'On air' });
  const kick = block({ title: 'Kick', category: 'Chess', tags: ['slow'] });
  expect(infoIn({ youtube, kick })).toEqual({ title: 'On air', category: 'Chess', tags: ['slow'] });
  // A platform that couldn't be read is skipped, and YouTube's empty list doesn't count as
  // knowing.
  expect(infoIn({ youtube, kick: { ...kick, readError: 'away' } }).tags).toBeUndefined();
});
