/*
 * Sends chat lines and platform events through a running hub and checks what comes out: the frames
 * that pages get, the calls that features receive, and what the ring and the settings keep. A test
 * starts its own hub, plugs in fake features with use or extra steps with join, and then feeds
 * messages to onChat. Pages get their frames later, so a test waits with page.got for the number
 * of chat frames it expects before it looks at the rest. Messages that must not be shown are
 * therefore sent before one that is, or left out of that number.
 */
import { expect, it, vi } from 'vitest';
import { event, line, hubForTest as start } from '../../../test/hub.ts';
import { END, type HubFeatures } from '../index.ts';

/** Every consumer notes what reached it. */
function consumers() {
  // One list for all consumers, so that a single comparison shows who was reached and who was
  // passed over.
  const reached: string[] = [];
  // Events are noted by their type and chat lines, which have none, by their text: "actions
  // cheer", "speech hi".
  const note =
    (name: string) =>
    ({ type, text }: { type?: unknown; text?: unknown }) =>
      void reached.push(`${name} ${type ?? text}`);
  const features = {
    actions: { processMessage: note('actions'), manualFire() {}, processTtsSpeechEvent: () => 0 },
    timers: { processEvent: note('timers') },
    goals: { processEvent: note('goals'), setViewerCount() {} },
    polls: { processChat: note('polls'), onTwitchEvent() {} },
    labels: { processEvent: note('labels') },
    speech: {
      noteChat() {},
      // Has to leave every line unhandled: a line that a command has handled isn't read aloud, and
      // speech would note nothing.
      processCommand: () => ({ handled: false }),
      read: note('speech'),
      notePageClosed() {},
    },
  } satisfies Partial<HubFeatures>;
  // Reading empties the list, so that a second call tells only what came since. Sorting keeps the
  // expectations free of the order in which consumers run.
  return { features, reached: () => reached.splice(0).sort() };
}

it('shows every message to every page and every feature, whatever breaks or hangs beside them', async () => {
  const { hub, openPage, openStuckPage, fails } = await start();
  const { features, reached } = consumers();
  const broken = () => {
    throw new Error('broken');
  };
  // Stays open until the end of the test, so that the other pages have to get all their lines
  // beside it.
  const stuck = await openStuckPage();
  const pages = [await openPage(), await openPage('obs=1'), await openPage(null)];
  // Most of these throw at once, while the trigger returns a rejected promise. Both kinds of
  // failure must end up in the log under the name of their step.
  hub.use({
    ...features,
    viewerMetrics: { getUser: broken, isNewcomer: broken, getDefaultChannel: broken },
    moderation: { checkAutoMod: broken, checkAiMod: broken, resolveAiAction: broken, apply: broken },
    triggers: { processMessage: async () => broken() },
  });
  hub.join('analytics', { chatSteps: { metrics: broken, 'stream-analytics': broken, 'chat-log': broken } });
  for (let index = 0; index < 5000; index++) hub.onChat(line({ text: `line ${index}` }));
  for (const page of pages) {
    await page.got('chat', 5000);
    // Numbers start at 1 and follow the order of sending, so that a lost, doubled or swapped line
    // would show here.
    expect(page.of('chat').map(({ message }) => message._serverMsgId)).toEqual(
      Array.from({ length: 5000 }, (_, index) => index + 1),
    );
  }
  const steps = ['first-timer', 'metrics', 'stream-analytics', 'chat-log', 'bot/automod', 'triggers'];
  // A step can fail again with each line, so only the distinct failures are compared.
  expect(new Set(fails)).toEqual(new Set(steps.map(step => `chat ${step}: broken`)));
  // Six consumers note each line exactly once, which makes 30,000 entries.
  expect(reached()).toHaveLength(6 * 5000);
  const late = await openPage();
  expect(late.config.recentChat).toHaveLength(200);
  expect(late.config.recentChat?.[0]).toMatchObject({ text: 'line 4800' });
  expect(late.config.recentChatAfter).toBe(4800);
  hub.clearRecentChat();
  // A page that was away keeps none of its rows.
  expect((await openPage()).config).toMatchObject({ recentChat: [], recentChatAfter: 0 });
  stuck.destroy();
});

it('ends the road of what is no message for everyone', async () => {
  const { hub, openPage } = await start();
  const { features, reached } = consumers();
  hub.use(features);
  const page = await openPage();
  hub.onChat({ kind: 'moderation', platform: 'twitch', msgId: 'm1', userId: 'u1' });
  hub.onChat({ kind: 'moderation', platform: 'kick', all: true });
  hub.onChat(event('follow', { platform: 'kick', anonymous: true }));
  hub.onChat(event('cheer', { bits: 5, simulated: true }));
  // The cheer went in last and is the only one shown, so once it is there the three before it have
  // been dealt with.
  await page.got('chat');
  expect(page.of('chatRemove')).toEqual([
    { type: 'chatRemove', platform: 'twitch', msgId: 'm1', userId: 'u1', all: false },
    { type: 'chatRemove', platform: 'kick', msgId: null, userId: null, all: true },
  ]);
  expect(page.of('chat')).toHaveLength(1);
  // A test moves none of the streamer's own numbers.
  expect(reached()).toEqual(['actions cheer', 'goals follow', 'polls cheer', 'speech cheer']);
  // The removals end before the ring and leave nothing in it. The nameless follow is kept, but its
  // road ends before messages get their number.
  expect(hub.chatRing().map(({ type, _serverMsgId }) => [type, _serverMsgId])).toEqual([
    ['follow', undefined],
    ['cheer', 1],
  ]);
});

it('greets a viewer without a history once', async () => {
  // With an empty template the built-in greeting is used, as the posted text below shows.
  const greetings = { enabled: true, firstTime: { enabled: true, template: '' } };
  const { hub, store, openPage } = await start({ settings: { sendaroBot: { enabled: true, greetings } } });
  const posted = vi.fn(async () => ({ ok: true }));
  hub.use({
    viewerMetrics: {
      getDefaultChannel: () => '',
      getUser: () => null,
      // Only viewer 7 has a history; anybody else counts as a newcomer.
      isNewcomer: (_, viewer) => viewer !== '7',
    },
    bot: {
      matchesAny: () => false,
      render: async (template: string) => template,
    } as Partial<HubFeatures['bot']> as HubFeatures['bot'],
    postChat: posted,
  });
  const page = await openPage();
  // Neither a test line nor an event uses up the first time: the flag goes to the third message.
  // "NEW" is the same viewer again, since upper and lower case don't matter.
  hub.onChat(line({ user: 'New', simulated: true }));
  hub.onChat(event('follow', { user: 'New' }));
  hub.onChat(line({ user: 'New' }));
  hub.onChat(line({ user: 'NEW' }));
  hub.onChat(line({ user: 'Regular', userId: '7' }));
  store.settings.sendaroBot.greetings.platforms = { kick: false };
  // Viewers are told apart by platform, so this one is flagged as new once more, but greetings are
  // off for Kick and nothing is posted.
  hub.onChat(line({ user: 'New', platform: 'kick' }));
  await page.got('chat', 6);
  expect(page.of('chat').map(({ message }) => message.firstTimeChatter ?? false)).toEqual([
    false,
    false,
    true,
    false,
    false,
    true,
  ]);
  const meta = { kind: 'greeting', user: 'New', channelId: '' };
  expect(posted.mock.calls).toEqual([['twitch', 'Welcome, @{user}! 👋', meta]]);
});

it('takes a line off before any page sees it, and lets a warned one stand', async () => {
  const { hub, openPage } = await start({ settings: { sendaroBot: { autoMod: { ai: { enabled: true } } } } });
  const apply = vi.fn();
  const verdict = { rule: 'words', ruleLabel: 'banned words', timeoutSec: 60, warn: null } as const;
  hub.use({
    cloudBot: { covers: platform => platform === 'kick' },
    moderation: {
      // Any text that starts with "bad" gets a timeout and any other a warning, so "sly" is warned
      // by the word rules before the model judges it.
      checkAutoMod: ({ text }) => ({
        ...verdict,
        action: String(text).startsWith('bad') ? 'timeout' : 'warn',
      }),
      checkAiMod: async ({ text }) => ({ flagged: text === 'sly', category: 'hate', reason: 'r' }),
      resolveAiAction: () => ({ ...verdict, action: 'ban' }),
      apply,
    },
  });
  const page = await openPage();
  for (const text of ['bad', 'rude', 'sly']) hub.onChat(line({ text }));
  // There the account's own bot decides.
  hub.onChat(line({ text: 'bad too', platform: 'kick' }));
  await page.got('chat', 3);
  expect(page.of('chat').map(({ message }) => message.text)).toEqual(['rude', 'sly', 'bad too']);
  // The ban comes last because the model answers only after the line has been shown. Its category
  // and reason go along, which the word rules don't have.
  expect(apply.mock.calls.map(([{ action }, { text }, extra]) => [action, text, extra])).toEqual([
    ['timeout', 'bad', undefined],
    ['warn', 'rude', undefined],
    ['warn', 'sly', undefined],
    ['ban', 'sly', { aiCategory: 'hate', aiReason: 'r' }],
  ]);
  // The ring is filled before moderation, so that it holds "bad" too, which no page saw.
  expect(hub.chatRing()).toHaveLength(4);
});

it('never reads a command aloud, whoever answers it', async () => {
  const { hub, openPage } = await start({ settings: { nativeTts: { commands: { replyInChat: true } } } });
  const { features, reached } = consumers();
  const posted = vi.fn(async () => ({ ok: true }));
  const sendChat = vi.fn(async () => {});
  hub.use({
    ...features,
    speech: {
      ...features.speech,
      // The reply is there for any text, but only "!voice" counts as handled.
      processCommand: ({ text }) => ({ handled: text === '!voice', reply: 'Your voice is Anna.' }),
    },
    bot: {
      onMessage() {},
      noteChat() {},
      matchesAny: ({ text }) => text === '!uptime',
      processCommand: async () => ({ handled: true, reply: '2 hours' }),
    } as Partial<HubFeatures['bot']> as HubFeatures['bot'],
    cloudBot: { covers: platform => platform === 'kick' },
    postChat: posted,
    twitch: { sendChat } as Partial<HubFeatures['twitch']> as HubFeatures['twitch'],
  });
  // Gives END for "!play" and false for the rest. Only END stops the road, and since showing comes
  // earlier, the line still reaches the page.
  hub.join('music', { chatSteps: { music: ({ text }) => text === '!play' && END } });
  const page = await openPage();
  for (const text of ['!voice', '!uptime', '!play', 'hi']) hub.onChat(line({ text }));
  hub.onChat(line({ text: '!voice', platform: 'youtube' }));
  hub.onChat(line({ text: '!uptime', platform: 'kick' }));
  await page.got('chat', 6);
  // Even "!uptime" on Kick stays silent, though the account's own bot answers it there and nothing
  // is posted from here.
  expect(reached().filter(entry => entry.startsWith('speech'))).toEqual(['speech hi']);
  expect(posted.mock.calls).toEqual([
    ['twitch', '2 hours', { kind: 'command', user: 'Alice', channelId: '' }],
  ]);
  // Both "!voice" lines get a reply on the page, but only the Twitch one is sent to the chat
  // through this call.
  expect(sendChat.mock.calls).toEqual([['Your voice is Anna.', '']]);
  expect(page.of('tts:commandReply').map(({ platform }) => platform)).toEqual(['twitch', 'youtube']);
  // The reply comes back from Twitch as a line of the streamer.
  const echo = line({ text: 'Your voice is Anna.' });
  // The tag is set on the message object itself before onChat returns, so no page has to be
  // awaited.
  hub.onChat(echo);
  expect(echo.automatedEcho).toBe(true);
});

it('collects the titles of redeemed rewards, and survives a save that fails', async () => {
  // Makes 199 titles, one short of the 200 at which no more are taken.
  const redeemTitlesSeen = ['Hydrate', ...Array.from({ length: 198 }, (_, index) => `z${index}`)];
  const { hub, store, openPage, fails } = await start({ settings: { redeemTitlesSeen } });
  const page = await openPage();
  const redeem = (rewardTitle: string) => hub.onChat(event('reward', { rewardTitle }));
  // Known already once trimmed and compared without case. The blank title is passed over, "Ask me"
  // becomes the 200th and goes to the front, and the last finds the list full.
  redeem(' HYDRATE ');
  redeem('  ');
  redeem(' Ask me ');
  redeem('One too many');
  expect(store.settings.redeemTitlesSeen.slice(0, 3)).toEqual(['Ask me', 'Hydrate', 'z0']);
  await page.got('chat', 4);
  // Of the four redemptions only one changed the list, so pages hear of the settings once.
  expect(page.of('settings')).toHaveLength(1);

  // Emptied, or the full list would turn "Lost" away before a save is tried.
  store.settings.redeemTitlesSeen = [];
  store.updateSettings = () => {
    throw new Error('disk full');
  };
  redeem('Lost');
  await page.got('chat', 5);
  expect(fails).toEqual(['chat redeem-discovery: disk full']);
});

it('starts the custom scenes that a message triggers', async () => {
  // The cast lets a scene have just the fields that matter for triggering.
  const scene = (id: string, trigger?: object) => ({ id, trigger }) as never;
  const { hub, openPage } = await start({
    settings: {
      customScenes: {
        scenes: [
          scene('gift', { type: 'gift' }),
          scene('kick-follow', { type: 'follow', platform: 'kick' }),
          scene('hype', { type: 'chat_command', platform: '*', chatCommand: ' !Hype' }),
          scene('blank', { type: 'chat_command', chatCommand: '  ' }),
          scene('manual', { type: 'manual' }),
          scene('none'),
        ],
      },
    },
  });
  const page = await openPage();
  hub.onChat(event('gift', { platform: 'tiktok', giftName: 'Rose', value: '5x Rose' }));
  hub.onChat(event('gift_sub'));
  hub.onChat(event('follow'));
  hub.onChat(event('follow', { platform: 'kick' }));
  hub.onChat(line({ text: ' !HYPE train' }));
  hub.onChat(line({ text: 'hello' }));
  await page.got('chat', 6);
  const plays = page.of('customScenePlay');
  // A gifted subscription starts the gift scene as well, and the follow from another platform
  // starts nothing. The command is matched trimmed and without case, with words after it allowed;
  // a blank command doesn't match "hello".
  expect(plays.map(({ sceneId }) => sceneId)).toEqual(['gift', 'gift', 'kick-follow', 'hype']);
  expect(plays[0]!.eventContext).toEqual({
    user: 'Alice',
    platform: 'tiktok',
    avatarUrl: null,
    eventType: 'gift',
    value: '5x Rose',
    giftName: 'Rose',
  });
  // The gift scene plays twice, and each play still has an id of its own.
  expect(new Set(plays.map(({ playId }) => playId)).size).toBe(4);
});

it('says which of the streamer’s accounts a message came from', async () => {
  const { hub, store } = await start();
  // The display name is empty, so the login is used instead.
  store.twitchAuth.user = { user_id: '1', display_name: '', login: 'me' };
  store.twitchAuth.tokens = { access_token: 'x', fromAccount: 'conn-1' };
  store.connections.kick.channel = 'typed';
  const stamped = (message: ReturnType<typeof line>) => {
    // Stamping writes to the message itself, and it is done when onChat returns.
    hub.onChat(message);
    return [message.channelId, message.channelName];
  };
  expect(stamped(line())).toEqual(['conn-1', 'me']);
  // Nobody is signed in here, so the id is empty and the typed channel gives the name.
  expect(stamped(line({ platform: 'kick' }))).toEqual(['', 'typed']);
  expect(stamped(line({ platform: 'tiktok' }))).toEqual([undefined, undefined]);
  // An empty name counts as a stamp too: only an undefined one is filled in, and so "conn-2"
  // stays.
  expect(stamped(line({ channelId: 'conn-2', channelName: '' }))).toEqual(['conn-2', '']);
});
