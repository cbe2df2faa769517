/*
 * Tests how extra accounts are turned into running connectors, with fakes in place of the
 * platforms. A fake enters its callbacks in open under the channel it was asked to read and leaves
 * when closed, so the keys of open tell what runs, and a test speaks as the platform by calling
 * the callbacks it finds there. The count of starts also includes connectors that have since been
 * replaced, and heard collects what comes out. All of this is made anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ChatMessage, ConnectorCallbacks, PlatformEvent } from '#shared/records.ts';
import type { ExtraAccountRow } from '../platforms/index.ts';
import { createExtraChannels } from './channels.ts';

/** By the channel that each reads, the connectors that run. */
let open: Map<unknown, Partial<ConnectorCallbacks>>;
let starts: number;
let paused: string;
let heard: ChatMessage[];
let channels: ReturnType<typeof createExtraChannels>;

function connector() {
  let mine: unknown;
  return {
    begin(channel: unknown, callbacks: Partial<ConnectorCallbacks>) {
      // Thrown before anything is noted, so a failed start shows neither in open nor in starts.
      if (channel === 'broken') throw new Error('no socket');
      mine = channel;
      starts++;
      open.set(mine, callbacks);
    },
    end: () => void open.delete(mine),
  };
}

beforeEach(() => {
  open = new Map();
  starts = 0;
  paused = '';
  heard = [];
  channels = createExtraChannels({
    connectors: {
      twitch() {
        const { begin, end } = connector();
        return {
          start: config => begin(`${config.userId} ${config.clientId}`, config),
          close: end,
          reconnectNow() {},
        };
      },
      kick() {
        const { begin, end } = connector();
        return {
          connect: async (name, onChat, onStatus) => begin(name, { onChat, onStatus }),
          disconnect: end,
        };
      },
      youtube() {
        const { begin, end } = connector();
        return { connect: options => begin(options.getChannelId?.(), options), disconnect: end };
      },
    },
    clientId: () => 'own',
    token: async id => `key of ${id}`,
    onChat: message => void heard.push(message),
    onEvent: event => void heard.push(event),
    isPaused: platform => platform === paused,
  });
});

const row = (id: string, platform: string, more: Partial<ExtraAccountRow> = {}): ExtraAccountRow => ({
  id,
  platform,
  name: 'Second',
  login: 'second',
  accountId: '7',
  clientId: '',
  ...more,
});
const event = (type: string) => ({ kind: 'event', type, platform: 'twitch' }) as PlatformEvent;

test('each account is read by a connector of its own, until it is no longer wanted', () => {
  // Row a has no client id of its own and gets 'own'. Kick is opened by login, and with an empty
  // accountId the channel UC1 comes from the row's id. There is no connector for tiktok, and the
  // one for e throws; neither shows up in open, and the error does not leave set.
  const rows = [
    row('a', 'twitch'),
    row('b', 'twitch', { accountId: '8', clientId: 'service' }),
    row('c', 'kick'),
    row('youtube-UC1', 'youtube', { accountId: '' }),
    row('d', 'tiktok'),
    row('e', 'youtube', { accountId: 'broken' }),
  ];
  channels.set(rows);
  expect([...open.keys()]).toEqual(['7 own', '8 service', 'second', 'UC1']);
  expect(channels.rows('twitch').map(({ id }) => id)).toEqual(['a', 'b']);
  // The same rows again leave running connectors alone, so the count stays at 4.
  channels.set(rows);
  expect(starts).toBe(4);

  channels.set([rows[2]!]);
  expect([...open.keys()]).toEqual(['second']);
  expect([channels.account('a'), channels.connector('a'), channels.account('c')]).toEqual([
    null,
    null,
    rows[2],
  ]);
  channels.stopAll();
  expect(open.size).toBe(0);
});

test('what is read says from which account it came, and nothing begins or ends the streamer’s stream', () => {
  // With an empty name, the login serves as channelName.
  channels.set([row('a', 'twitch'), row('c', 'kick', { name: '' })]);
  const { onEvent } = open.get('7 own')!;
  for (const type of ['stream_online', 'follow', 'stream_offline']) onEvent!(event(type));
  const { onChat, onStatus } = open.get('second')!;
  // Kick hands its events to onChat, so stream_offline has to be dropped on that path as well.
  for (const type of ['stream_offline', 'subscribe']) onChat!(event(type));
  expect(heard).toEqual([
    { ...event('follow'), channelId: 'a', channelName: 'Second' },
    { ...event('subscribe'), channelId: 'c', channelName: 'second' },
  ]);
  onStatus!({ platform: 'kick', state: 'error', error: 'no such channel' });
  expect(channels.status().c).toMatchObject({ platform: 'kick', state: 'error', error: 'no such channel' });
});

test('a paused platform waits for its release, and a refused key is replaced once', async () => {
  paused = 'kick';
  channels.set([row('a', 'twitch'), row('c', 'kick')]);
  expect([...open.keys()]).toEqual(['7 own']);
  paused = '';
  // The release alone starts nothing; recheck makes the channels ask isPaused again.
  channels.recheck();
  expect([...open.keys()]).toEqual(['7 own', 'second']);

  const refuse = () => open.get('7 own')!.onStatus!({ platform: 'twitch_events', state: 'needs_auth' });
  refuse();
  // Two starts came before, and the replacement is the third. It is polled for because token
  // answers asynchronously.
  await expect.poll(() => starts).toBe(3);
  expect(open.size).toBe(2);
  refuse();
  // Gives a second replacement a turn in which it would show.
  await Promise.resolve();
  expect([starts, channels.status().a?.state]).toEqual([3, 'needs_auth']);
  // Here recheck gives the refused account another start, the fourth, while Kick runs on
  // untouched.
  channels.recheck();
  expect([starts, open.size]).toEqual([4, 2]);
});
