import type { ConnectorCallbacks } from '#shared/records.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { createBackoff } from '../lib/backoff.ts';
import { guard } from '../lib/guard.ts';
import { createSeen } from '../lib/seen.ts';
import { entriesOf, type Helix, isGood } from './twitchAuth.ts';
import type { EventSubConfig } from './twitchEvents/index.ts';

const POLL_MS = 10_000;
/** Twitch lists a clip up to a minute after it was made. */
const LOOKBACK_MS = 60_000;
const CATCHUP_MAX_MS = 15 * 60_000;
const MAX_BACKOFF_MS = 120_000;
const SEEN_MAX = 500;
/** Less than this is the way of an answer, and no wrong clock. */
const WRONG_CLOCK_MS = 5000;

type Config = Pick<EventSubConfig, 'clientId' | 'userId' | 'getToken'> & Pick<ConnectorCallbacks, 'onEvent'>;

const text = (clip: unknown, name: string) => toText(own(clip, name));
const madeAt = (clip: unknown) => text(clip, 'created_at');

/** Tells of new clips by asking for them: Twitch doesn't say when one is made. */
export function createTwitchClips({ helix }: { helix: Helix }) {
  const seen = createSeen(SEEN_MAX);
  const backoff = createBackoff({ base: 2 * POLL_MS, cap: MAX_BACKOFF_MS, spread: 0 });
  let config: Config | null = null;
  let timer: NodeJS.Timeout | undefined;
  let wait = POLL_MS;
  /** Older clips are no news. */
  let baseline = 0;
  let lastGood = 0;
  /** So much this PC's clock is ahead of Twitch's: there are no clips of the future. */
  let aheadMs = 0;
  const atTwitch = () => Date.now() - aheadMs;

  function setClock(told: number) {
    const change = Date.now() - told - aheadMs;
    if (Math.abs(change) < WRONG_CLOCK_MS) return;
    aheadMs += change;
    baseline -= change;
    lastGood -= change;
  }

  function report(clip: unknown, { onEvent }: Config) {
    const clipId = text(clip, 'id');
    if (!clipId || !seen.add(clipId) || !(Date.parse(madeAt(clip)) >= baseline)) return;
    const userName = text(clip, 'creator_name');
    const clipTitle = text(clip, 'title');
    guard('twitchClips', 'onEvent', () =>
      onEvent({
        kind: 'event',
        type: 'clip',
        platform: 'twitch',
        user: userName || 'Someone',
        userName,
        userId: text(clip, 'creator_id'),
        value: clipTitle,
        clipTitle,
        clipUrl: text(clip, 'url'),
        clipId,
      }),
    );
  }

  /** A refused key costs nothing but the poll: the next good one covers the gap. */
  async function poll(mine: Config) {
    const token = await mine.getToken();
    if (!token) return;
    const now = atTwitch();
    // The PC's clock may have been set back.
    baseline = Math.min(baseline, now);
    const from = Math.max(now - CATCHUP_MAX_MS, Math.min(now, lastGood) - LOOKBACK_MS);
    const query = new URLSearchParams({
      broadcaster_id: mine.userId,
      started_at: new Date(from).toISOString(),
      ended_at: new Date(now).toISOString(),
      first: now - from > LOOKBACK_MS + 2 * POLL_MS ? '50' : '20',
    });
    const answer = await helix(mine.clientId, token, `/clips?${query}`);
    if (config !== mine) return;
    if (answer.at) setClock(answer.at);
    if (answer.status === 429 || answer.status >= 500) throw new Error(`HTTP ${answer.status}`);
    if (!isGood(answer)) return;

    if (backoff.attempt() > 0) console.log('[twitchClips] back online after', backoff.attempt());
    backoff.reset();
    wait = POLL_MS;
    lastGood = Math.min(now, atTwitch());
    // Twitch lists them by their views.
    const clips = entriesOf(answer).toSorted((a, b) => madeAt(a).localeCompare(madeAt(b)));
    for (const clip of clips) report(clip, mine);
  }

  function slowDown(reason: string) {
    const before = wait;
    wait = backoff.next();
    if (wait !== before) {
      console.warn(`[twitchClips] poll failed: ${reason} (next try in ${wait / 1000} s)`);
    }
  }

  function schedule(mine: Config) {
    timer = setTimeout(async () => {
      await poll(mine).catch(error => {
        if (config === mine) slowDown(error.message);
      });
      if (config === mine) schedule(mine);
    }, wait);
  }

  function close() {
    clearTimeout(timer);
    config = null;
  }

  return {
    /** Only clips made from now on are told. */
    start(next: Config) {
      close();
      config = next;
      baseline = atTwitch();
      lastGood = baseline;
      wait = POLL_MS;
      backoff.reset();
      seen.clear();
      schedule(next);
    },
    close,
  };
}
export type TwitchClips = ReturnType<typeof createTwitchClips>;
