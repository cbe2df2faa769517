/*
 * Posts chat messages through a started hub whose platforms are small fakes, and compares the
 * answer to the caller, what reached the fake, and what the log kept. Each test gets its own hub
 * from a shared helper, and the hook stops it afterwards. Limits of one message in 600 seconds
 * keep the second one waiting for as long as a test runs, so that queueing, dropping and taking
 * back show without a fake clock.
 */
import { afterEach, expect, it } from 'vitest';
import { line, startHub } from '../../../test/hub.ts';
import type { SendMeta } from '../../platforms/index.ts';

/**
 * Kept outside the tests, so that the hook can stop the hub even when a test fails halfway.
 */
let running: Awaited<ReturnType<typeof startHub>> | undefined;
afterEach(async () => {
  await running?.stop();
  running = undefined;
});

async function start() {
  running = await startHub();
  const { hub, store } = running;
  // With the words "ours" the check for filtered words is skipped, and without a kind a message
  // counts as typed by hand.
  const postChat = (platform: string, text: string, meta: Partial<SendMeta> = {}) =>
    hub.postChat(platform, text, { words: 'ours', ...meta });
  const sent: [string, object][] = [];
  // A test changes this while the hub runs. What `answers` throws fails the sending, and leaves
  // nothing in `sent`.
  const state = { signedIn: true, answers: (_text: string) => {} };
  hub.platforms.register({
    id: 'twitch',
    sendBlocked: () => (state.signedIn ? '' : 'Sign in first.'),
    async sendChat(text, meta) {
      state.answers(text);
      sent.push([text, meta]);
    },
  });
  return { hub, postChat, bot: store.settings.sendaroBot, sent, state, log: hub.outbound.chatEvents.all };
}

it('says why a message can’t go out, logs it, and takes nobody’s turn for it', async () => {
  const { postChat, bot, sent, state, log } = await start();
  expect(await postChat('twitch', '  \n')).toEqual({ ok: false, error: 'empty text' });
  expect(log()).toEqual([]);

  expect(await postChat('tiktok', 'hi')).toEqual({
    ok: false,
    error: 'TikTok gives apps no supported way to post in live chat.',
    unsupported: true,
  });
  // Nothing refuses this one beforehand: it fails in the sending itself, once it has had its turn.
  expect(await postChat('kick', 'hi')).toEqual({
    ok: false,
    error: 'no chat-send implementation for kick',
  });
  // A plain lookup of this key would find the object's prototype, and take the platform for
  // switched on.
  expect(await postChat('__proto__', 'hi')).toEqual({ ok: false, error: 'platform __proto__ disabled' });

  // The first goes out, the second takes the only place in the queue, and the third is dropped.
  bot.rateLimits.twitch = { maxMessages: 1, perSeconds: 600, queueMax: 1, onDrop: 'newest' };
  expect(await postChat('twitch', 'first')).toEqual({ ok: true });
  // Not awaited, as its turn doesn't come while the test runs.
  void postChat('twitch', 'waits', { kind: 'command' });
  expect(await postChat('twitch', 'too much', { kind: 'command' })).toMatchObject({
    error: 'rate limit: dropped (queue full, max 1)',
  });
  state.signedIn = false;
  const signIn = { ok: false, error: 'Sign in first.', notSignedIn: true };
  expect(await postChat('twitch', 'hi')).toEqual(signIn);
  // A timer would fill the log with it.
  expect(await postChat('twitch', 'hi', { kind: 'timer' })).toEqual(signIn);
  // The sign-in is still missing, but the switch is asked first, so its error is the one given.
  bot.platforms.twitch = false;
  expect(await postChat('twitch', 'hi')).toMatchObject({ error: 'platform twitch disabled' });
  bot.enabled = false;
  expect(await postChat('twitch', 'hi')).toMatchObject({ error: 'chat events disabled' });
  expect(sent.map(([text]) => text)).toEqual(['first']);
  // In order: tiktok, kick, __proto__, the one sent, the one dropped, the missing sign-in, and the
  // two switches. The empty text, the timer and the one still waiting leave no entry.
  expect(log().map(({ ok }) => ok)).toEqual([false, false, false, true, false, false, false, false]);
});

it('takes back what still waits when its viewer is removed, or its stream is over', async () => {
  const { hub, postChat, bot, log } = await start();
  const sent: string[] = [];
  let chat = '';
  hub.platforms.register({
    id: 'youtube',
    // An empty string means that no chat is open, which refuses whatever wasn't typed by hand
    // before it takes a turn.
    openChat: () => chat,
    async sendChat(text) {
      sent.push(text);
      if (!chat) throw new Error('no active live chat');
    },
  });
  const NOT_OPEN = { ok: false, error: 'no active live chat', notOpen: true };
  expect(await postChat('youtube', 'hi', { kind: 'action' })).toEqual(NOT_OPEN);
  expect(log()).toEqual([]);

  chat = 'tonight';
  bot.rateLimits.youtube = { maxMessages: 1, perSeconds: 600, queueMax: 0, onDrop: 'newest' };
  await postChat('youtube', 'first');
  const troll = line({ platform: 'youtube', user: 'Troll', platformUserId: 't' });
  const ask = (text: string, kind: string, viewer = troll, more = {}) =>
    postChat('youtube', text, { kind, words: { viewer }, ...more });
  let isWanted = true;
  const waiting = [
    ask('Welcome, @Troll!', 'greeting'),
    ask('@Troll not here!', 'automod'),
    ask('Live for 2h', 'command', line({ platform: 'youtube', platformUserId: 'a' })),
    ask('Type !enter', 'giveaway', undefined, { isPast: () => !isWanted }),
  ];
  hub.onChat({ kind: 'moderation', platform: 'youtube', userId: 't' });
  isWanted = false;
  // The next one to come finds them out.
  void postChat('youtube', 'and?', { kind: 'command' });
  expect(await Promise.all([waiting[0], waiting[3]])).toMatchObject([{ ok: false }, { ok: false }]);
  // Each waiting message remembers the chat it was meant for: "tonight" is no longer "tomorrow",
  // so it is past.
  chat = 'tomorrow';
  void postChat('youtube', 'good evening');
  expect(await Promise.all([waiting[1], waiting[2]])).toMatchObject([{ ok: false }, { ok: false }]);
  expect(sent).toEqual(['first']);
  expect(log().map(({ text }) => text)).toEqual(['first']);
});

it('says nothing of what still waits once the bot is off, there or everywhere', async () => {
  const { hub, postChat, bot, sent } = await start();
  bot.rateLimits.twitch = { maxMessages: 1, perSeconds: 600, queueMax: 0, onDrop: 'newest' };
  await postChat('twitch', 'first');
  for (const turnOff of [() => (bot.platforms.twitch = false), () => (bot.enabled = false)]) {
    const waiting = postChat('twitch', 'Live for 2h', { kind: 'command' });
    // Neither switch applies to a message with `withoutBot`, so it has to keep its place in the
    // queue.
    const byHand = { kind: 'command', withoutBot: true } as const;
    const others = postChat('twitch', 'Voices: Ann', byHand);
    turnOff();
    hub.outbound.limits.dropPast();
    expect(await waiting).toMatchObject({ ok: false, error: expect.stringContaining('no longer wanted') });
    // The race gives "waits" only as long as the message itself is unsettled.
    expect(await Promise.race([others, 'waits'])).toBe('waits');
    // Both switches go back on, or the second round would be refused before it could wait.
    Object.assign(bot, { enabled: true, platforms: { ...bot.platforms, twitch: true } });
  }
  expect(sent.map(([text]) => text)).toEqual(['first']);
});

it('ends a long line before the word that doesn’t fit', async () => {
  const { hub, postChat, log } = await start();
  const sent: string[] = [];
  hub.platforms.register({ id: 'youtube', sendChat: async text => void sent.push(text) });
  // 37 times five characters and "Merch:" make 191. A space and the link's 24 bring that to 216,
  // too long for YouTube but not for Twitch.
  const words = `${'word '.repeat(37)}Merch:`;
  await postChat('youtube', `${words} https://example.com/shop`);
  await postChat('twitch', `${words} https://example.com/shop`);
  expect(sent).toEqual([words]);
  expect(log().map(({ text }) => text)).toEqual([words, `${words} https://example.com/shop`]);
  // It is one line all the same.
  const copies = [
    line({ platform: 'youtube', text: words }),
    line({ text: `${words} https://example.com/shop` }),
  ];
  for (const copy of copies) hub.onChat(Object.assign(copy, { role: 'broadcaster' }));
  // The echoes differ in length, yet belong together, because the line is looked up by the whole
  // text and not by the shortened one.
  expect(copies[1]).toMatchObject({ echoGroup: copies[0]!.echoGroup, echoPlatforms: ['youtube', 'twitch'] });
});

it('addresses a viewer once whose name begins with an @ itself', async () => {
  const { postChat, sent } = await start();
  await postChat('twitch', 'Welcome, @@ann! 👋');
  expect(sent.map(([text]) => text)).toEqual(['Welcome, @ann! 👋']);
});

it('lets neither a viewer nor a raid take every place in the queue', async () => {
  const { hub, postChat, bot, log } = await start();
  bot.rateLimits.twitch = { maxMessages: 1, perSeconds: 600, queueMax: 5, onDrop: 'newest' };
  await postChat('twitch', 'first');
  const words = { viewer: line({ user: 'Troll', text: '!play' }) };
  for (let count = 0; count < 9; count++)
    void postChat('twitch', 'hi', { kind: 'usage', user: 'Troll', words });
  for (const user of ['Ann', 'Bob', 'Cleo']) void postChat('twitch', 'hi', { kind: 'command', user });
  // The null is the first message, which has no user. Seven of Troll's nine are dropped, so two
  // wait, and the other three viewers fill the five places.
  await expect.poll(() => log().map(({ user }) => user)).toEqual([null, ...Array(7).fill('Troll')]);
  hub.outbound.chatEvents.clear();
  bot.rateLimits.twitch.queueMax = 0;
  let dropped = 0;
  for (const kind of ['greeting', 'automod']) {
    for (let raider = 0; raider < 9; raider++) void postChat('twitch', 'Hi', { kind }).then(() => dropped++);
  }
  // Twelve of the eighteen are dropped, so six still wait. Drops of these two kinds are answered
  // but not logged.
  await expect.poll(() => dropped).toBe(12);
  expect(log()).toEqual([]);
});

it('knows the echo of what the app posted by itself, even before the platform has answered', async () => {
  const { hub, postChat, sent, state, log } = await start();
  const echoes: unknown[] = [];
  // The echo comes in while the sending is still under way, so the text must be noted before it is
  // sent.
  state.answers = text => {
    const viewer = line({ text, user: 'Troll' });
    const echo = line({ text, user: 'Streamer', role: 'broadcaster' });
    for (const message of [viewer, echo]) hub.onChat(message);
    expect(viewer.automatedEcho).toBe(false);
    echoes.push(echo.automatedEcho);
    if (text === 'broken') throw new Error('Twitch said no');
  };
  const meta = { kind: 'command', user: 'Ann', channelId: 'c1' };
  expect(await postChat('twitch', ' Live for 2h ', meta)).toEqual({ ok: true });
  expect(await postChat('twitch', 'typed by hand')).toEqual({ ok: true });
  expect(await postChat('twitch', 'broken')).toEqual({ ok: false, error: 'Twitch said no' });
  // Only the command counts as automated: the other two have no kind, and so pass for typed.
  expect(echoes).toEqual([true, false, false]);
  expect(sent[0]).toEqual(['Live for 2h', { words: 'ours', ...meta }]);
  expect(log()[0]).toMatchObject({ id: 1, platform: 'twitch', user: 'Ann', kind: 'command', ok: true });
  expect(log()[2]).toMatchObject({ user: null, kind: 'manual', ok: false, error: 'Twitch said no' });

  for (const kind of ['timer', 'greeting', 'command']) {
    expect(await postChat('tiktok', 'hi', { kind })).toMatchObject({ ok: false, unsupported: true });
  }
  expect(log()).toHaveLength(3);
});

it('answers each viewer with a line of their own, where another chat has just had the same one', async () => {
  const { hub, postChat } = await start();
  const chats = ['twitch', 'kick'] as const;
  const groups: (string | undefined)[] = [];
  for (const id of chats) {
    hub.platforms.register({
      id,
      async sendChat(text) {
        const echo = { ...line({ text, user: 'Streamer', role: 'broadcaster' }), platform: id };
        hub.onChat(echo);
        groups.push(echo.echoGroup);
      },
    });
  }
  const answer = (viewer: ReturnType<typeof line>, to: string) =>
    postChat(to, 'Live for 2h', { kind: 'command', user: viewer.user, words: { viewer } });
  // Two viewers of the same name on different platforms: the asker is told apart by platform and
  // name together.
  const [ann, ben] = chats.map(platform => ({ ...line({ text: '!uptime', user: 'Ann' }), platform }));
  await answer(ann!, 'twitch');
  await answer(ben!, 'kick');
  // What the streamer asks in all chats is answered in each of them.
  const typed = line({ text: '!uptime', user: 'Streamer' });
  for (const chat of chats) await answer(typed, chat);
  // Each group becomes the place where it first appears: 0 and 1 are separate lines, and the two
  // answers to the streamer share the third.
  expect(groups.map(group => groups.indexOf(group))).toEqual([0, 1, 2, 2]);
});
