/*
 * Runs the whole preflight over the app's own requests, against a real server that is linked to
 * local test services. The services and the server start once, and the tests share them in order:
 * the first breaks many things and reads the report, the second mends them from that report, and
 * the later ones build on the settings that are left. A test that is run alone or moved may
 * therefore fail. Most expectations go through issuesOf, which keeps just the failures and
 * warnings.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { PreflightReport } from '#shared/contract/preflight.ts';
import type { Action } from '#shared/settings/actions.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { DISCORD_LINK, type DiscordStandIn, startDiscord } from '../../../test/services/discord.ts';
import { type ObsStandIn, startObs } from '../../../test/services/obs.ts';
import { type SpeechServices, startSpeech } from '../../../test/services/speech.ts';
import { type SpotifyStandIn, startSpotify } from '../../../test/services/spotify.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { signIn } from '../../../test/signIn.ts';
import { until } from '../../../test/until.ts';

/**
 * Filled in beforeAll and shared by the tests, so a change to their state lasts into the next
 * test.
 */
let app: RunningServer;
let obs: ObsStandIn;
let twitch: Twitch;
let spotify: SpotifyStandIn;
let discord: DiscordStandIn;
let speech: SpeechServices;

beforeAll(async () => {
  // These come first because the server needs their addresses when it starts. The names on the
  // left must stand in the order of the calls.
  [obs, twitch, spotify, discord, speech] = await Promise.all([
    startObs(),
    startTwitch(),
    startSpotify(),
    startDiscord(),
    startSpeech(),
  ]);
  app = await startServer({
    services: { ...twitch.services, ...spotify.services, ...discord.services, ...speech.services },
    // Signs in to Twitch and Spotify without a login page. The Spotify tokens count from now, so
    // they are good for 3600 seconds, longer than the tests take.
    prepare(store) {
      signIn(store, twitch);
      store.updateConnections({ kick: { enabled: false } });
      store.updateSpotifyAuth({
        clientId: 'client',
        tokens: { access_token: 'key', refresh_token: 'refresh', expires_in: 3600, obtained_at: Date.now() },
      });
    },
  });
  // The port and the password are known only once the OBS service runs, so this link is made
  // through the settings afterwards.
  await app.request('POST /api/settings', {
    actions: { obs: { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password } },
  });
  // The three waits let OBS, the chat subscription and the Twitch connection settle. A run before
  // that could report links that are merely still being made.
  await until(async () => (await app.request('GET /api/obs/status')).connected);
  await until(() => twitch.events.subscriptions.some(({ type }) => type === 'channel.chat.message'));
  // The connection state is read from the config that a new page gets. Each try closes its socket
  // again, so none of these pages stays connected.
  await until(async () => {
    const { config, socket } = await app.openPage();
    socket.close();
    return config.connStatus?.twitch?.state === 'connected';
  });
});
afterAll(async () => {
  // The server goes first, so that it doesn't lose its services while it still runs.
  await app.end();
  await Promise.all([obs.stop(), twitch.stop(), spotify.stop(), discord.stop(), speech.stop()]);
});

/** What isn't fine, as "fail: OBS isn't open (its detail)". */
const issuesOf = ({ groups }: PreflightReport) =>
  groups
    .flatMap(({ checks }) => checks)
    .filter(({ status }) => status === 'fail' || status === 'warn')
    .map(({ status, label, detail }) => `${status}: ${label} (${detail})`);

/** A page in OBS, which answers as our pages do. */
async function openInObs(query: string) {
  // The user agent is what marks this page as one inside OBS, and not in an ordinary browser.
  const page = await app.openPage(query, { 'user-agent': 'Mozilla/5.0 OBS/31.0.0' });
  // The answer repeats the id of the ping, which ties it to the run that asked, and names the page
  // by its query, such as "view=ttsaudio".
  page.socket.on('message', text => {
    const frame = JSON.parse(String(text));
    // Other frames reach the page too, and must stay unanswered.
    if (frame.type !== 'preflightPing') return;
    page.socket.send(JSON.stringify({ type: 'preflightPong', id: frame.id, client: query }));
  });
  return page;
}

/**
 * Counts on through the whole file, so actions get a1, a2 and so on and never share an id. Step
 * ids start at s0 in each action, so they are unique only within one.
 */
let made = 0;
const action = (name: string, ...events: { type: string; [field: string]: unknown }[]): Action => ({
  id: `a${++made}`,
  name,
  triggers: [],
  events: events.map((step, index) => ({ id: `s${index}`, ...step })),
});

// Sets up sources, rewards, devices and actions that are broken in different ways, next to some
// that work. The full list is compared, so a false alarm fails this test just as a missed problem
// does.
test('names what would fail on stream, each with its reason, and nothing that works', async () => {
  const { state } = obs;
  state.addGroup('Live', 'Overlays');
  // Only the speech page is opened below, so this source has the right address but nobody answers
  // for it. The source of another tool must not be reported at all.
  state.addInput('Our chat', 'browser_source', { url: `${app.address}/?obs=1` });
  state.addInput('Speech', 'browser_source', { url: `${app.address}/?view=ttsaudio` });
  state.addInput('Another tool', 'browser_source', { url: 'http://localhost:8080/overlay' });
  // One sound is muted and the other turned down to 0. Both count as unheard, and only because no
  // sound is left does the report say that the stream is silent.
  state.inputs.get('Desktop Audio')!.muted = true;
  state.inputs.get('Mic/Aux')!.volume = 0;
  const page = await openInObs('view=ttsaudio');
  // Twitch keeps those of dead sessions, and lists them first.
  const [living] = twitch.events.subscriptions;
  // Copies of a living subscription that differ in id and status. With 100 of them in front, the
  // first living one moves from index 0 to index 100, so a check that reads just the start of the
  // list would find none alive.
  const dead = Array.from({ length: 100 }, (_, id) => ({
    ...living!,
    id: `${id}`,
    status: 'websocket_disconnected',
  }));
  twitch.events.subscriptions.unshift(...dead);
  // Same title as the reward of an action below, but the id is "new" and not "old". Matching by
  // title would hide that the action's reward is gone.
  twitch.state.otherRewards = [{ id: 'new', title: 'Hydrate', cost: 1, is_enabled: true, is_paused: false }];
  // The webhook still stands in the settings, so only asking Discord can show that it was deleted.
  discord.state.deleted = true;
  Object.assign(spotify.state.devices[0]!, { name: 'Phone', type: 'Smartphone' });

  // The link to OBS is sent along with the new actions, as the checks of scenes and sources need
  // it.
  const { obs: link } = app.store.settings.actions;
  // "Fine" holds what can't or needn't be looked up, such as a scene named by a variable and a
  // jump to the end, and "Any reward" names no reward; neither may appear in the list. "Broken"
  // has six enabled steps that give eight reasons: the first finds neither scene nor source, and
  // the web request has a bad header and a bad link. Its disabled speak step gives none.
  await app.request('POST /api/settings', {
    productionMode: false,
    ttsEngine: 'native',
    nativeTts: { aliases: [{ id: 'v', name: 'Anna', engine: 'edge', voice: 'x' }] },
    tts: { twitch: { enabled: true, audience: 'fansClub' } },
    preflight: { requiredApps: [{ name: 'Fishing', exe: 'No Such Game.exe', reason: '!fish' }] },
    sendaroBot: { enabled: true, platforms: { twitch: true, tiktok: true } },
    music: { enabled: true },
    actions: {
      obs: link,
      discord: { webhooks: [{ id: 'w', name: 'Clips', url: DISCORD_LINK }] },
      items: [
        action(
          'Fine',
          { type: 'obs_source_toggle', scene: 'Live', source: 'Overlays' },
          { type: 'obs_vertical_scene', scene: 'Vertical' },
          { type: 'obs_scene', scene: '{var.scene}' },
          { type: 'goto', targetId: '__end__' },
        ),
        { ...action('Any reward'), triggers: [{ type: 'twitch_redeem', params: {} }] },
        {
          ...action('A reward that was made anew'),
          triggers: [{ type: 'twitch_redeem', params: { rewardId: 'old', rewardTitle: 'Hydrate' } }],
        },
        action(
          'Broken',
          { type: 'obs_source_hide', scene: 'Gone', source: 'Lost' },
          { type: 'obs_source_hide', scene: 'Live', source: 'Title' },
          { type: 'http', headers: 'x', url: 'nowhere' },
          { type: 'discord_webhook', webhookId: 'w' },
          { type: 'discord_webhook', webhookId: 'gone' },
          { type: 'random_branch', branches: '[{"jumpToId":"gone"}]' },
          { type: 'speak', text: 'hi', enabled: false, engine: 'speakerbot' },
        ),
      ],
    },
  });
  // A username with the connection switched off is no problem to report.
  app.store.updateConnections({ tiktok: { enabled: false, username: 'me' } });

  // Both are sent at once, so the second joins the run of the first and its missing `audible` has
  // no effect.
  const [report, joined] = await Promise.all([
    app.request('POST /api/preflight/run', { audible: true }),
    app.request('POST /api/preflight/run', {}),
  ]);
  // Equal down to `ranAt` and `durationMs`, which two separate runs would hardly share.
  expect(joined).toEqual(report);
  expect(await app.request('GET /api/preflight/last')).toEqual(report);
  // The lines follow the order of the groups, from speech to system. Groups without a problem
  // leave no trace here.
  expect(issuesOf(report)).toMatchInlineSnapshot(`
    [
      "fail: Test line failed to speak (The engine didn't answer. Check that it's running and that its volume is up.)",
      "warn: Spotify is playing on your smartphone ("Phone") (Requests will queue there, not on this PC, so they won't be on stream unless you capture that audio. Open Spotify on this PC and switch playback to it (Spotify → Connect to a device).)",
      "fail: Fishing isn't open (Needed for: !fish. Open it before you go live.)",
      "fail: "Chat" points at the wrong address (This source's link doesn't match this Sendaro. Open OBS Sources, copy the link again and paste it into this source in OBS.)",
      "warn: Chat overlay isn't responding (OBS source "Our chat" isn't reacting. Click Refresh source. If it keeps happening, open that source's properties in OBS and turn off "Shutdown source when not visible".)",
      "warn: Couldn't read Windows audio settings (Windows and Mac only)",
      "fail: Your stream has no sound ("Mic/Aux", "Desktop Audio": muted or turned all the way down, so viewers would hear nothing.)",
      "fail: A reward that was made anew (Channel-point reward "Hydrate" was deleted on Twitch)",
      "fail: Broken (OBS scene "Gone" doesn't exist · OBS source "Lost" doesn't exist · OBS scene "Live" has no source "Title" · A web request step has extra header text that isn't valid · A web request step has a link that doesn't work: "nowhere" · Discord webhook "Clips" was deleted on Discord · This step's webhook was deleted. Pick another one. · A step jumps to another step that was deleted)",
      "warn: Tests are unlocked (Test buttons can send fake chat and alerts to your stream. Open Test mode in the top bar and press Lock tests before you stream.)",
    ]
  `);
  page.socket.close();
});

// Starts from the report that the test before left behind, and sends back what its checks offer
// for mending, as a click would.
test('mends on a click, and then finds nothing to fix', async () => {
  const { state } = obs;
  const { groups } = (await app.request('GET /api/preflight/last')) as PreflightReport;
  // Many checks carry null here; the empty list drops those.
  const fixes = groups.flatMap(({ checks }) => checks).flatMap(({ fix }) => fix ?? []);
  // An empty object when nothing matches, so a missing offer shows up as a failed request or
  // expectation below.
  const fixOf = (action: string) => fixes.find(fix => fix.action === action) ?? {};
  await app.request('POST /api/preflight/obs-sound', fixOf('obsSound'));
  // One request mends both sounds: the muted one is heard again, and the one at 0 is back at 1.
  expect([state.inputs.get('Desktop Audio')!.muted, state.inputs.get('Mic/Aux')!.volume]).toEqual([false, 1]);
  expect(await app.request('POST /api/preflight/obs-refresh', fixOf('obsRefresh'))).toEqual({ ok: true });
  // The last thing asked of OBS is to press the refresh button of the one source that didn't
  // answer.
  expect(obs.asked.at(-1)).toMatchObject({ data: { inputName: 'Our chat', propertyName: 'refreshnocache' } });

  // The source with the wrong address is simply taken away.
  state.inputs.delete('Chat');
  // Now a page answers for each of the two remaining overlay addresses.
  const pages = await Promise.all([openInObs('obs=1'), openInObs('view=ttsaudio')]);
  spotify.state.devices[0]!.type = 'Computer';
  const { obs: link, items } = app.store.settings.actions;
  // Clears the rest: tests are locked, the voice uses an engine that answers here, no program is
  // required, and slice(0, 1) keeps only "Fine".
  await app.request('POST /api/settings', {
    productionMode: true,
    tts: { twitch: { enabled: true, audience: 'everyone' } },
    nativeTts: { aliases: [{ id: 'v', name: 'Anna', engine: 'streamelements', voice: 'Amy' }] },
    preflight: { requiredApps: [] },
    sendaroBot: { platforms: { twitch: true, tiktok: false } },
    actions: { obs: link, items: items.slice(0, 1) },
  });
  const report = await app.request('POST /api/preflight/run', { audible: true });
  // Only this computer's own sound can't be read.
  expect(issuesOf(report)).toEqual([expect.stringContaining('audio settings')]);
  const labels = report.groups.flatMap(({ checks }) => checks).map(({ label }) => label);
  expect(labels).toContain('Spoke a test line');
  // Exactly one entry: the failed line of the first test isn't among them, and this run spoke just
  // once.
  expect(speech.spoken.map(({ engine }) => engine)).toEqual(['streamelements']);
  for (const { socket } of pages) socket.close();
});

// A scene that is missing from the open collection may exist in another, so this is a warning.
// "Broken" got a failure for the same kind of gap in the first test.
test('calls nothing broken that another scene collection may have', async () => {
  const { obs: link, items } = app.store.settings.actions;
  obs.state.sceneCollections = ['Games', 'Outdoors'];
  const walk = action('Walk', { type: 'obs_source_show', scene: 'Street', source: 'Map' });
  await app.request('POST /api/settings', { actions: { obs: link, items: [...items, walk] } });
  // Other warnings may stand beside it, so only this line is looked for.
  expect(issuesOf(await app.request('POST /api/preflight/run', {}))).toContain(
    'warn: Walk ("Street" isn\'t in the scene collection that is open in OBS · "Map" isn\'t in the scene collection that is open in OBS)',
  );
});

// The settings may hold a number where a name belongs. The run has to survive that and show it as
// text.
test('checks an action that a hand-written file calls by a number', async () => {
  const { obs: link } = app.store.settings.actions;
  const step = { type: 'http', url: 'nowhere' };
  await app.request('POST /api/settings', {
    actions: { obs: link, items: [{ ...action('', step), name: 7 }] },
  });
  // The broken link makes the action fail, which brings its label "7" into the list.
  expect(issuesOf(await app.request('POST /api/preflight/run', {}))).toContainEqual(
    expect.stringMatching(/^fail: 7 \(/),
  );
});

// Programs are launched by the id of a list entry, never by a path in the request.
test('starts only what the streamer has listed, and says what it can’t do', async () => {
  const requiredApps = [
    { id: 'game', name: 'Game', path: 'steam://rungameid/123' },
    { id: 'bare', name: 'Bare' },
    { id: 'other', name: 'Other', path: 'steam://run/123' },
  ];
  await app.inWindow('POST /api/settings', { preflight: { requiredApps } });
  const launch = (id: string) => app.inWindow('POST /api/preflight/launch', { id });
  expect(await launch('game')).toEqual({ ok: true });
  // Listed, but without a path, so there is nothing to start.
  expect(await launch('bare')).toEqual({ error: 'No launch path saved for that program' });
  // A link that would be fine as a path is no id of a listed program, so it is refused.
  expect(await launch('steam://rungameid/5')).toMatchObject({ error: expect.any(String) });
  // Being listed isn't enough: the path must also be of a kind that may start, and "run" is not
  // "rungameid".
  expect(await launch('other')).toMatchObject({ error: expect.stringContaining('can be launched') });
  // Of the four launches only the first reached the system.
  expect(app.opened).toEqual(['steam://rungameid/123']);
  // Moves OBS to another machine, whose programs can't be started from here.
  await app.inWindow('POST /api/settings', { actions: { obs: { enabled: true, host: '192.168.1.5' } } });
  expect(await app.request('POST /api/preflight/open-obs')).toEqual({
    error: expect.stringContaining('on another PC'),
  });
  expect(await app.request('POST /api/preflight/show')).toEqual({ error: 'not available' });
  // The first item names no sound and the second isn't an object, so none is left to mend.
  expect(await app.request('POST /api/preflight/obs-sound', { items: [{ unmute: true }, 5] })).toEqual({
    error: 'missing items',
  });
});
