/*
 * Runs the whole of `createSpeech` against fake surroundings and checks what comes out of it:
 * frames for pages, the queue, moments for actions, and answers to commands and tools. `setUp`
 * gives it cloned settings, two engines that echo their text, and stubbed outside services. Chat
 * then enters through `say` or `command`, while the test plays the page by calling `markStarted`,
 * `markEnded` and `soundOf`. Reading `frames()` or `moments()` also empties them, so the order of
 * reads within a test matters. The clock is fake and moves by `wait`, and tests end with `stop()`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { musicCommands, speechCommands } from '#shared/chatCommands/allCommands.ts';
import { callsIn } from '#shared/chatCommands/calls.ts';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS, type SettingsPatch } from '#shared/settings/index.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { line } from '../../../test/hub.ts';
import { keeperIn } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { viewerWords } from '../../../test/viewerWords.ts';
import type { SpeechDispatch } from '../../hub/index.ts';
import { normalize } from '../../platforms/index.ts';
import type { EngineOptions, TtsEngine } from './engines/index.ts';
import { createSpeech } from './index.ts';
import type { HandedOver } from './outside/speak.ts';

let home: ReturnType<typeof newUserData>;
// From here `Date.now()` and all timers stand still until `wait` moves them. Lifetimes, cooldowns
// and give-up times can therefore be checked to the second.
beforeEach(() => {
  vi.useFakeTimers();
  home = newUserData();
});
afterEach(() => {
  vi.useRealTimers();
  home.remove();
});

const ANN: VoiceAlias = { id: 'a', name: 'Ann', engine: 'sapi', voice: 'ann-1' };
const BRIAN: VoiceAlias = { id: 'b', name: 'Brian', engine: 'sapi', volume: 50 };
/**
 * The rate differs from any default so that the fallback test can follow it from one engine to the
 * other.
 */
const CLOUD: VoiceAlias = { id: 'c', name: 'Cloud', engine: 'edge', rate: 40 };

/**
 * The app's own two engines say what they were given: one always, the other only with the internet. The outside ones
 * answer `handed`, else as a service whose clip of two sounds the page plays.
 */
function setUp(speech: NonNullable<SettingsPatch['nativeTts']> = {}, handed?: HandedOver) {
  // Tests change settings as they go. Without the clone, one test's changes would stay in
  // `DEFAULTS` for the next.
  const settings = structuredClone(DEFAULTS.settings);
  // This merges one level deep: a test that passes `speaking` or `engines` replaces that whole
  // group, and the defaults inside it are gone.
  Object.assign(settings.nativeTts, { aliases: [ANN, BRIAN, CLOUD], userVoices: {} }, speech);
  settings.tts.twitch!.enabled = true;
  // Read through closures at each call, so a test can take the internet away or add a page halfway
  // through.
  const now = { works: true, players: 1 };
  const asked: EngineOptions[] = [];
  const engine = (id: string, works = () => true): TtsEngine => ({
    id,
    name: id,
    available: true,
    listVoices: async () => [],
    async synthesize(text, options) {
      // Throws before the options are noted, so `asked` lists the attempts that gave a sound and
      // not the failed ones.
      if (!works()) throw new Error('offline');
      asked.push(options);
      // The sound is the text itself, so `String(body)` tells what was said.
      return { body: Buffer.from(text), contentType: 'audio/wav' };
    },
  });
  const frames: Record<string, unknown>[] = [];
  const moments: string[] = [];
  const rows: SpeechDispatch[] = [];
  // `handed` is looked at on each call and returned as the same object. A test that changes its
  // fields later changes what the service answers from then on.
  const outside = vi.fn((id: string): HandedOver => {
    const clip = { id, src: `/${id}`, sounds: [`${id} 1`, `${id} 2`] };
    return handed ?? { ok: true, alias: 'Rex', clip };
  });
  const reply = vi.fn(async () => {});
  const made = createSpeech({
    store: {
      settings,
      // As in `setUp`, a patch replaces whole members of `nativeTts`. The clone keeps the caller's
      // object from being shared with the settings.
      updateSettings: patch => void Object.assign(settings.nativeTts, structuredClone(patch.nativeTts)),
    },
    keeper: keeperIn(home.userData),
    // Copied at once: a queue item that changes after it was sent must not change the frame
    // already noted.
    broadcast: (type, fields) => void frames.push(structuredClone<object>({ type, ...fields }) as never),
    engines: [engine('edge', () => now.works), engine('sapi')],
    outside: {
      speakerbot: { speak: outside },
      ttsmonster: { speak: outside },
      talkmodachi: { speak: outside },
    },
    isFirst: () => true,
    isSaidByAlert: () => false,
    gifters: { isTopTiktokGifter: () => false, hasHistoricalTiktokGiftTotal: () => false },
    personOf: viewer => viewer,
    viewersLanguage: () => 'en',
    viewerWords,
    players: () => now.players,
    onSpeech: (type, { text }) => void moments.push(`${type.slice(11)} ${text}`),
    onMutesEnded() {},
    reply,
    record: row => void rows.push(row),
    verbose: false,
  });
  let lines = 0;
  // Builds the three arguments that `processCommand` and `answerCommand` share: the message, the
  // speech commands found in it, and whether a music command in the same line is a skip. The
  // settings are read anew each time, so switching music on in mid-test counts.
  const said = (fields: Partial<ChatLine>) => {
    const message = normalize(line(fields));
    const skipsSong = callsIn(message, musicCommands(settings)).some(({ command }) => command.id === 'skip');
    return [message, callsIn(message, speechCommands(settings)), skipsSong] as const;
  };
  return {
    ...made,
    settings,
    now,
    asked,
    outside,
    reply,
    frames: () => frames.splice(0),
    moments: () => moments.splice(0),
    /** A line of chat, and why it isn't spoken. */
    say(fields: Partial<ChatLine> = {}) {
      const message = normalize(line({ text: `line ${++lines}`, ...fields }));
      // Noted before it is read, so a line counts towards the chats its own writer needs: the
      // first line is reported as 1/2, not 0/2.
      made.noteChat(message);
      made.read(message);
      // Taking the rows out leaves each call with its own outcome. If nothing was recorded, the
      // answer is undefined.
      const last = rows.splice(0).at(-1);
      return last?.ok ? 'spoken' : last?.error;
    },
    command: (text: string, from: Partial<ChatLine> = {}) => made.processCommand(...said({ text, ...from })),
    answer: (fields: Partial<ChatLine>) => made.answerCommand(...said(fields)),
    waiting: () => made.queue.snapshot().map(({ text }) => text),
  };
}
/** A program that speaks by itself, and what it was told. */
function newSpeaker() {
  // Shared by both methods, so it shows their order too. `push` returns the new length, which is
  // above 0, so `speak` answers true.
  const heard: string[] = [];
  return {
    heard,
    speaker: { speak: () => heard.push('speak') > 0, stop: () => void heard.push('stop') },
  };
}
/**
 * The async form also lets promises settle between timers. That is needed because `keep` sets its
 * give-up timer once the sound's promise has settled.
 */
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test('a chosen line is queued, played once and reported, and actions hear of both ends', async () => {
  const { say, frames, soundOf, queue, moments, stop } = setUp({ masterVolume: 50 });
  say({ text: 'hello all' });
  const sent = frames();
  // The order is part of the check: pages learn of the queued line and the new queue before they
  // are handed the clip.
  expect(sent.map(({ type }) => type)).toEqual(['tts', 'tts:speechQueued', 'tts:queueSnapshot', 'ttsAudio']);
  const clip = sent.at(-1) as unknown as { id: string; src: string };
  expect(clip).toMatchObject({
    engine: 'native',
    nativeEngine: 'sapi',
    volume: 0.5,
    text: 'Alice: hello all',
    alias: 'Ann',
  });
  expect(clip.src).toBe(`/api/native-tts/audio?id=${clip.id}`);

  // Each scene in OBS may have a source of its own, and some ask late.
  const both = await Promise.all([soundOf(clip.id), soundOf(clip.id)]);
  const heard = [...both, await soundOf(clip.id)].map(sound => String(sound?.body));
  expect(heard).toEqual(Array(3).fill('Alice: hello all'));

  // Several sources may play the same clip and each reports for itself. The repeated start and end
  // must leave one frame and one moment of each kind.
  queue.markStarted(clip.id);
  queue.markStarted(clip.id);
  expect(queue.snapshot()).toMatchObject([{ state: 'speaking' }]);
  queue.markEnded(clip.id);
  queue.markEnded(clip.id);
  expect(frames().map(({ type }) => type)).toEqual([
    ...['tts:speechStart', 'tts:queueSnapshot', 'tts:speechEnd', 'tts:queueSnapshot'],
  ]);
  expect(moments()).toEqual(['start Alice: hello all', 'end Alice: hello all']);
  await wait(300);
  expect(await soundOf(clip.id)).toBeNull();
  await stop();
});

test('an alert speaks while it is on screen, before the chat that waits', async () => {
  const { say, forActions, waiting, frames, queue, stop } = setUp();
  const about = { platform: 'twitch', user: '', readUsername: false, source: 'action' } as const;
  const alert = (text: string) => forActions.speak({ ...about, text, isPaid: true });
  for (const text of ['one', 'two', 'three']) say({ user: 'Ann', text });
  say({ user: 'Ben', text: 'four' });
  alert('Cat follows');
  alert('Dan follows');
  // Ann's third line is not taken into the queue, so the three `false` belong to "one", "two" and
  // "four", and the two `true` to the alerts.
  const isAhead = frames().flatMap(frame => (frame.type === 'ttsAudio' ? frame.isAhead : []));
  expect(isAhead).toEqual([false, false, false, true, true]);
  // Alerts go behind the first item, which may be sounding already, and keep their own order: Cat
  // before Dan.
  expect(waiting()).toEqual(['Ann: one', 'Cat follows', 'Dan follows', 'Ann: two', 'Ben: four']);

  // Pages may be one clip further than they have told.
  queue.markEnded(queue.snapshot()[0]!.id);
  // With "one" gone, index 2 is "Ann: two", so the page is speaking a clip that still has Cat and
  // Dan before it. The next alert must go behind that clip, not behind the first in the queue.
  queue.markStarted(queue.snapshot()[2]!.id);
  alert('Eve follows');
  expect(waiting()).toEqual(['Cat follows', 'Dan follows', 'Ann: two', 'Eve follows', 'Ben: four']);
  queue.clearPending();
  // What is being spoken is no longer pending, so clearing leaves it.
  expect(waiting()).toEqual(['Ann: two']);
  await stop();
});

test.each([['talkmodachi'], ['speakerbot']] as const)('so does an alert through %s', async engine => {
  const isPage = engine === 'talkmodachi';
  // A page plays the clip that `setUp` returns by default; the other case needs a speaker that the
  // app starts and stops itself.
  const made = setUp({}, isPage ? undefined : { ok: true, speaker: newSpeaker().speaker });
  const { say, forActions, waiting, queue, outside, moments, stop } = made;
  made.settings.ttsEngine = engine;
  for (const text of ['one', 'two']) say({ user: 'Ann', text });
  const about = { platform: 'twitch', user: '', readUsername: false, source: 'action' } as const;
  forActions.speakOutside(engine, 'Cat follows', { ...about, isPaid: true });
  expect(waiting()).toEqual(['Ann: one', 'Cat follows', 'Ann: two']);
  // The last argument tells the service whether the line goes ahead of others: false for the two
  // chat lines, true for the alert.
  expect(outside.mock.calls.map(call => call.at(-1))).toEqual([false, false, true]);
  queue.skip();
  // With a speaker the app starts the next line itself. With a page the start would have to be
  // reported first, and this test reports none.
  if (!isPage) expect(moments().at(-1)).toBe('start Cat follows');
  await stop();
});

test('says why a line is not spoken, and keeps each limit', async () => {
  const off = { engines: { sapi: { enabled: false } } };
  expect(setUp({ aliases: [] }).say()).toBe('no aliases configured');
  expect(setUp(off).say()).toBe('engine sapi disabled');
  expect(setUp({ aliases: [{ id: 'x', engine: 'gone' }] }).say()).toBe('unknown engine gone');

  const speaking = { maxCharsPerClip: 10, onCharLimit: 'skip', maxQueueSize: 3, perUserMaxPending: 2 };
  const strict = setUp({ speaking });
  expect(strict.say({ text: 'far too long' })).toBe('over char limit (skip)');
  strict.settings.nativeTts.speaking.onCharLimit = 'truncate';
  const outcomes = ['Bob', 'bob', 'BOB', 'Cat', 'Dan'].map(user => strict.say({ user }));
  // Names are compared without regard to case, so "BOB" would be the third line of one viewer. It
  // is refused and takes no place; Cat then fills the third one, and Dan finds the queue full.
  expect(outcomes).toEqual(['spoken', 'spoken', 'per-user pending limit (2)', 'spoken', 'queue full (3/3)']);
  expect(strict.waiting()).toEqual(['Bob: line…', 'bob: line…', 'Cat: line…']);
  // A viewer who paid is heard after all others, however little it was.
  expect([strict.say({ user: 'Bob', bits: 1 }), strict.waiting().length]).toEqual(['spoken', 4]);
  await strict.stop();

  const other = setUp({ speaking: { maxQueueSize: 3, perUserMaxPending: 2 } });
  other.settings.ttsEngine = 'talkmodachi';
  // The same limits hold for an outside service, down to the wording of the refusals.
  expect(['Bob', 'Bob', 'Bob', 'Cat', 'Dan'].map(user => other.say({ user }))).toEqual(outcomes);
  // No service is asked, or paid, for a line that nobody hears.
  expect([other.outside.mock.calls.length, other.say({ user: 'Dan', bits: 1 })]).toEqual([3, 'spoken']);
  // There is room again once the source in OBS has played all of a line.
  const [first] = other.queue.snapshot();
  // A clip of two sounds is reported under the id of each sound. The line keeps its place until
  // the second has ended, and actions hear of one start and one end for both.
  for (const sound of [1, 2]) {
    expect(other.waiting()).toHaveLength(4);
    other.queue.markStarted(`${first!.id} ${sound}`);
    other.queue.markEnded(`${first!.id} ${sound}`);
  }
  expect(other.waiting()).toHaveLength(3);
  expect(other.moments()).toEqual([`start ${first!.text}`, `end ${first!.text}`]);
  await other.stop();
});

test('the streamer’s highlight speaks for moderators and subscribers, else the viewer’s own voice, else the usual one', async () => {
  // A voice may be given by name instead of id: "cloud" finds the alias whose id is "c". Cat's
  // choice points at no alias, so Cat gets the default voice.
  const voices = { highlightAliasId: 'cloud', userVoices: { bob: 'b', cat: 'gone' }, defaultAliasId: 'a' };
  // Zero means no limit, which lets Bob speak again and again though nothing is played.
  const { say, frames, settings, stop } = setUp({
    ...voices,
    speaking: { maxQueueSize: 0, perUserMaxPending: 0 },
  });
  const voiceOf = (from: Partial<ChatLine>) => {
    say(from);
    return frames().find(({ type }) => type === 'ttsAudio')?.alias;
  };
  expect(voiceOf({ user: 'Bob' })).toBe('Brian');
  expect(voiceOf({ user: 'Bob', isSubscriber: true })).toBe('Cloud');
  expect(voiceOf({ user: 'Bob', role: 'broadcaster' })).toBe('Cloud');
  expect(voiceOf({ user: 'Bob', role: 'vip' })).toBe('Brian');
  // "constructor" is a name that every plain object inherits. Looked up carelessly, it would count
  // as a chosen voice.
  expect([voiceOf({ user: 'Cat' }), voiceOf({ user: 'constructor' })]).toEqual(['Ann', 'Ann']);
  // Twitch shows names in the viewer's own script.
  expect(voiceOf({ user: 'ボブ', userName: 'bob' })).toBe('Brian');
  settings.nativeTts.highlightAlways = true;
  expect(voiceOf({ user: 'Bob' })).toBe('Cloud');
  await stop();
});

test('the computer’s own voice steps in when the one from the internet fails', async () => {
  const { testVoice, soundOf, now, asked, settings, stop } = setUp();
  const hear = async () => {
    // Gives what was heard, the error that the sound failed with, or why the test was refused,
    // each as plain text.
    const spoken = testVoice({ aliasName: 'cloud', text: 'hi', local: true });
    return spoken?.ok ? soundOf(spoken.id).then(String, error => error.message) : spoken?.reason;
  };
  await hear();
  now.works = false;
  await hear();
  // The failed attempt noted nothing, so the second entry comes from the computer's own engine. It
  // counts rates on another scale: 40 becomes 4.
  expect(asked).toMatchObject([{ rate: 40 }, { rate: 4 }]);
  settings.nativeTts.engines.sapi = { enabled: false };
  // With the fallback switched off too, the caller gets the first engine's own error.
  expect(await hear()).toBe('offline');
  await stop();
});

test('of a line that no voice could speak, pages hear why', async () => {
  const { say, frames, now, settings, queue, soundOf, stop } = setUp({ aliases: [CLOUD] });
  settings.nativeTts.engines.sapi = { enabled: false };
  now.works = false;
  say();
  const { id } = queue.snapshot()[0]!;
  await expect(soundOf(id)).rejects.toThrow('offline');
  queue.markEnded(id, 'error: no sound');
  // The page can report no more than that there was no sound. The reason the engine gave goes out
  // instead, which is what the streamer can act on.
  expect(frames().find(({ type }) => type === 'tts:speechEnd')).toMatchObject({
    item: { failure: 'offline' },
  });
  await stop();
});

test('a name is said only as far as the text could be', async () => {
  const { say, settings, waiting, forActions, stop } = setUp();
  Object.assign(settings.tts.twitch!, { blockedWords: 'buy' });
  settings.censor.enabled = true;
  // This name has 37 letters, and 30 of them are said.
  const long = 'AnnBobCleoDanEveFayGusHalIvyJoeKimLeo';
  const names = ['Ann 🔥', 'fuuuck_you', 'see www.bad.xyz', 'buy followers', long];
  // Runs of five digits or more are left out, and a name made of digits alone is cut to four.
  // "fu12345ck" and "b12345uy" turn into forbidden words once the digits are gone, so the check
  // has to look at the name as it will be said; both names are dropped and the line is still read.
  names.push('user8273648273648', '@Yuki_Neko', '1234567890', 'fu12345ck', 'b12345uy');
  for (const [index, user] of names.entries()) say({ user, text: `line ${index}` });
  expect(waiting()).toEqual([
    'Ann: line 0',
    'you: line 1',
    'line 2',
    'line 3',
    `${long.slice(0, 30)}: line 4`,
    'user: line 5',
    'Yuki Neko: line 6',
    '1234: line 7',
    'line 8',
    'line 9',
  ]);
  expect(forActions.aloud('Thanks, fuuuck_you!')).toBe('Thanks, _you!');
  // Of what was paid for, nothing is skipped.
  const tip = 'Ann tips $5: 🔥🔥 !BUY *lol* fu🔥ck hahahahaha :D 12';
  // Paid text is tidied but not refused: the blocked word "buy" stays, even for the platform that
  // blocks it. Emoji go before the censor looks, so "fu🔥ck" is caught, and the long laugh shrinks
  // to "hahaha".
  expect(['', 'twitch'].map(platform => forActions.aloud(tip, platform))).toEqual(
    Array(2).fill('Ann tips $5: !BUY lol hahaha 12'),
  );
  expect(forActions.withSayable('user8273648 follows', 'user8273648')).toBe('user follows');
  // In a plain replacement string, "$'" would insert the text after the match. `withSayable`
  // passes a function, so the name comes back as it is.
  expect(forActions.withSayable("$' and $& follow", "$'")).toBe("$' and $& follow");
  await stop();
});

test('a chat that is switched off falls silent, and no other one', async () => {
  const { say, settings, waiting, queue, dropSilenced, stop } = setUp();
  settings.tts.kick!.enabled = true;
  for (const [platform, text] of [
    ['twitch', 'one'],
    ['kick', 'two'],
    ['twitch', 'three'],
  ] as const)
    say({ platform, text, isFollower: true });
  // The first clip is already sounding when its chat is switched off, and it has to go as well,
  // not just the one that waits.
  queue.markStarted(queue.snapshot()[0]!.id);
  settings.tts.twitch!.enabled = false;
  dropSilenced();
  expect(waiting()).toEqual(['Alice: two']);
  await stop();
});

test('whoever is muted or blocked falls silent at once, as do tests once they are locked', async () => {
  const { say, settings, waiting, dropSilenced, stop } = setUp({ speaking: { perUserMaxPending: 0 } });
  for (const user of ['Ann', 'Bob', 'Cyd', 'Ann', 'Dot'])
    say({ user, userName: user.toLowerCase(), text: `I am ${user}` });
  // Nothing has changed yet, so nothing may go: the call is harmless to repeat.
  dropSilenced();
  expect(waiting()).toHaveLength(5);
  // The simulated line gets in while production mode is off, and must be dropped once it is on
  // again, along with the people on the three lists.
  settings.productionMode = false;
  say({ user: 'Eve', text: 'a test', simulated: true });
  dropSilenced();
  expect(waiting()).toHaveLength(6);
  settings.productionMode = true;
  settings.nativeTts.voiceGate.mutedUsers = ['ann'];
  // An entry may carry an "@" and capitals and still match the username "bob".
  settings.nativeTts.users.denyList = ['@Bob'];
  settings.tts.twitch!.blockedUsers = 'cyd';
  dropSilenced();
  expect(waiting()).toEqual(['Dot: I am Dot']);
  await stop();
});

test.each([['native'], ['speakerbot']])(
  'whoever the gate refuses is read by no engine: %s',
  async ttsEngine => {
    const { say, settings, frames, outside, resetGate, stop } = setUp({ speaking: { perUserMaxPending: 0 } });
    const { users, voiceGate } = settings.nativeTts;
    settings.ttsEngine = ttsEngine;
    settings.tts.kick!.enabled = true;
    settings.tts.kick!.audience = 'everyone';
    const ann = { user: 'Ann', userName: 'ann_92' };

    // She is on both lists, and the deny list wins.
    Object.assign(users, { denyList: ['ann'], allowListMode: true, allowList: ['Ann', 'ann_92'] });
    expect(say(ann)).toBe('gate: user denied');
    // An empty entry must match nobody.
    users.denyList = [''];
    // An entry with a platform holds for that platform alone, so the same name on Kick is spoken.
    // Paying does not lift a mute: the line with 100 bits is refused.
    voiceGate.mutedUsers = ['twitch:ANN_92'];
    expect([say({ ...ann, bits: 100 }), say({ ...ann, platform: 'kick' })]).toEqual([
      'gate: user muted',
      'spoken',
    ]);
    frames();
    outside.mockClear();
    voiceGate.mutedUsers = [];
    expect(say({ user: 'Bob' })).toBe('gate: not on allowlist');
    // A refused line leaves no trace: no frame goes out, and no outside service is asked.
    expect([frames(), outside.mock.calls]).toEqual([[], []]);
    users.allowListMode = false;

    // Forgets the chats counted so far and the time of Ann's last spoken line, so both counts
    // below start from nothing.
    resetGate();
    voiceGate.minSessionChats = 2;
    expect([say(ann), say({ ...ann, platform: 'twitch' })]).toEqual([
      ...['gate: under min session chats (1/2)', 'spoken'],
    ]);
    Object.assign(users, { allowListMode: true, allowList: ['Ann'] });
    voiceGate.minFollowDays = 7;
    // Payment passes the allow list, the follow age and the number of chats, all three of which
    // would refuse this viewer.
    expect(say({ user: 'Payer', followedAt: 0, bits: 100 })).toBe('spoken');
    users.allowListMode = false;
    voiceGate.minSessionChats = 0;
    const day = 24 * 60 * 60_000;
    const since = (followedAt?: number) => say({ user: `f${followedAt}`, followedAt });
    // Zero means known not to follow. An unknown date is let through, since the platform may not
    // tell.
    expect([since(0), since(Date.now() - 6 * day), since(Date.now() - 8 * day), since()]).toEqual([
      ...['gate: not following', 'gate: follow age < 7d', 'spoken', 'spoken'],
    ]);
    voiceGate.minFollowDays = 0;
    voiceGate.perUserCooldownSec = 30;
    await wait(10);
    // Ann was last read on Twitch 10 seconds ago, so 20 of the 30 remain. Kick keeps its own
    // count, which has been empty since the reset.
    expect([say({ ...ann, platform: 'kick' }), say(ann)]).toEqual(['spoken', 'gate: cooldown 20s']);
    await wait(20);
    expect(say(ann)).toBe('spoken');
    await stop();
  },
);

test('on TikTok viewers are known by their username, whatever they call themselves', async () => {
  const { say, command, settings, frames, stop } = setUp({
    speaking: { maxQueueSize: 0, perUserMaxPending: 1 },
  });
  const speech = settings.nativeTts;
  Object.assign(settings.tts.tiktok!, { enabled: true, audience: 'everyone' });
  const from = (uniqueId: string, user: string) =>
    ({ platform: 'tiktok', platformUserId: `id of ${uniqueId}`, uniqueId, user }) as const;

  speech.voiceGate.mutedUsers = ['troll123'];
  speech.users.denyList = ['tiktok:troll124'];
  // All three show the same name, and just the two listed usernames are refused.
  expect([say(from('troll123', 'Nice')), say(from('troll124', 'Nice')), say(from('nice', 'Nice'))]).toEqual([
    ...['gate: user muted', 'gate: user denied', 'spoken'],
  ]);
  // A new display name does not give a viewer a fresh limit, and another viewer who takes over the
  // old name is not held to it.
  expect([say(from('nice', 'Nicer')), say(from('other', 'Nice'))]).toEqual([
    ...['per-user pending limit (1)', 'spoken'],
  ]);

  speech.speaking.perUserMaxPending = 0;
  const voiceOf = (...who: Parameters<typeof from>) => {
    // Drops the frames of earlier lines, else `find` would return the voice of one of those.
    frames();
    say(from(...who));
    return frames().find(({ type }) => type === 'ttsAudio')?.alias;
  };
  Object.assign(speech, { userVoices: { 'tiktok:old': 'b', locked: 'c' }, lockedVoices: ['locked'] });
  command('!voice cloud', from('ann', 'Ann'));
  // The "@" marks a key made from the username. "ann_2", who merely calls himself Ann, therefore
  // doesn't get Ann's voice, while the older key without it still matches the display name "Old".
  expect(Object.keys(speech.userVoices)).toEqual(['tiktok:old', 'locked', 'tiktok:@ann']);
  expect([voiceOf('ann', 'Anna'), voiceOf('ann_2', 'Ann'), voiceOf('x', 'Old')]).toEqual([
    ...['Cloud', 'Ann', 'Brian'],
  ]);
  // Username and display name both have an entry here. The username comes first, so the answer is
  // Cloud and not Brian, and the lock holds for it.
  expect([voiceOf('locked', 'Old'), command('!voice brian', from('locked', 'Old')).reply]).toEqual([
    ...['Cloud', '@Old the streamer chose your voice: Cloud.'],
  ]);
  await stop();
});

test('a clip whose end nobody reports leaves the queue by itself', async () => {
  const { say, waiting, queue, soundOf, notePageClosed, testVoice, moments, frames, stop } = setUp();
  const idOf = (at: number) => queue.snapshot()[at]!.id;
  say();
  // Nobody fetched the clip, so it is given up 30 seconds after it was made: still there at 29,
  // gone at 30.
  await wait(29);
  expect(waiting()).toHaveLength(1);
  await wait(1);
  expect([waiting(), frames().at(-2)]).toMatchObject([[], { type: 'tts:speechEnd', reason: 'removed' }]);

  say({ user: 'Bob' });
  await soundOf(idOf(0));
  queue.markStarted(idOf(0));
  // Fetching replaced the 30 seconds with ten minutes, counted from the fetch. Since the clip had
  // started, actions must hear its end as well.
  await wait(599);
  expect(waiting()).toHaveLength(1);
  await wait(1);
  expect([waiting(), moments()]).toEqual([[], ['start Bob: line 2', 'end Bob: line 2']]);

  for (const user of ['Cat', 'Dan']) say({ user });
  await Promise.all([soundOf(idOf(0)), soundOf(idOf(1))]);
  // Closing a page that plays no speech changes nothing. When the one that fetched the clips
  // closes, nobody is left to report their end.
  notePageClosed('chat');
  expect(waiting()).toHaveLength(2);
  notePageClosed('ttsaudio');
  expect(waiting()).toEqual([]);

  // The third test of a voice would be one too many for one viewer.
  frames();
  for (let tests = 0; tests < 4; tests++) {
    const spoken = testVoice({ local: true });
    expect(spoken?.ok && (await soundOf(spoken.id))).toBeTruthy();
    // A local clip is given up by a timer of zero once it is served. This lets that timer run, so
    // the tests don't pile up in the queue.
    await wait(0);
  }
  // Whoever asked plays the clip, so pages must not get it too, or it would be heard twice.
  expect(frames().some(({ type }) => type === 'ttsAudio')).toBe(false);
  await stop();
});

test('a page that may not sound leaves its clips to those in OBS', async () => {
  const { say, queue, now, waiting, stop } = setUp();
  const refuse = () => queue.markEnded(queue.snapshot()[0]!.id, 'play() rejected: click first');
  // With two players, one refusal still leaves a page that may play the clip. The second refusal
  // uses up both, and the clip goes.
  now.players = 2;
  say();
  refuse();
  expect(waiting()).toHaveLength(1);
  refuse();
  expect(waiting()).toEqual([]);
  await stop();
});

test('what was cut off mid-sentence has ended, for actions that turned the music down', async () => {
  const { say, queue, moments, frames, stop } = setUp();
  for (const user of ['Bob', 'Cat', 'Dan']) say({ user });
  const [first, second] = queue.snapshot();
  expect([queue.remove('unknown'), queue.remove(second!.id)]).toEqual([false, true]);
  queue.markStarted(first!.id);
  // For a clip that is sounding, removal sends the page a "skip", and the item stays until its end
  // is known. That is why Bob is still there after `clearPending`.
  expect(queue.remove(first!.id)).toBe(true);
  queue.clearPending();
  expect(queue.snapshot()).toMatchObject([{ user: 'Bob', state: 'speaking' }]);
  queue.stop();
  // Stopping the queue must give Bob's line its end, or actions that turned the music down at its
  // start would leave it down.
  expect(moments()).toEqual(['start Bob: line 1', 'end Bob: line 1']);
  expect(
    frames()
      .filter(({ type }) => type === 'tts:control')
      .map(({ action }) => action),
  ).toEqual([...['skip', 'clearPending', 'stop']]);
  await stop();
});

test('a program that speaks by itself gets a line when the one before has ended, and is missed when it is gone', async () => {
  const { speaker, heard } = newSpeaker();
  const handed: HandedOver = { ok: true, alias: 'Rex', speaker };
  const { say, waiting, queue, settings, health, frames, moments, stop } = setUp({}, handed);
  settings.ttsEngine = 'SpeakerBot';
  say({ text: 'short' });
  say({ text: 'long '.repeat(30), user: 'Bob' });
  say({ text: 'last', user: 'Cat' });
  // The app starts the program itself, so the first line is speaking at once, without a report
  // from a page.
  expect(queue.snapshot()).toMatchObject([
    { alias: 'Rex', engine: 'speakerbot', state: 'speaking', src: '' },
    { state: 'queued' },
    { state: 'queued' },
  ]);
  // The program reports no end, so the app goes by time: two seconds are enough for "short", and
  // the long line follows.
  await wait(2);
  const started = ['start Alice: short', 'end Alice: short', expect.stringMatching(/^start Bob/)];
  expect([waiting().length, moments()]).toEqual([2, started]);
  expect(heard.splice(0)).toEqual(['speak', 'speak']);
  queue.skip();
  await wait(2);
  // Skipping stops Bob's line and starts Cat's at once, which has ended by itself two seconds
  // later.
  expect([waiting(), heard.splice(0)]).toEqual([[], ['stop', 'speak']]);
  for (const user of ['Dan', 'Eve']) say({ user });
  queue.stop();
  expect([waiting(), heard]).toEqual([[], ['speak', 'stop']]);

  frames();
  // `setUp` holds this same object, so from here on the service answers that it is closed.
  delete handed.speaker;
  Object.assign(handed, { ok: false, error: 'closed', down: 'Open it.' });
  const told = () => frames().filter(({ type }) => type === 'ttsEngineDown');
  expect([say(), say(), say()]).toEqual(['closed', 'closed', 'closed']);
  // Three lines fail but one notice goes out, with the count as it stood then. A minute later the
  // next failure may tell again, and its count of 4 includes the lines skipped in between.
  expect(told()).toMatchObject([{ state: 'down', engine: 'speakerbot', reason: 'Open it.', skipped: 1 }]);
  await wait(60);
  say();
  expect(told()).toMatchObject([{ skipped: 4 }]);
  // Looking again at the same enabled engine proves nothing about the program, so the state stays
  // down. A change of engine clears it, and one "ok" is sent although `clear` is called as well.
  health.reconcile({ engine: 'speakerbot', enabled: true });
  expect([health.snapshot().state, told()]).toEqual(['down', []]);
  health.reconcile({ engine: 'other', enabled: true });
  health.clear();
  expect([health.snapshot(), told()]).toEqual([
    { state: 'ok' },
    [{ type: 'ttsEngineDown', state: 'ok', engine: 'speakerbot' }],
  ]);
  await stop();
});

test.each([['native'], ['talkmodachi'], ['speakerbot']])(
  'what a moderator takes away is spoken no more: %s',
  async ttsEngine => {
    const { speaker, heard } = newSpeaker();
    const isPage = ttsEngine !== 'speakerbot';
    const made = setUp({}, isPage ? undefined : { ok: true, speaker });
    const { say, queue, waiting, frames, moments, stop } = made;
    made.settings.ttsEngine = ttsEngine;
    say({ user: 'Bob', userId: '7', msgId: 'b1', text: 'one' });
    say({ user: 'Cat', userId: '8', msgId: 'c1', text: 'two' });
    say({ user: 'Bob', userId: '7', msgId: 'b2', text: 'three' });
    say({ user: 'Dan', userId: '9', msgId: 'd1', text: 'four' });
    // A page has to report the start; the speaker's first line is already under way.
    if (isPage) queue.markStarted(queue.snapshot()[0]!.id);
    frames();
    const remove = (removal: { msgId?: string; userId?: string; all?: true }) =>
      queue.noteRemoval({ platform: 'twitch', msgId: null, userId: null, all: false, ...removal });
    remove({ msgId: 'c1', userId: '8' });
    expect(waiting()).toEqual(['Bob: one', 'Bob: three', 'Dan: four']);
    // Without a message id, the removal covers all of the viewer's lines, the one being spoken
    // included.
    remove({ userId: '7' });
    expect(waiting()).toEqual(['Dan: four']);
    const ends = frames().filter(({ type }) => type === 'tts:speechEnd');
    expect(ends.map(({ reason }) => reason)).toEqual(Array(3).fill('removed'));
    expect(moments().slice(0, 2)).toEqual(['start Bob: one', 'end Bob: one']);
    // Bob's line is stopped in mid-speech and Dan's starts next; "three" was removed before its
    // turn.
    if (!isPage) expect(heard).toEqual(['speak', 'stop', 'speak']);
    // Clearing the chat takes nobody's money for nothing.
    say({ user: 'Eve', userId: '10', msgId: 'e1', text: 'five', bits: 1 });
    remove({ all: true });
    expect(waiting()).toEqual(['Eve: five']);
    await stop();
  },
);

test('viewers choose their voice from chat, and moderators silence all of them', async () => {
  const { say, command, queue, settings, frames, stop } = setUp({
    ignoredAliasIds: ['c'],
    lockedVoices: ['rex'],
  });
  const speech = settings.nativeTts;
  const mod = { user: 'Mo', role: 'broadcaster' } as const;
  const replies = (from: Partial<ChatLine>, ...texts: string[]) =>
    texts.map(text => command(text, from).reply);

  expect(command('!voicesx')).toEqual({ handled: false });
  // The echo of a redemption is taken as handled but gets no answer.
  expect(command('!voices', { isRedemptionEcho: true })).toEqual({ handled: true });
  // The answers build on each other: the second "!voice" reports what "!VOICE brian" has just set.
  // Cloud is ignored by id, so it is neither listed nor found.
  expect(replies({ user: 'Bob' }, '!voices', '!voice', '!VOICE brian', '!voice', '!voice cloud')).toEqual([
    'Voices: Ann, Brian',
    '@Bob you use the default voice (Ann). Pick yours with !voice <name>.',
    '@Bob voice set to Brian.',
    '@Bob your voice is Brian. Pick another with !voice <name>.',
    '@Bob voice "cloud" not found. Try !voices.',
  ]);
  expect(frames()).toEqual([{ type: 'tts:userVoiceSet', user: 'bob', alias: 'b', aliasName: 'Brian' }]);
  speech.aliases[1]!.name = 'Zoé';
  // Accents don't count, so viewers can type the name on any keyboard.
  expect(replies({ user: 'Bob' }, '!voice zoe')).toEqual(['@Bob voice set to Zoé.']);
  speech.aliases[1]!.name = 'Brian';
  speech.engines.sapi!.enabled = false;
  // Ann and Brian both use the engine just switched off, and a voice that can't speak isn't
  // offered.
  expect(replies({ user: 'Bob' }, '!voices')).toEqual(['No voices available.']);
  speech.engines.sapi!.enabled = true;

  // Makes 5000 entries: "rex", then "v0" to "v4998". The next choice has to push one out.
  speech.userVoices = Object.fromEntries(
    ['rex', ...Array(4999).keys()].map(name => [`v${name}`.replace('vrex', 'rex'), 'a']),
  );
  expect(replies({ user: 'Rex' }, '!voice brian')).toEqual(['@Rex the streamer chose your voice: Ann.']);
  expect(replies({ user: 'レックス', userName: 'rex' }, '!voice brian')).toEqual([
    '@レックス the streamer chose your voice: Ann.',
  ]);
  command('!voice brian', { user: '__proto__' });
  const names = Object.keys(speech.userVoices);
  // The oldest entry goes, but not a locked one: "rex" stays first and "v0" is gone. With the
  // platform in front, "__proto__" becomes an ordinary key.
  expect([names.length, names[0], names[1], names.at(-1)]).toEqual([5000, 'rex', 'v1', 'twitch:__proto__']);
  // A namesake has their own, and what was chosen when a name was enough goes on for everybody of it.
  speech.userVoices = { bob: 'a', '@tube': 'b' };
  command('!voice brian', { user: 'Bob', platform: 'kick' });
  expect(replies({ user: 'Bob' }, '!voice')[0]).toContain('your voice is Ann');
  expect(replies({ user: 'Bob', platform: 'kick' }, '!voice')[0]).toContain('your voice is Brian');
  expect(replies({ user: '@Tube', platform: 'youtube' }, '!voice')[0]).toContain('your voice is Brian');
  // A viewer whose own name looks like a key for Kick must not get the voice of Kick's Bob.
  expect(replies({ user: 'kick:Bob', platform: 'youtube' }, '!voice')[0]).toContain('the default voice');

  say({ user: 'Bob' });
  // A viewer without the right gets no answer, yet the command counts as handled. Bob's line is
  // waiting but hasn't started, so there is nothing to skip.
  expect([command('!stop'), replies(mod, '!skip')]).toEqual([{ handled: true }, ['Nothing speaking.']]);
  // Song requests know the same word.
  settings.music.enabled = true;
  // With nothing being spoken, the word is left to the song requests. Once a clip has started,
  // speech takes it.
  expect(command('!skip', mod)).toEqual({ handled: false });
  queue.markStarted(queue.snapshot()[0]!.id);
  expect(command('!skip', mod)).toMatchObject({ reply: 'Skipped Bob.', others: ['Bob'] });
  // The skipped line is still counted, because the page hasn't reported its end yet.
  expect(replies(mod, '!stop now')).toEqual(['TTS queue cleared (1).']);
  settings.ttsEngine = '';
  expect(command('!skip', mod)).toEqual({ handled: false });
  await stop();
});

test('tools that know Speaker.bot speak through the app once they are let in', async () => {
  const { api, settings, frames, waiting, queue, stop } = setUp({
    wsApi: { enabled: false, password: 'secret' },
  });
  // Two plain objects stand for two connections; what counts is which object it is.
  const [tool, other] = [{}, {}];
  const ask = (request: string, fields: object = {}, socket = tool) =>
    api.handleMessage(socket, JSON.stringify({ id: 7, request, ...fields }));
  expect(await ask('Speak', { message: 'hi' })).toBeNull();
  settings.nativeTts.wsApi.enabled = true;
  // A message that is no request, text that isn't JSON, and a name that every object inherits all
  // go unanswered.
  expect([
    await api.handleMessage(tool, '{"type":"x"}'),
    await api.handleMessage(tool, 'x'),
    await ask('toString'),
  ]).toEqual([null, null, null]);

  const refused = (error: string) => ({ id: 7, status: 'error', error });
  expect([await ask('Subscribe'), await ask('GetAliases')]).toEqual([
    { id: 7, status: 'ok' },
    refused('not authenticated'),
  ]);
  expect(await ask('Authenticate', { password: 'guess' })).toEqual(refused('invalid password'));
  expect(await ask('Authenticate', { password: 'secret' })).toEqual({ id: 7, status: 'ok' });
  // Letting in one connection doesn't let in another.
  expect(await ask('GetVoices', {}, other)).toEqual(refused('not authenticated'));
  expect(await ask('GetVoices')).toMatchObject({
    voices: [{ id: 'a', alias: 'Ann', engine: 'sapi' }, {}, {}],
  });

  // A voice that doesn't exist is refused instead of being replaced by the default one.
  expect([await ask('Speak', { text: ' ' }), await ask('Speak', { text: 'hi', voice: 'nobody' })]).toEqual([
    ...[refused('empty message'), refused('no voice resolved')],
  ]);
  // The name matches despite the space and the capitals. The volume asked for takes the place of
  // Brian's own 50, hence 0.2 and not 0.1.
  expect(await ask('Speak', { message: 'hi', voice: ' BRIAN', volume: 20 })).toMatchObject({ status: 'ok' });
  expect(frames().at(-1)).toMatchObject({
    type: 'ttsAudio',
    alias: 'Brian',
    volume: 0.2,
    text: 'hi',
    user: 'WSApi',
  });
  const { id } = queue.snapshot()[0]!;
  queue.markStarted(id);
  queue.markEnded(id);
  expect(frames().filter(({ type }) => String(type).startsWith('Speaker.'))).toEqual([
    { type: 'Speaker.Started', speechId: id, message: 'hi', user: 'WSApi', voice: 'Brian' },
    { type: 'Speaker.Completed', speechId: id, message: 'hi', user: 'WSApi', voice: 'Brian' },
  ]);
  // Lines from tools pass the same gate as chat, under the name WSApi, so the streamer can refuse
  // them like a viewer.
  settings.nativeTts.users.denyList = ['wsapi'];
  expect(await ask('Speak', { message: 'hi' })).toEqual(refused('gate: user denied'));
  await ask('Stop');
  expect(waiting()).toEqual([]);
  await stop();
});

test('a command is answered on screen, and in the chat that asked where the streamer wants it', async () => {
  const { answer, reply, settings, frames, stop } = setUp();
  const ask = (fields: Partial<ChatLine>) => answer({ text: '!voices', channelId: '2', ...fields });
  // The result says whether the line was a command, and so whether it was answered at all.
  expect([ask({ text: 'hello' }), ask({}), ask({ platform: 'kick' })]).toEqual([false, true, true]);
  const [onTwitch, onKick] = frames();
  expect([onTwitch, onKick]).toMatchObject([{ platform: 'twitch', user: 'Alice' }, { platform: 'kick' }]);
  expect(reply).not.toHaveBeenCalled();
  settings.nativeTts.commands.replyInChat = true;
  for (const platform of ['twitch', 'kick'] as const) ask({ platform });
  // The chat gets the same text as the screen. `{}` matches any object, so for Kick nothing is
  // claimed about the channel.
  expect(reply.mock.calls).toMatchObject([
    ['twitch', onTwitch!.text, { channelId: '2' }, []],
    ['kick', onKick!.text, {}, []],
  ]);
  await stop();
});
