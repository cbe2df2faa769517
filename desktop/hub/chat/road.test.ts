/*
 * Sends messages through a started hub and checks what pages, features and the chat memory get
 * from them. A test joins functions under the names of steps on the road, calls `hub.onChat`, and
 * reads what those functions noted. The steps run before `onChat` returns, so their notes and the
 * changed message can be read at once, while a page gets its messages over a connection and has to
 * be awaited with `page.got`. Messages are changed in place, which is why several tests look at
 * the very object that they passed in.
 */
import { expect, it } from 'vitest';
import { event, line, hubForTest as start } from '../../../test/hub.ts';
import { createInstagramAdapter } from '../../adapters/instagram.ts';
import { createKickAdapter } from '../../adapters/kick.ts';
import { createTiktokAdapter } from '../../adapters/tiktok.ts';
import { createTwitchAdapter } from '../../adapters/twitch.ts';
import { CHAT_ROAD } from '../../server/wiring/chatRoad.ts';
import { END } from '../index.ts';

/** Steps behind the moment when pages see a message, each of which notes what reached it. */
function consumers() {
  const reached: string[] = [];
  // The type goes before the text, so a cheer is noted as "goals cheer" and a line without a type
  // by its words.
  const note =
    (name: string) =>
    ({ type, text }: { type?: unknown; text?: unknown }) =>
      void reached.push(`${name} ${type ?? text}`);
  const names = ['actions', 'timers', 'goals', 'polls', 'labels', 'speech'];
  const chatSteps = Object.fromEntries(names.map(name => [name, note(name)]));
  // Reading empties the list, so that a later call tells only what came since. It is sorted
  // because the order of the steps is not what these tests judge.
  return { chatSteps, reached: () => reached.splice(0).sort(), note };
}

/** Each platform tells by itself whose account is the streamer's there. */
async function startWithPlatforms() {
  const started = await start();
  const { hub, store } = started;
  const adapters = [createTwitchAdapter, createKickAdapter, createTiktokAdapter, createInstagramAdapter];
  // The adapters share the store with the test, which signs accounts in only after this. They must
  // therefore look into the store when a message comes, not when they are created.
  for (const create of adapters) hub.platforms.register(create({ store } as never));
  return started;
}

it('shows every message to every page and every feature, whatever breaks or hangs beside them', async () => {
  const { hub, openPage, openStuckPage, fails } = await start();
  const { chatSteps, reached } = consumers();
  const broken = () => {
    throw new Error('broken');
  };
  const stuck = await openStuckPage();
  const pages = [await openPage(), await openPage('obs=1'), await openPage(null)];
  // Steps that throw while a message passes. `webhook-triggers` below rejects a promise instead,
  // and the `shown` listener fails outside the road, so each way of failing is tried.
  const steps = ['first-timer', 'metrics', 'stream-analytics', 'bot/automod'];
  hub.join('features', { chatSteps });
  hub.join('broken', {
    chatSteps: {
      ...Object.fromEntries(steps.map(step => [step, broken])),
      'webhook-triggers': async () => broken(),
    },
    on: { shown: broken },
  });
  // All in one go, with no pause in which a page could catch up.
  for (let index = 0; index < 5000; index++) hub.onChat(line({ text: `line ${index}` }));
  for (const page of pages) {
    await page.got('chat', 5000);
    // Exactly 1 to 5000 in this order: no line is lost, doubled or out of turn on any of the three
    // pages.
    expect(page.of('chat').map(({ message }) => message._serverMsgId)).toEqual(
      Array.from({ length: 5000 }, (_, index) => index + 1),
    );
  }
  // Compared as sets, because each step breaks again with every line and only the names in the log
  // matter.
  expect(new Set(fails)).toEqual(
    new Set([...[...steps, 'webhook-triggers'].map(step => `chat ${step}: broken`), 'broken shown: broken']),
  );
  // Six consumers with 5000 lines each make 30000 notes, though broken steps ran on the same road.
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
  const { chatSteps, reached, note } = consumers();
  // The anonymous follow is told under its own moment instead of going down the road, so it needs
  // a listener of its own.
  hub.join('features', { chatSteps, on: { namelessFollow: note('nameless') } });
  const page = await openPage();
  hub.onChat({ kind: 'moderation', platform: 'twitch', msgId: 'm1', userId: 'u1' });
  hub.onChat({ kind: 'moderation', platform: 'kick', all: true });
  hub.onChat(event('follow', { platform: 'kick', anonymous: true }));
  hub.onChat(event('cheer', { bits: 5, simulated: true }));
  await page.got('chat');
  // Fields that the platform left out arrive as null or false, so that a page always gets the same
  // shape.
  expect(page.of('chatRemove')).toEqual([
    { type: 'chatRemove', platform: 'twitch', msgId: 'm1', userId: 'u1', all: false },
    { type: 'chatRemove', platform: 'kick', msgId: null, userId: null, all: true },
  ]);
  expect(page.of('chat')).toHaveLength(1);
  // Without the cheer only the nameless follow is left: neither the removals nor the follow got to
  // any of the six steps.
  expect(reached().filter(entry => !entry.endsWith('cheer'))).toEqual(['nameless follow']);
  // The ring takes a message before it has a number. The follow ended before it was shown and
  // stays without one, so the cheer gets number 1. Removals do not enter the ring at all.
  expect(hub.chatRing().map(({ type, _serverMsgId }) => [type, _serverMsgId])).toEqual([
    ['follow', undefined],
    ['cheer', 1],
  ]);
});

it('shows what was written to another streamer in a shared chat, and does nothing else with it', async () => {
  const { hub, openPage } = await start();
  const acted: unknown[] = [];
  const own = ['unseen', 'channel', 'normalize', 'removal', 'ring', 'foreign', 'follow', 'chat-in'];
  // Taken from the real road, so a step added there later is checked here as well unless it is
  // listed as one of the exceptions.
  const features = CHAT_ROAD.filter(name => ![...own, 'audience', 'commands', 'echo', 'show'].includes(name));
  hub.join('features', {
    chatSteps: Object.fromEntries(features.map(name => [name, ({ text }) => void acted.push(text)])),
  });
  const page = await openPage();
  const foreign = { sourceChannelId: '200', sourceChannelName: 'Neighbour', msgId: 'm1' };
  hub.onChat(line({ text: '!points', ...foreign }));
  hub.onChat(line({ text: 'mine' }));
  await page.got('chat', 2);
  expect(page.of('chat')[0]?.message).toMatchObject({ text: '!points', sourceChannelName: 'Neighbour' });
  // Every joined step notes the text, so a single one that let the neighbour's "!points" through
  // would add it to the set.
  expect(new Set(acted)).toEqual(new Set(['mine']));
  // What a moderator removes still goes.
  hub.onChat({ kind: 'moderation', platform: 'twitch', msgId: 'm1' });
  // A page opened now is given the remembered lines, from which the removal of `m1` took the
  // neighbour's.
  expect((await openPage()).config.recentChat?.map(({ text }) => text)).toEqual(['mine']);
});

it('takes a line off before any page sees it', async () => {
  const { hub, openPage } = await start();
  // For any other text this answers false, which is not `END`, and the line goes on.
  hub.join('moderation', { chatSteps: { 'bot/automod': ({ text }) => text === 'bad' && END } });
  const page = await openPage();
  for (const text of ['bad', 'good']) hub.onChat(line({ text }));
  await page.got('chat');
  expect(page.of('chat').map(({ message }) => message.text)).toEqual(['good']);
  // The ring stands before moderation on the road, so it holds the line that was taken off, too.
  expect(hub.chatRing()).toHaveLength(2);
});

it('answers to no command that came with an event and was taken off', async () => {
  const { hub } = await start();
  const called: unknown[] = [];
  hub.join('moderation', {
    chatSteps: {
      'bot/automod'(message) {
        // Empties the text but lets the event go on. The command was read before this step, so the
        // call has to be dropped although the resub itself still counts.
        if (message.text === '!voice bad') message.text = '';
      },
    },
  });
  hub.join('speech', {
    commands: () => [{ id: 'voice', words: ['!voice'] }],
    chatSteps: {
      'native-tts': (_, said) => void called.push(said.calls('speech').map(call => call.argument)),
    },
  });
  for (const text of ['!voice good', '!voice bad']) hub.onChat(event('resub', { text }));
  // The resub that kept its text calls with "good", the emptied one calls nothing. Taking the
  // notes out leaves the list empty for the cheers below.
  expect(called.splice(0)).toEqual([['good'], []]);

  // Whoever cheers says it in chat, too.
  hub.onChat(event('cheer', { text: '!voice good' }));
  // The same cheer arrives as an event and as a chat line with bits. Only the line may call the
  // command, or it would be answered twice.
  hub.onChat(line({ text: '!voice good', bits: 100 }));
  expect(called).toEqual([[], ['good']]);
});

it('judges, shows and compares nothing that nobody sees', async () => {
  const { hub, openPage } = await start();
  const judged: unknown[] = [];
  hub.join('moderation', {
    chatSteps: { 'bot/automod': ({ user, text }) => void judged.push([user, text]) },
  });
  const page = await openPage();
  // Invisible characters stand inside the word and at its end. Only they go: the blank before the
  // last one stays, which leaves "bad " with four characters.
  const text = 'b\u200Bad \u{E0000}';
  hub.onChat(line({ user: 'A\u00ADnn', text, fragments: [{ type: 'text', text }] }));
  // The joiner inside this emoji is invisible as well but holds its parts together, so it must
  // stay. A name made of nothing but such a character is kept, too.
  hub.onChat(line({ user: '\u3164', text: '👩🏽‍💻' }));
  // Names are cut to 100 characters.
  hub.onChat(line({ user: 'x'.repeat(10_000), text: 'long' }));
  await page.got('chat', 3);
  expect(judged).toEqual([
    ['Ann', 'bad '],
    ['\u3164', '👩🏽‍💻'],
    ['x'.repeat(100), 'long'],
  ]);
  expect(page.of('chat')[0]?.message.fragments).toEqual([{ type: 'text', text: 'bad ' }]);
});

it('hands a command for several chats to each feature once, from a chat where it works', async () => {
  const { hub, store } = await startWithPlatforms();
  store.kickAuth.user = { userId: '2', name: 'Me', avatarUrl: '' };
  store.twitchAuth.user = { user_id: '1', display_name: 'Me', login: 'me' };
  const called: unknown[] = [];
  const onTwitch = (chat: string) => chat === 'twitch';
  const join = (name: string, step: string, more = {}) =>
    hub.join(name, {
      // Both features claim the same word, so each needs its own answer to which copy it takes.
      commands: () => [{ id: 'clip', words: ['!clip'], ...more }],
      chatSteps: {
        [step]: ({ platform }, said) =>
          void called.push(...said.calls(name).map(() => `${name} ${platform}`)),
      },
    });
  join('bot', 'bot/command', { worksOn: onTwitch });
  join('widgets', 'scenes');
  const read: unknown[] = [];
  hub.join('speech', {
    chatSteps: { speech: message => void read.push(hub.isFirst(message, 'speech')) },
  });
  const { lineFor, note } = hub.outbound.echoes;
  // The Kick copy comes first. `widgets` works everywhere and takes that one, while `bot` works on
  // Twitch alone and has to wait for the second.
  const copies = [line({ platform: 'kick', userId: '2' }), line({ userId: '1' })];
  const sent = copies.map(({ platform }) => lineFor(platform, '!clip', { isTyped: true }));
  for (const [index, copy] of copies.entries()) {
    note(copy.platform, '!clip', sent[index]);
    hub.onChat(Object.assign(copy, { text: '!clip' }));
  }
  expect(called).toEqual(['widgets kick', 'bot twitch']);
  // Without a command of its own, speech can still ask which copy is the first, and so reads the
  // line once.
  expect(read).toEqual([true, false]);
});

it('says which of the streamer’s accounts a message came from', async () => {
  const { hub, store } = await startWithPlatforms();
  // With an empty display name the login is used, hence "me" below.
  store.twitchAuth.user = { user_id: '1', display_name: '', login: 'me' };
  store.twitchAuth.tokens = { access_token: 'x', fromAccount: 'conn-1' };
  // Nobody is signed in to Kick, so the typed channel gives the name and the id stays empty.
  store.connections.kick.channel = 'typed';
  const stamped = (message: ReturnType<typeof line>) => {
    hub.onChat(message);
    return [message.channelId, message.channelName];
  };
  expect(stamped(line())).toEqual(['conn-1', 'me']);
  expect(stamped(line({ platform: 'kick' }))).toEqual(['', 'typed']);
  expect(stamped(line({ platform: 'tiktok' }))).toEqual([undefined, undefined]);
  // What already carries a channel keeps it, even with an empty name.
  expect(stamped(line({ channelId: 'conn-2', channelName: '' }))).toEqual(['conn-2', '']);
});

it('knows the streamer on every account, and nobody by a name that they chose', async () => {
  const { hub, store } = await startWithPlatforms();
  store.twitchAuth.user = { user_id: '1', display_name: 'Me', login: 'me' };
  store.kickAuth.user = { userId: '2', name: 'Me', avatarUrl: '' };
  // Matches the `uniqueId` "me.live" below: the @ and the capitals make no difference.
  store.connections.tiktok.username = '@Me.Live';
  store.instagramAuth.user = { id: '3', username: 'me', fullName: 'Me', avatarUrl: '' };
  const second = { id: 'conn-2', platform: 'twitch', accountId: '12', name: '', login: '', clientId: '' };
  hub.join('account', {
    accounts: {
      account: () => null,
      connector: () => null,
      rows: platform => (platform === 'twitch' ? [second] : []),
      isSwitchedOff: () => false,
      token: async () => null,
    },
  });
  const roles = (lines: Parameters<typeof line>[0][]) =>
    lines.map(fields => {
      // Every line carries the streamer's display name and no role, so a role found afterwards was
      // given on the road.
      const message = line({ user: 'Me', role: null, ...fields });
      hub.onChat(message);
      return message.role;
    });
  const streamer = roles([
    { userId: '1' },
    { userId: '12' },
    { platform: 'kick', userId: '2' },
    { platform: 'tiktok', uniqueId: 'me.live', platformUserId: '9' },
    { platform: 'instagram', userName: 'me' },
  ]);
  expect(streamer).toEqual(streamer.map(() => 'broadcaster'));
  // Ids count on their own platform only: "2" is the streamer on Kick but a stranger on Twitch. A
  // display name proves nothing anywhere.
  const others = roles([
    { userId: '2' },
    { userName: 'me' },
    { platform: 'kick', userId: '1' },
    { platform: 'tiktok', user: 'me.live', uniqueId: 'troll' },
    { platform: 'tiktok', user: 'me.live' },
    { platform: 'instagram', user: 'me' },
    { platform: 'rumble', user: 'me' },
  ]);
  expect(others).toEqual(others.map(() => null));
});

it('takes its own line for its own from the accounts alone that it posts with', async () => {
  const { hub, store } = await startWithPlatforms();
  store.kickAuth.user = { userId: '2', name: 'Me', avatarUrl: '' };
  store.twitchBotAuth.user = { user_id: '3', display_name: 'MyBot', login: 'MyBot' };
  const obeyed: unknown[] = [];
  hub.join('scenes', {
    // Found in the middle of a line, too, so "Troll hugs !endstream" would end the stream if the
    // app's own post were obeyed.
    commands: () => [{ id: 'end', words: ['!endstream'], match: 'anywhere' }],
    chatSteps: { scenes: ({ platform }, said) => void obeyed.push([platform, said.calls('scenes').length]) },
  });
  const isEcho = ([platform, fields]: readonly ['twitch' | 'kick', object]) => {
    const message = line({ platform, text: 'Troll hugs !endstream', ...fields });
    // The same text is noted for each sender, so only the account can decide whether the line is
    // an echo.
    hub.noteAutomatedSend(platform, message.text);
    hub.onChat(message);
    return message.echoGroup !== undefined;
  };
  const ours = [
    ['kick', { userId: '2' }],
    ['twitch', { userName: 'mybot' }],
    ['twitch', { userName: 'sendarogg' }],
  ] as const;
  const others = [
    ['kick', { userId: '9', user: 'Me' }],
    ['kick', { userId: '9', user: 'sendarogg' }],
    ['twitch', { userName: 'troll' }],
  ] as const;
  // The three own lines are tagged and call nothing, while the same words from the other three
  // call the command once each.
  expect([...ours, ...others].map(isEcho)).toEqual([true, true, true, false, false, false]);
  // Posted before a restart, which nobody remembers.
  hub.onChat(line({ platform: 'kick', userId: '2', text: '!endstream', timestamp: 1 }));
  // Nor does any feature answer it.
  expect(obeyed).toEqual([
    ...[...ours, ...others].map(([platform], index) => [platform, index < 3 ? 0 : 1]),
    ['kick', 0],
  ]);
});
