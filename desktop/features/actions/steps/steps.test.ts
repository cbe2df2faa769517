/*
 * Runs steps of many kinds through a whole app and compares the lines they leave in the history
 * with what reached the other side, such as a web server, a fake Twitch or an OBS server. The
 * helper named run saves one action, fires it with a message and hands back the lines of that run.
 * It leaves the notices in a shared variable, which the next run overwrites. The store is shared
 * by several tests too, so whoever changes its actions has to empty them again.
 */
import { expect, test, vi } from 'vitest';
import type { PostChatResult } from '#shared/contract/bot.ts';
import type { Action, ActionStep } from '#shared/settings/actions.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { startActions } from '../../../../test/actions.ts';
import { hubForTest, line } from '../../../../test/hub.ts';
import { startObs } from '../../../../test/services/obs.ts';
import { until } from '../../../../test/until.ts';
import { viewerWords } from '../../../../test/viewerWords.ts';
import { startWebTarget } from '../../../../test/webTarget.ts';
import { type TwitchActions, TwitchRefusal } from '../../../adapters/index.ts';
import { createObsWs } from '../../../connectors/obsWs/index.ts';
import type { PostChat } from '../../../hub/index.ts';
import type { SendMeta } from '../../../platforms/index.ts';
import type { Happening } from '../run.ts';
import { createChatSteps } from './chat.ts';
import { createHttpSteps } from './http.ts';
import { createObsSteps } from './obs.ts';
import { writtenByOthers } from './othersWords.ts';
import { createRewardSteps } from './rewards.ts';
import { createServiceSteps } from './services.ts';
import type { Steps } from './step.ts';
import { createStreamInfoSteps } from './streamInfo.ts';
import { createTwitchSteps } from './twitch.ts';

const web = startWebTarget();
const store = structuredClone(DEFAULTS);

const httpSteps = createHttpSteps({ store });

/**
 * Replaced by every call of run, so what a test expects of it concerns the latest call alone.
 */
let notices: string[];
/** What these steps say when this message sets them off. */
async function run(steps: Steps, todo: Partial<ActionStep> | Partial<ActionStep>[], message: Happening = {}) {
  // Each call gets an app of its own, which is ended before the lines are returned. One step and a
  // list of steps both work, since flat() makes a list of either.
  const app = startActions({ steps });
  app.save({ steps: [todo].flat() });
  app.manualFire('a0', message);
  const [said] = await app.runs(1);
  notices = app.notices;
  await app.end();
  return said;
}
const ask = (step: Partial<ActionStep>, text = '') =>
  run(httpSteps, { type: 'http', ...step }, line({ text }));

test('a viewer changes neither the address nor the structure of a web request', async () => {
  // The part after "!x " has characters that mean something in a path, a query, JSON and a form,
  // so each place has to encode it in its own way.
  const text = '!x ../../"},{&admin=1#';
  await ask({ url: `${web.address}/say/{arg1}?q={text}` }, text);
  // encodeURIComponent leaves dots alone, so ".." would still climb and turn /say/../run into
  // /run. The argument has to vanish instead, which gives /say//run.
  await ask({ url: `${web.address}/say/{arg1}/run` }, '!x ..');
  await ask({ method: 'post', url: web.address, body: '[{"say":"{text}"}]' }, text);
  // With this content type the body is filled in percent-encoded, where the JSON body above gets
  // its quotes escaped.
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
  await ask({ method: 'POST', url: web.address, body: 'say={text}', headers }, text);
  const encoded = encodeURIComponent(text);
  expect(web.asked).toEqual([
    `GET /say/${encodeURIComponent('../../"},{&admin=1#')}?q=${encoded}`,
    'GET /say//run',
    `POST / ${JSON.stringify([{ say: text }])}`,
    `POST / say=${encoded}`,
  ]);
  // Here the text is the address, is the host, or follows straight after the address, where it
  // could carry the host on. Of the three, one request arrives, and it asks for the root.
  for (const url of ['{text}', 'http://{text}/', `${web.address}{text}`]) await ask({ url }, '.evil.test');
  expect(web.asked.slice(4)).toEqual(['GET /']);
});

test('an address that the streamer stored stands as it is', async () => {
  const stored = `${web.address}/hook/a?b=c`;
  const steps = [
    { type: 'set_var', name: 'hook', value: stored },
    { type: 'http', url: '{var.hook}&u={user}' },
  ];
  // The "?" and "=" in the variable stay as they are because the streamer typed them, while the
  // space in the user's name becomes %20.
  const said = await run(httpSteps, steps, { user: 'a b' });
  expect(said?.at(-1)).toBe(`http GET ${stored}&u=a%20b -> 204`);
});

test('sends nothing without its key, which may be for another website', async () => {
  const headers = '{"X-Key": "{key.0123456789ab}"}';
  // The step has to give up before it sends anything: the line, the notice and the empty list of
  // requests are three sides of that.
  expect(await ask({ url: web.address, headers })).toEqual(['http: no key is known for this website']);
  expect(notices).toEqual([expect.stringContaining('type the key again')]);
  expect(web.asked).toEqual([]);
});

test('viewers never choose who gets a key, and may still be named to whoever does', async () => {
  const headers = '{"X-Key": "hush"}';
  const setVar = (name: string, value: string) => ({ id: name, type: 'set_var', name, value });
  // Stores an action that fills variables under the given permission, then runs another one that
  // sends the key. The stored action never runs here: it only shows who could have filled the
  // variables.
  const filled = (fillings: Record<string, string>, permission = 'everyone', url = '{var.lamp}') => {
    const triggers = [{ id: 't', type: 'chat_command', params: {}, permission }];
    const events = Object.entries(fillings).map(([name, value]) => setVar(name, value));
    store.settings.actions.items = [{ id: 'a', name: 'A', triggers, events }];
    // The run sets lamp to the test's own address first, so a refusal comes although the variable
    // holds the right place at that moment.
    return run(httpSteps, [setVar('lamp', web.address), { type: 'http', url, headers }]);
  };
  const lamp = 'http://{arg1}/';
  // The two variables fill each other: the viewer's text gets into last and from there into lamp.
  // The search has to follow that path and still come to an end in the circle.
  const byAnother: Record<string, string> = { lamp: '{var.last}', last: '{var.lamp}{text}' };
  for (const fillings of [{ lamp }, byAnother]) {
    expect((await filled(fillings))?.at(-1)).toBe('http: viewers can choose who gets the key');
    expect(notices).toEqual([expect.stringContaining('Let only moderators start')]);
  }
  const last = { last: '{user}' };
  expect((await filled(last, 'everyone', 'http://{var.last}/'))?.at(-1)).toContain('viewers can choose');
  // The same host as before, but now the scheme comes from a variable too, and that must not hide
  // who picks the host.
  expect((await filled(last, 'everyone', '{var.http}://{var.last}/'))?.at(-1)).toContain(
    'viewers can choose',
  );
  expect(web.asked).toEqual([]);
  // These three may go out: the first is filled by moderators only, and in the others the viewer's
  // name stands behind the "?", where it can't change who gets the request.
  await filled({ lamp }, 'mods');
  await filled({ lamp: `${web.address}/?from={user}` });
  await filled(last, 'everyone', '{var.lamp}/say?from={var.last}');
  expect(web.asked).toHaveLength(3);
  // The store is shared with other tests, which would otherwise find this action in it.
  store.settings.actions.items = [];
});

test('waits neither for an answer that never comes nor for one that never ends', async () => {
  // The answer begins and is never ended, so the step has to be content with the status and not
  // read on to the end.
  web.answer = response => response.writeHead(200).write('on and on');
  expect(await ask({ url: web.address })).toEqual([`http GET ${web.address} -> 200`]);
  // Kept from before the spy, or the replacement would call itself. Dividing by 500 makes 15
  // seconds into 30 milliseconds, while the line still speaks of 15 seconds.
  const limit = AbortSignal.timeout;
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(ms => limit(ms / 500));
  web.answer = () => {};
  const url = `${web.address}/on?token=hush&by=me`;
  // The line keeps the name of the token parameter but not its value, since the history is there
  // to be read; "by" stays whole.
  expect(await ask({ url })).toEqual([`http timeout (>15s): GET ${web.address}/on?token=&by=me`]);
  expect(notices).toHaveLength(1);
  expect(await ask({ url: 'nowhere' })).toEqual([expect.stringMatching(/^http error: /)]);
});

test('posts where it was asked, or in every chat of the bot', async () => {
  const posted: string[] = [];
  // The "-" shows in the posted text when no channel was given.
  const postChat = async (platform: string, text: string, { channelId = '-' } = {}) => {
    posted.push(`${platform} ${channelId} ${text}`);
    return platform === 'kick' ? { ok: false, error: 'closed' } : { ok: true };
  };
  const steps = createChatSteps({ store, postChat, chatTargets: () => ['twitch', 'kick'] });
  const send = (platform: string, message: object) =>
    run(steps, { type: 'send_chat', platform, text: '{text}' }, { ...message });
  const said = line({ text: '/ban Bob', channelId: 'second' });
  // Without its slash the text can't act as a chat command. "trigger" answers where the message
  // came from, down to the channel "second".
  expect(await send('trigger', said)).toEqual(['chat[twitch] -> ban Bob']);
  // The channel belongs to the message from Twitch, so it isn't passed on when another platform is
  // named, and "youtube -" is posted.
  expect(await send('youtube', said)).toEqual(['chat[youtube] -> ban Bob']);
  // A timer has no chat to answer in, so the text goes to every chat target, and the refusal by
  // one leaves the other's line alone.
  expect(await send('same', { platform: 'timer', text: 'hi' })).toEqual([
    'chat[twitch] -> hi',
    'send_chat[kick] failed: closed',
  ]);
  expect(posted.slice(0, 2)).toEqual(['twitch second ban Bob', 'youtube - ban Bob']);
  const nowhere = createChatSteps({ store, postChat, chatTargets: () => [] });
  expect(await run(nowhere, { type: 'send_chat', text: 'x' })).toEqual([
    expect.stringContaining('no chat to post in'),
  ]);
});

test('a chat that is slow or closed holds nothing up', async () => {
  // The promise for youtube never settles. The step must not wait for it, so it writes "follows"
  // and goes on to the next chat.
  const answers: Record<string, Promise<PostChatResult>> = {
    twitch: Promise.resolve({ ok: true }),
    youtube: new Promise(() => {}),
    kick: Promise.resolve({ ok: false, error: 'no active live chat', notOpen: true }),
  };
  const postChat: PostChat = platform => answers[platform]!;
  const steps = createChatSteps({ store, postChat, chatTargets: () => Object.keys(answers) });
  expect(await run(steps, { type: 'send_chat', text: 'hi' })).toEqual([
    'chat[twitch] -> hi',
    'chat[youtube] follows: hi',
    'send_chat[kick] failed: no active live chat',
  ]);
  // Naming the slow chat changes nothing: the step still ends without its answer.
  expect(await run(steps, { type: 'send_chat', text: 'hi', platform: 'youtube' })).toEqual([
    'chat[youtube] follows: hi',
  ]);
});

test('what an action says to everybody who writes leaves the chat’s few turns to answers', async () => {
  const { hub, store } = await hubForTest();
  // One message in 600 seconds and room for two more, with the newest dropped: four greetings
  // alone would fill that and leave no place for the answer to the command.
  store.settings.sendaroBot.rateLimits.kick = {
    maxMessages: 1,
    perSeconds: 600,
    queueMax: 2,
    onDrop: 'newest',
  };
  hub.platforms.register({ id: 'kick', sendChat: async () => {} });
  const app = startActions({
    steps: createChatSteps({ store, postChat: hub.postChat, chatTargets: () => [] }),
  });
  const command = { type: 'chat_command', params: { command: 'discord' } };
  app.save(
    {
      on: { type: 'chat_contains', params: undefined },
      steps: [{ type: 'run_action', actionId: 'a2' }],
    },
    { on: command, steps: [{ type: 'send_chat', text: 'Join us' }] },
    { steps: [{ type: 'send_chat', text: 'Welcome {user}!' }] },
  );
  const newcomers = ['Ann', 'Bob', 'Cleo', 'Dan'];
  for (const user of newcomers) app.processMessage(line({ platform: 'kick', user }));
  app.processMessage(line({ platform: 'kick', text: '!discord' }));
  // Each newcomer causes two runs, the first action and the greeting it calls. "!discord" causes
  // those two and the command's own, which makes 2 * 4 + 3 = 11. The answer must still find a
  // place behind the greetings.
  expect(await app.runs(2 * newcomers.length + 3)).toContainEqual(['chat[kick] follows: Join us']);
  expect(app.notices).toEqual([]);
  await app.end();
});

test('an action that is switched off ends with its round, and says nothing more', async () => {
  const waiting: SendMeta['isPast'][] = [];
  // push returns the new length, which is above 0, so each post counts as done while its isPast is
  // kept for later.
  const postChat: PostChat = async (_, __, { isPast }) => ({ ok: waiting.push(isPast) > 0 });
  const { promise: isOff, resolve } = Promise.withResolvers<void>();
  const app = startActions({
    steps: {
      ...createChatSteps({ store, postChat, chatTargets: () => ['twitch'] }),
      // Holds the first action in the middle of its round until the test resolves the promise,
      // which leaves time to switch the action off.
      poll_end: () => isOff,
    },
  });
  const hi = { type: 'send_chat', text: 'hi' };
  // Nine rounds are asked for, but after the switch-off the second "hi" of the first round is
  // skipped, no other round begins, and the step after the loop still runs.
  const steps = [{ type: 'loop_n', count: 9, untilId: 's4' }, hi, { type: 'poll_end' }, hi, 'tidied up'];
  app.save({ steps }, { steps: [hi], enabled: false });
  app.manualFire('a0', { platform: 'timer' });
  // This action is off from the start and runs only because it is started as a test.
  app.manualFire('a1', { platform: 'timer' }, 'test');
  await expect.poll(() => waiting.length).toBe(2);
  const past = () => waiting.map(isPast => isPast?.());
  expect(past()).toEqual([false, false]);
  // Saved again with the first action off. The second is as it was before.
  app.save({ steps, enabled: false }, { steps: [hi], enabled: false });
  resolve();
  expect(await app.runs(2)).toContainEqual([
    'chat[twitch] -> hi',
    'send_chat: skipped (the action was switched off)',
    'tidied up',
  ]);
  // The post of the first action is past because that action was switched off after it began. The
  // test run's post stays wanted, as its action was off already when it was started.
  expect(past()).toEqual([true, false]);
  expect(app.notices).toEqual([]);
  await app.end();
});

test('a closed chat is a failure only for whoever has named it', async () => {
  // Both runs get the same answer, so only the way the chat was chosen can make the difference: by
  // default it brings no notice, by name it brings one.
  const postChat: PostChat = async () => ({ ok: false, error: 'no active live chat', notOpen: true });
  const steps = createChatSteps({ store, postChat, chatTargets: () => ['youtube'] });
  await run(steps, { type: 'send_chat', text: 'hi' }, { platform: 'timer' });
  expect(notices).toEqual([]);
  await run(steps, { type: 'send_chat', text: 'hi', platform: 'youtube' }, { platform: 'timer' });
  expect(notices).toHaveLength(1);
});

test('the title of a song is judged as the words of others, whatever the action answers', async () => {
  const judged: unknown[] = [];
  const postChat: PostChat = async (_, text, { words }) => {
    judged.push([text, words]);
    return { ok: true };
  };
  const steps = createChatSteps({ store, postChat, chatTargets: () => ['twitch'] });
  const text = 'Now: {nowPlaying.track} by {nowPlaying.artist}';
  // A viewer's chat line and an event without one: in both cases the message itself is handed on
  // as viewer, and the title and artist as the words of others.
  const answered: Happening[] = [{ ...line({ platform: 'kick' }) }, { kind: 'event', platform: 'twitch' }];
  for (const message of answered) await run(steps, { type: 'send_chat', text }, message);
  const others = ['Song', 'Band'];
  expect(judged).toEqual(answered.map(viewer => ['Now: Song by Band', { viewer, others }]));
});

test('a variable holds the words of others as far as anybody can start the action that fills it', () => {
  // Builds an action that sets the variable x, started by a chat command under the given
  // permission.
  const fills = (permission: string, value: string, more = {}): Action => ({
    id: 'a',
    name: 'A',
    triggers: [{ id: 't', type: 'chat_command', params: {}, permission }],
    events: [{ id: 's', type: 'set_var', name: 'x', value, ...more }],
  });
  const theirs = (value: string, ...actions: Action[]) => writtenByOthers('var.x', value, actions);
  // Everyone can start the first action, but it sets fixed words, and the second takes free words
  // from moderators only, so nothing counts as written by others.
  expect(theirs('my.site', fills('everyone', 'my.site'), fills('mods', '{args}'))).toEqual([]);
  expect(theirs('Ann', fills('everyone', '{user}'))).toEqual(['Ann']);
  expect(theirs('Ann on my.site', fills('everyone', '{user} on my.site'))).toEqual(['Ann', '']);
  // A value kept for each user is not the one that var.x stands for, so it doesn't count.
  expect(theirs('my.site', fills('everyone', '{args}', { scope: 'user' }))).toEqual([]);
  // Viewers start it by way of another one.
  const forMods = { ...fills('mods', '{args}'), id: 'b' };
  // The action that fills the variable is for moderators, but everyone can start this one, which
  // runs it.
  const runs = fills('everyone', '', { type: 'run_action', actionId: 'b' });
  expect(theirs('my.site', forMods, runs)).toEqual(['my.site']);
});

test('a plain no is no failure: what is broken brings a notice, and nothing else', async () => {
  // The first two carry a flag that makes them a plain no. The one for kick has nothing but its
  // error and counts as broken.
  const answers: Record<string, PostChatResult> = {
    tiktok: { ok: false, error: 'no way to post', unsupported: true },
    twitch: { ok: false, error: 'would repeat filtered words', filtered: true },
    kick: { ok: false, error: 'signed out' },
  };
  const refuse = (status: number, words: string) => async () => {
    throw new TwitchRefusal(words, status, null);
  };
  const twitch = {
    createClip: refuse(404, "can't clip: stream may be offline"),
    // refuse returns a function, so it is called on the spot here, where the login picks the
    // refusal.
    shoutout: (login: string) =>
      login === 'me'
        ? refuse(400, 'The broadcaster may not give themselves a Shoutout.')()
        : refuse(429, 'The broadcaster exceeded the number of Shoutouts.')(),
    timeoutUser: refuse(400, 'The user specified in the user_id field may not be banned.'),
    createPoll: refuse(400, "The broadcaster already has a poll that's running."),
    createPrediction: refuse(403, 'No predictions here.'),
  };
  const postChat = async (platform: string) => answers[platform]!;
  const app = startActions({
    steps: {
      ...createChatSteps({ store, postChat, chatTargets: () => [] }),
      ...createTwitchSteps({ twitch: twitch as never, postChat, viewerWords }),
    },
  });
  const post = (platform: string) => ({ type: 'send_chat', platform, text: 'hi' });
  // All seven of these are plain noes, among them the statuses 400, 404 and 429, and none may
  // bring a notice. The refused prediction with its 403 does.
  const plain = [
    ...[post('tiktok'), post('twitch'), { type: 'twitch_clip' }, { type: 'twitch_shoutout', user: 'ann' }],
    ...[{ type: 'twitch_timeout', user: 'ann' }, { type: 'twitch_poll_create' }],
    { type: 'twitch_shoutout', user: 'me' },
  ];
  app.save({ steps: plain }, { steps: [post('kick')] }, { steps: [{ type: 'twitch_prediction_create' }] });
  for (const id of ['a0', 'a1', 'a2']) app.manualFire(id, {});
  await app.runs(3);
  // Sorted, because the order in which the actions end is not what is tested.
  expect(app.notices.toSorted()).toEqual([
    expect.stringContaining('signed out'),
    expect.stringContaining('No predictions here'),
  ]);
  await app.end();
});

test('what a viewer wrote is looked at before it stands in the streamer’s title, a poll or on screen', async () => {
  const { twitch, calls } = fakeTwitch({ updateChannelInfo: { also: [] } });
  const applied: unknown[] = [];
  const texts: unknown[] = [];
  const steps = {
    ...createTwitchSteps({ twitch, postChat: async () => ({ ok: true }), viewerWords }),
    ...createStreamInfoSteps({
      resolveTargets: () => ['twitch', 'kick'],
      async apply(request) {
        applied.push(request);
        return {};
      },
    }),
    ...createObsSteps({
      obs: { setInputText: async (_: string, text: string) => texts.push(text) },
    } as never),
  };
  // Every step gets all of these fields and uses its own. The options are split at the bar, so the
  // poll has two choices.
  const fields = { title: 'By {text}', question: '{text}?', options: 'Yes|{text}', category: '{text}' };
  const types = ['twitch_set_title', 'twitch_poll_create', 'stream_set_title', 'stream_set_category'];
  await run(
    steps,
    [...types.map(type => ({ type, ...fields })), { type: 'obs_set_text', source: 'Label', text: '{text}' }],
    line({ text: 'nasty' }),
  );
  // The brackets name the platforms that the text was judged for: Twitch alone here, both targets
  // for the stream title below, and none for the text on screen.
  expect(calls).toEqual([
    ['updateChannelInfo', { title: 'By [twitch]' }],
    ['createPoll', { title: '[twitch]?', choices: ['Yes', '[twitch]'], durationSec: 60 }],
  ]);
  expect(applied).toMatchObject([{ title: 'By [twitch,kick]' }, { category: 'nasty' }]);
  expect(texts).toEqual(['[]']);
  // The category is left out, as its step passes the viewer's words on unchanged. The other three
  // stop as skipped, which is no failure, so no notice comes.
  const scam = types.slice(0, 3).map(type => ({ type, ...fields }));
  expect(await run(steps, scam, line({ text: 'scam' }))).toEqual(
    scam.map(({ type }) => `${type}: skipped (would repeat filtered words)`),
  );
  expect(notices).toEqual([]);
});

test('a second Twitch account that refuses the title is named', async () => {
  // The main account has taken the title, so the step logs its success and then a line of its own
  // for the account that refused.
  const also = [{ name: 'Second', error: 'signed out' }];
  const twitch = { updateChannelInfo: async () => ({ updated: ['title'], also }) } as never;
  const steps = createTwitchSteps({ twitch, postChat: async () => ({ ok: true }), viewerWords });
  const set = [
    { type: 'twitch_set_title', title: 'Hi' },
    { type: 'twitch_set_category', gameName: 'Chess' },
  ];
  expect(await run(steps, set)).toEqual([
    'title -> "Hi"',
    'set title on Second failed: signed out',
    'category -> "Chess"',
    'set category on Second failed: signed out',
  ]);
});

test('only the streamer calls a role on Discord', async () => {
  const contents: unknown[] = [];
  const steps = createServiceSteps({
    postToDiscord: async ({ content }) => contents.push(content),
    hue: {} as never,
    vrchat: {} as never,
  });
  const set = [
    { type: 'set_var', name: 'role', value: '2' },
    { type: 'set_var', name: 'said', value: '{text}' },
    { type: 'set_var', name: 'half', value: '<' },
  ];
  // A role typed in the step calls, also with its number from a variable. In "hi <@&3>" a
  // zero-width space goes in after the "<". The last two show why a leading "@" is treated too:
  // "<" and "@&4>" come from two places and would make a call once side by side.
  const content = '<@&1> <@&{var.role}> {text} {var.said} {var.half}{user}';
  await run(steps, [...set, { type: 'discord_webhook', content }], line({ text: 'hi <@&3>', user: '@&4>' }));
  expect(contents).toEqual(['<@&1> <@&2> hi <\u200b@&3> hi <\u200b@&3> <\u200b@&4>']);
});

test('a name in OBS that looks like a token is that name', async () => {
  const obs = await startObs();
  obs.state.addScene('{user}', 'Title');
  obs.state.addScene('Alice');
  obs.state.addInput('Cam {text}', 'v4l2_input').filters.set('{time}', true);
  // A real connection to the test's OBS server, so the names travel as they do in use.
  const link = createObsWs({ t: text => text });
  link.connect({
    host: '127.0.0.1',
    port: obs.port,
    password: obs.state.password,
    onStatus() {},
    onEvent() {},
  });
  await until(link.isConnected);
  const steps = createObsSteps({ obs: link, stream: { fromAction: async () => {} } });
  const fields = { scene: '{user}', source: 'Title' };
  // No scene is called "{userName}", so the token is filled in and the scene Alice is meant. The
  // steps below name things that do exist with their braces, and there the stored text is taken as
  // it stands.
  await run(steps, [{ type: 'obs_scene', scene: '{userName}' }], line({ userName: 'Alice' }));
  expect(obs.state.scene).toBe('Alice');
  await run(steps, [
    { type: 'obs_scene', ...fields },
    { type: 'obs_source_hide', ...fields },
    { type: 'obs_filter', source: 'Cam {text}', filter: '{time}', enabled: 'false' },
  ]);
  expect(notices).toEqual([]);
  expect(obs.state.scene).toBe('{user}');
  expect(obs.state.scenes.get('{user}')).toMatchObject([{ enabled: false }]);
  expect(obs.state.inputs.get('Cam {text}')?.filters.get('{time}')).toBe(false);
  link.disconnect();
  await obs.stop();
});

/** Twitch, which notes what it is asked. */
function fakeTwitch(answers: Partial<Record<keyof TwitchActions, unknown>> = {}) {
  const calls: unknown[] = [];
  // Every property is a function that notes its name and arguments, so no method has to be listed.
  // That holds for "then" as well: awaiting this object itself would never end, which is why it is
  // returned inside another one.
  const twitch = new Proxy({} as TwitchActions, {
    get:
      (_, name: keyof TwitchActions) =>
      async (...given: unknown[]) => {
        calls.push([name, ...given]);
        return answers[name] ?? {};
      },
  });
  return { twitch, calls };
}

test('names viewers to Twitch by their login', async () => {
  const { twitch, calls } = fakeTwitch({ createClip: { url: 'https://clip' } });
  const steps = createTwitchSteps({
    twitch,
    postChat: async () => ({ ok: false, error: 'closed' }),
    viewerWords,
  });
  // The display name and the login differ, and {user} must reach Twitch as the login sam_.
  const viewer = line({ user: 'サム', userName: 'sam_' });
  expect(await run(steps, { type: 'twitch_shoutout', user: '{user}' }, viewer)).toEqual(['shoutout sam_']);
  await run(steps, { type: 'twitch_ban', user: '{user}', reason: 'no' }, viewer);
  await run(steps, { type: 'twitch_slow', enabled: 'false' }, viewer);
  expect(calls).toEqual([
    ['shoutout', 'sam_'],
    ['banUser', 'sam_', 'no'],
    ['setChatMode', 'slow_mode', false, { seconds: 5, minutes: 0 }],
  ]);
  // The clip exists even if its link can't be posted, so there is a line for each.
  expect(await run(steps, { type: 'twitch_clip' }, viewer)).toEqual([
    'clip created: https://clip',
    'clip link not posted in chat: closed',
  ]);
});

test('does nothing to whoever has the name on Twitch that a viewer took elsewhere', async () => {
  const { twitch, calls } = fakeTwitch();
  const steps = createTwitchSteps({ twitch, postChat: async () => ({ ok: true }), viewerWords });
  // Sam is a name on YouTube, and the same login on Twitch may be somebody else, so {user} must
  // not reach any of these calls.
  const taker = line({ platform: 'youtube', user: 'Sam', text: '!ban mo' });
  const types = ['twitch_ban', 'twitch_timeout', 'twitch_shoutout'];
  for (const type of types) {
    expect(await run(steps, { type, user: '{user}' }, taker)).toEqual([
      expect.stringMatching(/: skipped \(Sam is a viewer on YouTube, not on Twitch\)$/),
    ]);
  }
  // Whoever has spun the wheel may be from anywhere too.
  const spun = { platform: 'wheel', viewerPlatform: 'youtube', user: 'Sam' };
  expect(await run(steps, { type: 'twitch_timeout', user: '{user}' }, spun)).toEqual([
    expect.stringContaining('on YouTube'),
  ]);
  // The right platform, but the event is only simulated, so its user must not be banned.
  const tried = { platform: 'twitch', user: 'TestUser', simulated: true };
  await run(steps, { type: 'twitch_ban', user: '{user}' }, tried);
  expect(calls).toEqual([]);
  // A moderator may name somebody from anywhere, and a web link of the streamer's own knows whom it means.
  await run(steps, { type: 'twitch_ban', user: '{arg1}' }, taker);
  await run(steps, { type: 'twitch_ban', user: '{user}' }, { platform: 'webhook', user: 'Sam' });
  expect(calls).toEqual([
    ['banUser', 'mo', ''],
    ['banUser', 'Sam', ''],
  ]);
});

test('changes of a reward only what is filled in', async () => {
  const { twitch, calls } = fakeTwitch({ updateReward: { ok: true } });
  const update = (step: object) =>
    run(createRewardSteps(twitch), { type: 'twitch_reward_update', rewardTitle: 'Hydrate', ...step });
  // The valid switch isn't sent either: a cost that can't be read gives up the whole update.
  expect(await update({ cost: 'free', paused: 'true' })).toEqual(['reward update: invalid cost "free"']);
  expect(await update({ maxPerStream: '', enabled: 'maybe' })).toEqual(['reward update: nothing to change']);
  // The cost of 0 is raised to 1, the limit of 0 is kept and reads "off", "TRUE" counts in
  // capitals too, and the unreadable cooldown is reported and left out.
  expect(await update({ cost: '0', maxPerStream: '0', globalCooldownSec: 'x', paused: 'TRUE' })).toEqual([
    'reward update: invalid global_cooldown_seconds "x"',
    'reward "Hydrate" updated (cost=1, paused=true, maxPerStream=off)',
  ]);
  // Of the three updates only the last got as far as Twitch.
  expect(calls).toEqual([
    ['updateReward', { rewardTitle: 'Hydrate', patch: { cost: 1, is_paused: true, max_per_stream: 0 } }],
  ]);
});
