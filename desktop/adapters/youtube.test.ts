import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { viewerId } from '../../test/services/youtube.ts';
import { followYoutube } from '../../test/youtubeChat.ts';
import { createYoutubeAdapter } from './youtube.ts';

let followed: ReturnType<typeof followYoutube>;
/**
 * Shared by the whole file and not reset between tests, so what is sent to the second account
 * stays in `sent`.
 */
const other = { liveChatId: 'chat-other', sent: [] as string[] };

beforeEach(() => {
  // Comes before `followYoutube()`, so that timers it sets are fake ones too.
  vi.useFakeTimers();
  followed = followYoutube();
});
afterEach(() => followed.end());

function adapterOf(tokens: object | null = { access_token: 'access-0' }) {
  const adapter = createYoutubeAdapter({
    store: { youtubeAuth: { tokens } } as never,
    chat: followed.youtube,
    auth: followed.auth,
    // Read at each call, so a test can break the sign-in halfway by setting `login.works` to
    // false.
    getAccessToken: async () => (followed.login.works ? 'access-0' : null),
    // Three outcomes: "asleep" throws, "second" has a chat of its own, and any other id answers
    // null.
    async extraAccount(channelId) {
      if (channelId === 'asleep') throw new Error('no working sign-in for Second right now');
      const conn = {
        currentChat: () => other,
        sendMessage: async (text: string) => other.sent.push(text),
      };
      return channelId === 'second' ? { token: 'access-0', conn } : null;
    },
    t: text => text,
  });
  return { ...adapter, mod: adapter.mod!, sendChat: adapter.sendChat! };
}
/**
 * The minute of fake time lets the chat notice the new broadcast before the test goes on.
 */
const goLive = async () => {
  const broadcast = followed.goLive();
  await vi.advanceTimersByTimeAsync(60_000);
  return broadcast;
};

test('each stream has a chat of its own, and none is open before and after it', async () => {
  const openChat = () => adapterOf().openChat!({});
  await vi.advanceTimersByTimeAsync(60_000);
  // An empty text means that surely no chat is open; undefined, as below for the second account,
  // means that it isn't known.
  expect(openChat()).toBe('');
  const broadcast = await goLive();
  expect(openChat()).toBe(followed.youtube.currentChat().liveChatId);
  // Who else streams there isn't known.
  expect(adapterOf().openChat!({ channelId: 'second' })).toBeUndefined();
  broadcast.live = false;
  await vi.advanceTimersByTimeAsync(300_000);
  expect(openChat()).toBe('');
});

test('messages go, viewers go, and a ban of this run can be taken back once', async () => {
  const { mod, sendChat } = adapterOf();
  const broadcast = await goLive();
  const { say, messages } = followed;
  say('Ann', 'hi');
  await sendChat('hello Ann', {});
  await vi.advanceTimersByTimeAsync(10_000);
  // These are the ids as the app shows them. The adapter has to turn them into the API's own
  // before it deletes.
  const [ann, own] = messages.map(({ msgId }) => String(msgId));

  const prepared = await mod.prepare('delete', {});
  await mod.deleteMessage!({ messageId: ann }, prepared);
  expect(broadcast.messages[0]!.deleted).toBe(true);
  // The streamer's own message is refused by YouTube: the viewer of the error gets readable words,
  // and the reason code goes only to the log.
  await expect(mod.deleteMessage!({ messageId: own }, prepared)).rejects.toMatchObject({
    status: 403,
    message: expect.stringContaining('YouTube Studio'),
    logMessage: expect.stringContaining('(modificationNotAllowed)'),
  });

  const viewer = { userId: viewerId('Ann') };
  await mod.ban!(viewer, prepared);
  // 600 seconds are asked for, and 300 arrive, the longest that the adapter sends.
  await mod.timeout!({ ...viewer, durationSec: 600 }, prepared);
  expect(broadcast.bans).toEqual([
    { id: expect.any(String), channelId: viewer.userId, seconds: undefined },
    { id: expect.any(String), channelId: viewer.userId, seconds: 300 },
  ]);
  // The same viewer on another channel is another ban.
  await expect(mod.unban!(viewer, await mod.prepare('unban', { channelId: 'second' }))).rejects.toMatchObject(
    {
      status: 409,
      logMessage: null,
    },
  );
  await mod.unban!(viewer, prepared);
  // The one left is the timeout: only the id of the full ban was remembered, so only that one was
  // lifted.
  expect(broadcast.bans).toHaveLength(1);
  await expect(mod.unban!(viewer, prepared)).rejects.toMatchObject({ status: 409 });
});

test('says why it can’t, and never answers in another channel', async () => {
  const { mod, sendChat } = adapterOf();
  await expect(mod.prepare('ban', {})).rejects.toMatchObject({ status: 400, logMessage: null });
  // Passes without a live chat, unlike the ban above: deleting needs just the message's id.
  await mod.prepare('delete', {});
  followed.login.works = false;
  await expect(mod.prepare('delete', {})).rejects.toMatchObject({ status: 401 });

  await sendChat('to the second', { channelId: 'second' });
  expect(other.sent).toEqual(['to the second']);
  await expect(sendChat('x', { channelId: 'asleep' })).rejects.toThrow('no working sign-in for Second');

  const signedOut = adapterOf(null);
  expect(signedOut.sendBlocked!({})).toMatch(/isn't signed in/);
  await expect(signedOut.sendChat('x', {})).rejects.toThrow('youtube not authorized');
  await expect(signedOut.mod.prepare('delete', {})).rejects.toMatchObject({ status: 401 });
});
