/*
 * Sums up the whole simulcast in one line, with a spoken form beside it. `relayHeadline` asks its
 * questions in a fixed order and returns at the first that applies: from a relay that can't be
 * reached, through refusals, tools and errors, to the BRB screen, a private test and at last the
 * count of live platforms. Each later line relies on what was ruled out before it, so moving one
 * changes what it may claim.
 */
import { clockTime } from '#shared/clockTime.ts';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';
import { isWatchable } from '../state/watchable.ts';
import { testAudience } from './audience.ts';
import { needsOf } from './needs.ts';
import { cloudRefusalText, senderWords } from './refusal.ts';
import { silentText } from './seenFrom.ts';
import type { SpokenWording, Tone } from './tone.ts';
import { toolsLine } from './tools.ts';

/**
 * For lines without a running number, which can be said just as they are shown.
 */
const plain = (text: string, tone: Tone): SpokenWording => ({ text, say: text, tone });

/** The platforms are held on the BRB screen; null when none is. */
function held(
  { feeds, holdMs, keptOut }: FullRelayStatus,
  live: number,
  { who, Who }: ReturnType<typeof senderWords>,
) {
  const since = [feeds.main, feeds.vertical].map(({ holdingSince }) => holdingSince).filter(Boolean);
  // With no live platform there is nobody to show the BRB screen to, so the other lines apply.
  if (since.length === 0 || live === 0) return null;
  if (keptOut) return plain(keptOut, 'danger');
  // Counts from the feed that dropped first: with a hold of 300 s and a drop 40 s ago, 260 s are
  // left, shown as 4:20.
  const time = clockTime(holdMs - (Date.now() - Math.min(...since)));
  // The spoken form leaves out the time, which would change with every second.
  return {
    text: tp(
      live,
      "{src} dropped: {count} platform is showing your BRB screen (ends in {time} if {who} doesn't reconnect)",
      "{src} dropped: {count} platforms are showing your BRB screen (ends in {time} if {who} doesn't reconnect)",
      { src: Who, who, time },
    ),
    say: t('{src} dropped: your platforms are showing your BRB screen', { src: Who }),
    tone: 'warning' as const,
  };
}

/** A stream comes in, or goes out. */
export const isLive = (status: FullRelayStatus | null) =>
  status !== null &&
  (status.feeds.main.online ||
    status.feeds.vertical.online ||
    status.destinations.some(({ state }) => state === 'live'));

/** Its stream comes in, and waits for the streamer's word. */
export const isPrivateTest = (status: FullRelayStatus | null) =>
  status?.testHold === true && (status.feeds.main.online || status.feeds.vertical.online);

/** How the whole simulcast stands, in one line. */
export function relayHeadline({
  status,
  isOffline,
  isPassedBy,
}: Pick<RelayState, 'status' | 'isOffline' | 'isPassedBy'>): SpokenWording {
  // Goes first, as a status that is still held may be out of date by now; only its `kind` is used.
  if (isOffline) {
    const text =
      status?.kind === 'cloud'
        ? t("Status unknown: can't reach Sendaro Cloud")
        : t('Status unknown: the relay is not answering');
    return plain(silentText(text), 'warning');
  }
  if (!status) return plain(t('Loading…'), 'muted');
  const refusal = cloudRefusalText(status);
  if (refusal) return { text: refusal.text, say: refusal.say, tone: 'danger' };
  if (!status.enabled) return plain(t('Off'), 'muted');
  if (!status.toolsPresent) {
    return plain(toolsLine(status), status.tools?.state === 'downloading' ? 'warning' : 'danger');
  }
  if (status.error) return plain(status.error, 'danger');
  if (!status.running) return plain(t('Starting…'), 'warning');

  const { destinations, feeds } = status;
  // Platforms that OBS streams to itself don't count: of three that are switched on, one of them
  // by OBS, the line says "of 2".
  const counted = destinations.filter(({ enabled, state }) => enabled && state !== 'by_obs');
  // Counts where viewers can watch, which is stricter than the state "live".
  const live = counted.filter(one => isWatchable(one, status)).length;
  const words = senderWords(status);
  // Comes before the private test, since viewers are looking at the BRB screen.
  const holding = held(status, live, words);
  if (holding) return holding;
  if (isPrivateTest(status)) {
    return plain(testAudience(status).short, 'attention');
  }
  if (counted.length === 0) {
    return plain(
      destinations.length > 0
        ? t('On, but every platform is turned off or held back')
        : t('On, but your stream goes to no platform yet. Add one below.'),
      'attention',
    );
  }
  // Comes before the waiting line, which would ask a streamer who is already live to go live.
  if (isPassedBy) return plain(t("You're live, but Sendaro doesn't get your stream"), 'attention');
  if (!feeds.main.online && !feeds.vertical.online) {
    return plain(t('Waiting for {who} to go live', { who: words.who }), 'muted');
  }
  // The plural follows the platforms counted, not those live. The tone is "success" only if the
  // streamer has nothing to mend and no platform is reconnecting, even when fewer are live than
  // counted.
  return plain(
    tp(counted.length, 'Live on {live} of {count} platform', 'Live on {live} of {count} platforms', { live }),
    needsOf(status).length > 0 || counted.some(({ state }) => state === 'reconnecting')
      ? 'attention'
      : 'success',
  );
}
