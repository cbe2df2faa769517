import type { RelayStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { FEEDS, type Feed, type RelayDestination } from '#shared/relay/destinations.ts';
import { nameWithPlatform, relayPlatformLabel } from '#shared/relay/presets.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { inARow } from '#shared/written.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import type { Gatekeeper } from '../gate/gatekeeper.ts';
import type { Reports } from '../keptReports.ts';
import type { ReportedStatus } from '../report/index.ts';
import type { Alerts } from './alerts.ts';
import { createLostObs } from './lostObs.ts';

interface Deps {
  gate: Pick<Gatekeeper, 'phase'>;
  alerts: Pick<Alerts, 'lost'>;
  reports: Pick<Reports, 'follow'>;
  now(): Pick<RelayStatus, 'feeds' | 'destinations' | 'ingestApp' | 'error' | 'keptOut'> & {
    source: string;
    videoName?: string;
  };
  /** As they are saved. */
  destinations: () => readonly RelayDestination[];
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere'>;
  t: Translate;
}

/** Follows each stream for its report, and tells at once of one that viewers had and lost. */
export function createLostStreams({ gate, alerts, reports, now, destinations, obs, t }: Deps) {
  const isSent = () => now().destinations.some(({ state }) => state === 'live');
  /** One on another PC streams elsewhere: neither its end nor its loss says anything of this stream. */
  const isElsewhere = () => obs.elsewhere() !== '';
  const lostObs = createLostObs({ isLinked: () => obs.isConnected() && !isElsewhere(), isSent });

  function report(senderTrouble: ReportedStatus['senderTrouble']) {
    const { ingestApp, ...status } = now();
    const app = ingestApp !== 'obs' && { app: streamAppById(ingestApp).short };
    reports.follow({ ...status, senderTrouble, isEndTold: lostObs.isEndTold(), ...app });
  }

  return {
    /** With each look at what comes in. */
    follow() {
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
    /** The platforms of this feed were held until their time was over. */
    holdOver(feed: Feed) {
      // The end of the whole stream is told in its report.
      if (FEEDS.every(other => gate.phase(other) === 'off')) return;
      const names = destinations()
        .filter(one => one.enabled && one.feed === feed)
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
