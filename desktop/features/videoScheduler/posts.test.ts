/*
 * Pins down how a scheduled post is cleaned, timed and read back. The cases pass a fixed zone and
 * a fixed `now`, so the results depend neither on the clock nor on the zone of the PC that runs
 * them. The tests of times give New York hours and expect UTC.
 */
import { expect, test } from 'vitest';
import { nextTimeOf, rowToPost, sanitizePost, timesOf } from './posts.ts';

const NEW_YORK = 'America/New_York';
const slot = (dayOfWeek: string, time: string) => ({ dayOfWeek, time });

// Each row holds a day, a time, the moment of asking and the expected UTC time. The two Fridays
// differ in season: 18:30 is 22:30 UTC in June, but 23:30 in January. The last two rows are no
// valid slot and give null.
test.each([
  ['Friday', '18:30', '2024-06-12T15:00Z', '2024-06-14T22:30:00.000Z'],
  ['friday', '18:30', '2024-01-10T15:00Z', '2024-01-12T23:30:00.000Z'],
  // Today's is a week away, also when its time is still to come.
  ['Wednesday', '23:59', '2024-06-12T15:00Z', '2024-06-20T03:59:00.000Z'],
  // In New York it is still Tuesday.
  ['Wednesday', '09:00', '2024-06-12T03:00Z', '2024-06-12T13:00:00.000Z'],
  ['Someday', '09:00', '2024-06-12T03:00Z', null],
  ['Friday', '18', '2024-06-12T03:00Z', null],
])('%s at %s, seen from %s, is %s', (day, time, now, expected) => {
  expect(nextTimeOf(slot(day, time), NEW_YORK, Date.parse(now))).toBe(expected);
});

test('a post is stored as the database keeps it, whatever a page sent', () => {
  const row = sanitizePost({
    title: 'x'.repeat(600),
    status: 'odd',
    platforms: { youtube: { enabled: 1, visibility: 'friends', tags: Array(60).fill('a') }, other: {} },
    selectedSlots: 'none',
  });
  // An unknown status falls back to 'draft', and a text in place of the slots becomes an empty
  // object.
  expect(row).toMatchObject({
    status: 'draft',
    schedule_type: 'best',
    scheduled_at: null,
    selected_slots: {},
  });
  expect(row.title).toHaveLength(500);
  expect(row.platforms).toMatchObject({ tiktok: { enabled: false } });
  // `other` is dropped, and platforms that the page left out are still there, switched off.
  expect(Object.keys(row.platforms)).toEqual(['youtube', 'instagram', 'tiktok', 'twitter']);
  // 'friends' is a choice for `privacy`, not for `visibility`, so the default takes its place.
  expect(row.platforms.youtube).toMatchObject({ enabled: true, visibility: 'public', categoryId: '20' });
  expect(row.platforms.youtube?.tags).toHaveLength(50);
  // Half a picture would show nothing.
  expect(() => sanitizePost({ thumbnail: `data:${'x'.repeat(2_100_000)}` })).toThrow('too large');
  expect(() => sanitizePost({ scheduledAt: 'soon' })).toThrow("can't be read");
});

test('new, changed or moved, a post in the queue has its time', () => {
  const now = Date.parse('2024-06-12T15:00Z');
  const platforms = { youtube: { enabled: true }, tiktok: { enabled: true }, twitter: { enabled: false } };
  // Twitter's Thursday 08:00 would be the earliest, but that platform is off. So `scheduled_at`
  // below is TikTok's Thursday 20:00, which is already Friday in UTC.
  const selected_slots = {
    youtube: slot('Friday', '18:30'),
    tiktok: slot('Thursday', '20:00'),
    twitter: slot('Thursday', '08:00'),
    instagram: null,
  };
  const row = { status: 'scheduled', schedule_type: 'best', platforms, selected_slots };
  const first = timesOf(row, null, NEW_YORK, now);
  expect(first).toEqual({
    scheduled_at: '2024-06-14T00:00:00.000Z',
    per_platform_scheduled_at: { youtube: '2024-06-14T22:30:00.000Z', tiktok: '2024-06-14T00:00:00.000Z' },
  });

  // On Friday morning the title is corrected, and the post still goes out on Friday evening.
  const friday = Date.parse('2024-06-14T13:00Z');
  // `first` is merged into the earlier row, as if it had been saved. Without those planned times
  // there would be nothing to keep.
  const times = (fields: object) =>
    timesOf({ ...row, ...fields }, { ...row, ...first }, NEW_YORK, friday).per_platform_scheduled_at;
  expect(times({ title: 'Better' })).toMatchObject({ youtube: '2024-06-14T22:30:00.000Z' });
  // A changed hour loses its planned date. Counted anew on a Friday, Friday 19:00 is a week away,
  // on 21 June.
  expect(times({ selected_slots: { youtube: slot('Friday', '19:00') } })).toEqual({
    youtube: '2024-06-21T23:00:00.000Z',
  });

  // An empty result means that a draft's time columns are left as they are.
  expect(timesOf({ ...row, status: 'draft' }, null, NEW_YORK, now)).toEqual({});
  const specific = { ...row, schedule_type: 'specific' };
  expect(() => timesOf(specific, null, NEW_YORK, now)).toThrow('Pick a date and time first.');
  const undecided = { ...row, selected_slots: { youtube: null } };
  expect(() => timesOf(undecided, null, NEW_YORK, now)).toThrow('Pick one of the best times first.');
  // 'now' is settled before the status is looked at, so even a draft gets a time.
  expect(timesOf({ status: 'draft', schedule_type: 'now' }, null, NEW_YORK, now).scheduled_at).toBe(
    '2024-06-12T15:00:00.000Z',
  );
});

test('whatever a publisher wrote into the database, a post can be shown', () => {
  const row = {
    id: 7,
    status: 'failed',
    platforms: { youtube: { enabled: true, tags: 'clips' }, tiktok: 'yes' },
    selected_slots: [],
    published_at: 'soon',
    publish_results: { youtube: { ok: false, error: { message: 'quota exceeded' } }, tiktok: null },
  };
  // Wrong shapes turn into empty values instead of errors: a text for tags becomes an empty list,
  // an unreadable date null, and a missing result a failure without words.
  expect(rowToPost(row)).toMatchObject({
    id: '7',
    title: '',
    thumbnail: null,
    selectedSlots: {},
    publishedAt: null,
    platforms: { youtube: { enabled: true, tags: [] }, tiktok: { enabled: false } },
    publishResults: { youtube: { ok: false, error: 'quota exceeded' }, tiktok: { ok: false, error: '' } },
  });
});
