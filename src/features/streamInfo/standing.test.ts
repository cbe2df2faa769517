import { expect, test } from 'vitest';
import type { StreamInfoBlock } from '#shared/contract/streamInfo.ts';
import { infoIn, ownIn, standingOf } from './standing.ts';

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
  expect(standingOf(blocks, on, { twitch: true, youtube: true })).toEqual({
    shown: ['twitch', 'youtube'],
    blocked: ['youtube'],
    signedOut: ['kick'],
    targets: ['twitch'],
  });
  expect(standingOf(blocks, { kick: true }, { twitch: true }).targets).toEqual([]);
});

test('a platform with only a category of its own goes on with the shared title', () => {
  const twitch = block({ title: 'Night', category: 'Warzone' });
  const blocks = {
    twitch,
    youtube: block({ title: 'Night' }),
    kick: { ...twitch, category: 'Call of Duty' },
  };
  expect(['twitch', 'youtube', 'kick'].map(id => ownIn(blocks, id).title)).toEqual(['Night', 'Night', '']);
  expect(ownIn({ twitch, kick: block({ title: 'Kick', category: 'Chess' }) }, 'kick').title).toBe('Kick');
});

test('tags that no platform showed stay unknown, so that applying takes none off', () => {
  const youtube = block({ title: 'On air' });
  const kick = block({ title: 'Kick', category: 'Chess', tags: ['slow'] });
  expect(infoIn({ youtube, kick })).toEqual({ title: 'On air', category: 'Chess', tags: ['slow'] });
  expect(infoIn({ youtube, kick: { ...kick, readError: 'away' } }).tags).toBeUndefined();
});
