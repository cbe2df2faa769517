/*
 * Drives the share against a local test server, with a real store and keeper in a fresh user
 * folder. Setting a title on the server plays the website; onOpen and onSync make the share read
 * it, and pushLocal goes the other way. What would reach the platforms ends up in applied, so the
 * tests can tell a title that was merely taken over from one that was passed on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { t } from '../../../../src/i18n/node.ts';
import { keeperIn, saveAll } from '../../../../test/keeper.ts';
import { type Sendaro, startSendaro } from '../../../../test/services/sendaro.ts';
import { newUserData, storeIn } from '../../../../test/store.ts';
import { createCloudLink } from '../../../connectors/cloudLink/index.ts';
import type { ApplyRequest } from '../../streamInfo/index.ts';
import { createStreamInfoShare, type StreamInfoShare } from './streamInfo.ts';

let sendaro: Sendaro;
let home: ReturnType<typeof newUserData>;
let store: ReturnType<typeof storeIn>;
let share: StreamInfoShare;
let applied: ApplyRequest[];
/** Categories that only Kick has. */
const ONLY_ON_KICK = ['Slots'];
const shown = vi.fn();

/**
 * Can be called again within a test to act as a restart: the new share knows only what the store
 * and the keeper's folder hold.
 */
const start = () =>
  createStreamInfoShare({
    cloud: createCloudLink({
      saved: () => store.relay.cloud,
      save: store.setRelayCloud,
      address: sendaro.address,
      version: '1.2.3',
      t,
    }),
    store,
    keeper: keeperIn(home.userData),
    streamInfo: {
      // Each request is recorded, also one that Twitch refuses. A request without a category
      // passes on both platforms, which is what lets the second try with the title alone succeed.
      async apply(request) {
        applied.push(request);
        const isKnown = !ONLY_ON_KICK.includes(String(request.category));
        return {
          twitch: isKnown ? { ok: true, updated: ['title'] } : { ok: false, error: 'No such category.' },
          kick: { ok: true, updated: ['title'] },
        };
      },
    },
    broadcast: shown,
  });

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  sendaro = await startSendaro();
  home = newUserData();
  store = storeIn(home.userData);
  store.init();
  // Platforms are told only while the relay runs on this PC.
  store.updateSettings({ relay: { where: 'pc' }, streamInfo: { applyTo: { kick: true } as never } });
  // Without a sign-in the share would return before it reads anything.
  store.setRelayCloud(sendaro.signIns.newSignIn());
  applied = [];
  // Comes last, as start reads the server's address, the folder and the store at once.
  share = start();
});
afterEach(async () => {
  store.close();
  home.remove();
  await sendaro.stop();
});
const title = () => share.view().title;

test('the website’s title goes to the platforms, but not the one that was there at the first meeting', async () => {
  sendaro.copies.setTitle('There before');
  // Nothing was said by the account before, so its title is taken over but not counted as news.
  await share.onOpen();
  expect([title(), applied]).toEqual(['There before', []]);
  sendaro.copies.setTitle('New on the website', 'Chess');
  await share.onSync({ what: 'stream-info' });
  // The second sync finds the title it already has, so the platforms hear of it once.
  await share.onSync({ what: 'stream-info' });
  expect(applied).toEqual([{ title: 'New on the website', category: 'Chess', targets: ['twitch', 'kick'] }]);
  store.updateSettings({ relay: { where: 'cloud' } });
  sendaro.copies.setTitle('Of the cloud relay');
  // The title is still shown here, but with the relay in the cloud this PC applies nothing: the
  // count stays at 1.
  await share.onOpen();
  expect([title(), applied.length]).toEqual(['Of the cloud relay', 1]);
});

test('a platform keeps a title of its own, and one that lacks the category still gets the new title', async () => {
  sendaro.copies.setTitle('Before');
  await share.onOpen();
  sendaro.copies.setTitle('Night', 'Slots');
  await share.onSync({ what: 'stream-info' });
  sendaro.copies.setTitle('Late night', 'Slots');
  await share.onSync({ what: 'stream-info' });
  // Twitch refuses 'Slots' and gets 'Night' once more without it. For 'Late night' the category is
  // the same as before, so it isn't sent and nothing is refused.
  expect(applied).toEqual([
    { title: 'Night', category: 'Slots', targets: ['twitch', 'kick'] },
    { title: 'Night', targets: ['twitch'] },
    { title: 'Late night', targets: ['twitch', 'kick'] },
  ]);
  store.updateSettings({ streamInfo: { custom: { twitch: true } as never } });
  sendaro.copies.setTitle('Morning', 'Slots');
  await share.onSync({ what: 'stream-info' });
  expect(applied.at(-1)).toEqual({ title: 'Morning', targets: ['kick'] });
  // Twitch keeps its own title but now follows the category, so one change makes two requests:
  // title and category for Kick, the category alone for Twitch.
  store.updateSettings({ streamInfo: { ownCategory: { twitch: '' } } });
  sendaro.copies.setTitle('Morning', 'Chess');
  await share.onSync({ what: 'stream-info' });
  expect(applied.slice(-2)).toEqual([
    { title: 'Morning', category: 'Chess', targets: ['kick'] },
    { category: 'Chess', targets: ['twitch'] },
  ]);
});

test('one that was set here while the account was out of reach stays, also after a restart', async () => {
  sendaro.copies.setTitle('Old');
  await share.onOpen();
  sendaro.trouble('/api/stream-info', { status: 503 });
  // The failed POST leaves the title owed. It is trimmed first and then cut, so 140 letters remain
  // of the 200.
  await share.pushLocal({ title: ` ${'n'.repeat(200)}`, category: '' });
  // A blank title ends the call early, so 'Chess' isn't taken either.
  await share.pushLocal({ title: '  ', category: 'Chess' });
  sendaro.trouble('/api/stream-info', null);
  // The keeper has to write before the restart, or the new share wouldn't know that a title is
  // owed.
  await saveAll();
  share = start();
  // The account still says 'Old', as it did last time, so the owed title is sent instead of being
  // overwritten.
  await share.onOpen();
  expect([title(), applied]).toEqual(['n'.repeat(140), []]);
  expect(sendaro.copies.of().title.streamTitle).toBe('n'.repeat(140));

  // Another account says something of its own, which nobody just changed.
  const other = sendaro.signIns.newAccount('other@example.com');
  sendaro.copies.setTitle('Of the other account', '', other);
  store.setRelayCloud(sendaro.signIns.newSignIn(other));
  // What the first account said must not be compared with this one's title, or it would pass for
  // news and go to the platforms.
  await share.onOpen();
  expect([title(), applied]).toEqual(['Of the other account', []]);
});

test('a title that the account keeps in a shorter form was not changed there', async () => {
  sendaro.copies.limits.titleChars = 10;
  await share.onOpen();
  await share.pushLocal({ title: 'Night shift with friends', category: 'Chess' });
  // Reading the account makes requests too, so only the POSTs are counted.
  const sent = () =>
    sendaro.requests.filter(({ method, path }) => `${method} ${path}` === 'POST /api/stream-info');
  await share.onSync({ what: 'stream-info' });
  await share.onOpen();
  // After sending, the share reads back what the account kept and remembers that shorter form.
  // Later reads match it, so the full title stays here and isn't sent again.
  expect([title(), applied, sent().length]).toEqual(['Night shift with friends', [], 1]);
  // This differs from the remembered short form, so it is a real change and is applied.
  sendaro.copies.setTitle('Day shift');
  await share.onOpen();
  expect([title(), applied.length]).toEqual(['Day shift', 1]);
});
