import type { RelayStatus } from '#shared/contract/relay.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { FEEDS, type Feed, type RelayDestination } from '#shared/relay/destinations.ts';
import { nameWithPlatform, relayPlatformLabel } from '#shared/relay/presets.ts';
import { capitalize, ingestSourceName, streamAppById } from '#shared/streamApps/index.ts';
import { inARow } from '#shared/written.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import type { Gatekeeper } from '../gate/gatekeeper.ts';
import type { Reports } from '../keptReports.ts';
import type { ReportedStatus } from '../report/index.ts';
import type { Alerts } from './alerts.ts';
import { createLostObs } from './lostObs.ts';

/** An end is often told a moment after the picture is gone. */
const SURE_MS = 1000;

interface Deps {
  gate: Pick<Gatekeeper, 'phase' | 'heldSince'>;
  alerts: Pick<Alerts, 'lost' | 'held'>;
  reports: Pick<Reports, 'follow'>;
  now(): Pick<RelayStatus, 'feeds' | 'destinations' | 'ingestApp' | 'error' | 'holdMs' | 'keptOut'> & {
    source: string;
    videoName?: string;
  };
  /** As they are saved. */
  destinations: () => readonly RelayDestination[];
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere'>;
  t: Translate;
  tp: TranslateCount;
}

/** Follows each stream for its report, and tells at once of one that viewers had and lost. */
export function createLostStreams({ gate, alerts, reports, now, destinations, obs, t, tp }: Deps) {
  const isSent = () => now().destinations.some(({ state }) => state === 'live');
  /** One on another PC streams elsewhere: neither its end nor its loss says anything of this stream. */
  const isElsewhere = () => obs.elsewhere() !== '';
  const lostObs = createLostObs({ isLinked: () => obs.isConnected() && !isElsewhere(), isSent });

  function report(senderTrouble: ReportedStatus['senderTrouble']) {
    const { ingestApp, ...status } = now();
    const app = ingestApp !== 'obs' && { app: streamAppById(ingestApp).short };
    reports.follow({ ...status, senderTrouble, isEndTold: lostObs.isEndTold(), ...app });
  }

  const isHeld = (feed: Feed) => gate.phase(feed) === 'held' && Date.now() - gate.heldSince(feed) >= SURE_MS;
  function heldWords(): [title: string, body: string] {
    const { ingestApp, source, holdMs } = now();
    const who = capitalize(ingestSourceName({ ingestSource: source, ingestApp }, t));
    const isClosed = source === 'obs' && ingestApp === 'obs' && lostObs.isGone();
    return [
      isClosed ? t('{who} closed or crashed', { who }) : t('{who} dropped', { who }),
      tp(
        Math.round(holdMs / 60_000),
        'Viewers see your BRB screen, and wait up to {count} minute.',
        'Viewers see your BRB screen, and wait up to {count} minutes.',
      ),
    ];
  }

  return {
    /** With each look at what comes in. */
    follow() {
      alerts.held(FEEDS.some(isHeld), heldWords);
      const { feeds, source, keptOut } = now();
      const isLost = lostObs.follow(feeds.main) && source === 'obs';
      const lost = isLost ? t('OBS closed or crashed, so your stream ended.') : '';
      if (isLost) alerts.lost(lost);
      report({ kept_out: keptOut ?? '', obs_lost: lost });
    },
    endTold: lostObs.endTold,
    obsEndTold() {
      if (!isElsewhere()) lostObs.endTold();
    },
    /** The platforms of these were held until their time was over. */
    holdOver(feeds: readonly Feed[]) {
      const names = destinations()
        .filter(one => one.enabled && feeds.includes(one.feed))
        .map(({ platform, name }) => nameWithPlatform(platform, name) || relayPlatformLabel(platform));
      if (names.length === 0) return;
      const platforms = inARow(names);
      alerts.lost(t("Your stream didn't come back, so it ended on {platforms}.", { platforms }));
    },
    /** The media server is gone, and starts again in a moment. */
    brokeOff() {
      if (!isSent()) return;
      const sentence = now().error ?? '';
      alerts.lost(sentence, { comesBack: true });
      report({ relay_lost: sentence });
    },
  };
}
