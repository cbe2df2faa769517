/*
 * Runs the stream labels on a fresh folder of user data for each test and checks which names,
 * counts and records a series of events leaves. `setUp` starts the labels on that folder and
 * collects the broadcast labels in `frames`, while `after` feeds in events and returns the state
 * that they left. Calling `setUp` again within a test plays a restart of the app, since both read
 * the same folder; `saveAll` has to come before it, or the earlier state may not be on disk yet.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { StreamLabels } from '#shared/contract/labels.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { createTranslator } from '../../../../src/i18n/core.ts';
import { event } from '../../../../test/hub.ts';
import { keeperIn, saveAll } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { createLabels } from './index.ts';

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  home = newUserData();
});
afterEach(() => home.remove());

function setUp() {
  const frames: StreamLabels[] = [];
  const labels = createLabels({
    keeper: keeperIn(home.userData),
    words: createTranslator(),
    broadcast: (_, frame) => void frames.push((frame as { labels: StreamLabels }).labels),
  });
  labels.start();
  return {
    ...labels,
    frames,
    /** What these events left, without what is still empty. */
    after(...events: [type: string, fields?: Partial<PlatformEvent>][]) {
      for (const [type, fields] of events) labels.processEvent(event(type, fields));
      // Zero counts and empty names drop out here, so a test lists just the labels that hold
      // something.
      return Object.fromEntries(Object.entries(labels.getState()).filter(([, value]) => value));
    },
  };
}

test('tells who came last, and counts a gifted sub once', async () => {
  const { after, frames } = setUp();
  expect(
    after(
      ['follow', { user: ' Ann ' }],
      ['follow', { user: ' ' }],
      ['gift', { user: 'Bob', giftCount: 5 }],
      ['sub', { user: 'Cleo', isGift: true }],
      ['member', { user: 'Dan', platform: 'youtube' }],
      ['gift', { user: 'Eve', platform: 'tiktok', value: '12x Rose', coins: 12 }],
      ['raid', { user: 'Finn', value: '1,240 viewers' }],
    ),
  ).toEqual({
    latestFollow: 'Ann',
    latestGift: 'Bob (x5)',
    latestSub: 'Dan',
    latestMember: 'Dan',
    latestTiktokGift: 'Eve (12x Rose)',
    latestRaid: 'Finn (1240)',
    sessionFollows: 1,
    sessionSubs: 6,
    sessionGiftCoins: 12,
  });
  // Seven events give five frames: the follow with a blank name and the sub marked as a gift send
  // nothing. The six subs are Bob's five and Dan's membership.
  expect(frames).toHaveLength(5);
});

test('the biggest cheer and tip stay until a bigger one, or a new stream', async () => {
  const { after, beginStream, frames } = setUp();
  const cheer = (user: string, value: string): [string, object] => ['cheer', { user, value }];
  expect(after(cheer('Ann', '500'), cheer('Bob', 'x500'), cheer('Cleo', ''))).toEqual({
    latestCheer: 'Cleo (0)',
    sessionTopCheer: 'Ann (500)',
    sessionTopCheerBits: 500,
    sessionBits: 1000,
  });
  const superChat = { platform: 'youtube', user: 'Dan', value: '€5.00', amountMicros: 5e6, currency: 'EUR' };
  // 900 ARS is the larger number but does not push out five euros, so the bare number does not
  // decide. The unknown GOLD and the empty value cannot take the top either, yet all five tips
  // count.
  const tips = after(
    ['kofi_tip', { platform: 'kofi', user: 'Ann', value: '4.50 USD' }],
    ['superchat', superChat as Partial<PlatformEvent>],
    ['kofi_tip', { platform: 'kofi', user: 'Bob', value: '900.00 ARS' }],
    ['kofi_tip', { platform: 'kofi', user: 'Cleo', value: '900.00 GOLD' }],
    ['tip', { platform: 'rumble', user: 'Eve', value: '' }],
  );
  expect(tips).toMatchObject({
    latestDonation: 'Eve ()',
    latestSuperchat: 'Dan (€5.00)',
    sessionTopDonation: 'Dan (€5.00)',
    sessionTipCount: 5,
  });
  const shown = frames.length;
  beginStream([]);
  expect(after()).toEqual({
    latestCheer: 'Cleo (0)',
    latestDonation: 'Eve ()',
    latestSuperchat: 'Dan (€5.00)',
  });
  expect(frames).toHaveLength(shown + 1);
});

test('survive the quit, and a file that is damaged in part or whole', async () => {
  const first = setUp();
  first.after(['follow']);
  await saveAll();
  const second = setUp();
  expect(second.after(['follow', { user: 'Bob' }])).toEqual({ latestFollow: 'Bob', sessionFollows: 2 });
  await saveAll();

  const path = join(home.userData, 'stream-labels.json');
  mkdirSync(home.userData, { recursive: true });
  // The count saved as text is dropped, so the next follow makes 1 and not 6, while the unknown
  // member is kept.
  writeFileSync(path, '{"sessionFollows":"5","latestFollow":"Ann","fromNewer":[1]}');
  const third = setUp();
  expect(third.after(['follow'])).toEqual({ latestFollow: 'Alice', sessionFollows: 1, fromNewer: [1] });
  await saveAll();
  // With the backup gone too, the cut-off file leaves nothing to load, and the labels start empty.
  rmSync(`${path}.bak`);
  writeFileSync(path, '{"latest');
  expect(setUp().after()).toEqual({});
});
