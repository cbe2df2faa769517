/*
 * Runs one long stream through a series of troubles and counts what was lost or doubled. Between
 * troubles, goesOn proves that everything works again: the platforms are live, the app is
 * followed, and new lines and gifts get through. The order matters: a film runs first, OBS takes
 * over, two platforms fail, the network goes, and the app is killed last. The totals are then
 * asked of the restarted app, so they include what had to survive the kill.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { createViewers, type Viewers } from '../test/evening/viewers.ts';
import { canStream, startStreaming } from '../test/services/streamer.ts';
import { PLATFORMS, type Studio, startStudio, until } from './onAir/studio.ts';
import type { Measure } from './run.ts';

const OFFLINE_MS = 10_000;
/** Between two troubles. */
const LINES = 100;
const SUPPORTERS = 12;

/** Ends once a crash costs nothing: the last second's lines and support are on disk. */
async function allIsSaved({ streamer }: Studio, viewers: Viewers) {
  // Looks at the files themselves, since what the app answers could still be in its memory alone.
  const read = (name: string) => readFileSync(join(streamer.folder, 'Sendaro', name), 'utf8');
  await until(() => {
    const logs = readdirSync(join(streamer.folder, 'Sendaro', 'chat-logs'));
    const chat = logs.map(name => read(join('chat-logs', name))).join('');
    // The quotes keep a line from being found inside a longer one.
    return viewers.said.every(line => chat.includes(`"${line}"`));
  });
  // Taken once, so nobody may give any more while this waits.
  const given: Record<string, number> = viewers.given();
  await until(() => {
    const goals: { type: string; current: number }[] = JSON.parse(read('config.json')).settings.goals.items;
    // Tips in other currencies count by their worth in dollars.
    return goals.every(({ type, current }) => type === 'donations' || current === given[type]);
  });
}

/** Everything at once: what is lost when platforms refuse, the network goes and the app is killed. */
export async function run(): Promise<Measure[]> {
  const what = `a stream to ${PLATFORMS} platforms with everything on`;
  if (!canStream) return [{ what, result: 'no FFmpeg here' }];
  const studio = await startStudio();
  const { streamer, spotify, platforms, network, website, deck, shown, app, relay, vitals } = studio;
  const viewers = createViewers(streamer);
  let supporters = 0;
  // Counts starts over all platforms, so a stream that broke off and came back shows up even if it
  // is live again when looked at.
  const started = () => platforms.reduce((sum, { seen }) => sum + seen.started, 0);
  const allLive = () => until(() => platforms.every(one => one.isLive()));
  async function goesOn() {
    await allLive();
    await until(() => streamer.isFollowedBy(app()));
    viewers.write(LINES);
    viewers.give(SUPPORTERS);
    supporters += SUPPORTERS;
    // Checks the lines of all earlier calls as well, so it does not return while a single one is
    // missing.
    await until(() => viewers.said.every(line => shown.includes(line)));
  }

  // A film first, from which OBS takes over.
  await until(async () => (await relay()).running);
  await app().request('POST /api/relay/video/start', { loop: true });
  await goesOn();
  const streaming = startStreaming((await relay()).ingest.main);
  await until(async () => (await relay()).ingestSource === 'obs' && (await relay()).feeds.main.online);
  spotify.player.play('morning');
  streamer.twitch.chat({ user: 'Ann', text: '!play heron' });
  await until(() => spotify.player.queue().length > 0);
  await goesOn();
  // The starting point for both comparisons, taken once film, OBS and music have settled.
  const [before, starts] = [await vitals(), started()];

  // One platform drops the stream, and another one refuses it for a while.
  platforms[0]!.drop();
  platforms[1]!.state.mood = 'hangs up';
  platforms[1]!.drop();
  // Waits until the app has noticed the refusal; if the mood changed back at once, the trouble
  // might pass unseen.
  await until(async () => (await relay()).destinations[1]!.state === 'reconnecting');
  platforms[1]!.state.mood = 'well';
  await goesOn();
  // The two platforms that were dropped may start once more each. With 20 starts before and 23
  // now, 23 - 20 - 2 leaves 1 stream that ended for no reason of its own.
  const others = started() - starts - 2;

  network.lose();
  await wait(OFFLINE_MS);
  network.restore();
  const back = performance.now();
  await goesOn();
  // Includes the lines and gifts of goesOn, so it tells when everything worked again, not just
  // when the connections stood.
  const backAfter = (performance.now() - back) / 1000;
  // Has to come before the kill, as a new process starts with a heap that cannot be compared.
  const after = await vitals();

  // What is not yet on disk would be lost by the kill and spoil the counts below.
  await allIsSaved(studio, viewers);
  await studio.killApp();
  await goesOn();

  const { platforms: counted } = await app().request('GET /api/metrics/overview');
  const chats = counted.reduce((sum, one) => sum + one.chats, 0);
  const { streams } = await app().request('GET /api/datalog/streams');
  // Gifts have rows too: 502 lines and five rounds of 12 gifts make 562.
  const rows = streams.reduce((sum, { count }) => sum + count, 0);
  // Read while the studio still runs, before stopping it changes what the deck shows.
  const isFollowed = website.frames.length > 0 && deck.says('golive') !== '';
  await streaming.stop();
  await studio.stop();

  // The song request is a line too, and so is the bot's answer to it.
  const said = viewers.said.length + 2;
  const growth = after.heapMB - before.heapMB;
  return [
    {
      what: `${what}: ${said} lines`,
      result: `${shown.length} shown, ${chats} counted`,
      goal: 'each once',
      ok: shown.length === said && chats === said,
    },
    {
      what: `its chat log, with ${supporters} gifts`,
      result: `${rows} rows`,
      goal: String(said + supporters),
      ok: rows === said + supporters,
    },
    {
      what: 'streams that another platform’s trouble ended',
      result: String(others),
      goal: '0',
      ok: others === 0,
    },
    { what: 'the account’s website and the deck', result: isFollowed ? 'followed' : 'lost', ok: isFollowed },
    { what: `all is back after ${OFFLINE_MS / 1000} s offline`, result: `${backAfter.toFixed(0)} s later` },
    {
      what: 'main process: heap, sockets and timers meanwhile',
      result: `${growth.toFixed(1)} MB more, ${before.alive}, later ${after.alive}`,
      goal: 'where it was',
      ok: growth < 10,
    },
  ];
}
