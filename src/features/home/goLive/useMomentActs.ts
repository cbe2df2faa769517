/*
 * Turns a click on the card into requests to OBS, the relay or the cloud, and into notes in the
 * stream log. run first handles the acts that only navigate or change local state and returns at
 * once; the others hold isBusy while their requests are awaited. What stopping means depends on
 * inputs: where the stream ends, whether OBS is active and what feeds the relay. Ending a test is
 * also a step of starting a stream, so endTest serves several acts.
 */
import { useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { openTab, tell } from '../../../services/pageEvents.ts';
import { openNewestStream } from '../../analytics/index.ts';
import { endCloudStream } from '../../phone/index.ts';
import { useStreamLog } from '../streamLog.ts';
import type { MomentAct } from './moment/index.ts';
import type { StreamState } from './useStreamState.ts';

/** What the card's buttons do. One at a time. */
export function useMomentActs({ relay, inputs }: StreamState, onSetup: () => void) {
  const { obs, times } = useStreamLog();
  // run and toggle set this but don't check it: holding back a second click is up to whoever draws
  // the buttons.
  const [isBusy, setBusy] = useState(false);

  /** Nothing is private any more: the stream that runs, or else the next one. */
  const endTest = (failMessage: string) =>
    relay.act('POST /api/relay/obs-check/stop', { body: { goLive: true }, failMessage });
  // Its result tells whether the request worked; the start act depends on that.
  const goPublic = () => endTest(t("Your stream didn't go live"));

  async function steerObs(
    key: 'POST /api/obs/stream/start' | 'POST /api/obs/stream/stop',
    failMessage: string,
  ) {
    // A status that arrived by another way while the request ran may be newer, so the answer is
    // merged only if its updatedAt is at least as high. With no status held yet, nothing is
    // merged.
    const answer = await apiPostWithToast(key, { failMessage });
    // A frame may have overtaken it.
    if (answer)
      obs.change(old =>
        old && old.updatedAt <= answer.status.updatedAt ? { ...old, ...answer.status } : old,
      );
  }

  // Acts that match in this first switch return before the busy state is touched.
  async function run(action: MomentAct) {
    switch (action.act) {
      case 'obsPassword':
        return openTab('triggers', 'OBS', 'Password');
      case 'setup':
        return onSetup();
      case 'recap':
        return openNewestStream();
      case 'forgetEnd':
        return times.forgetEnd(inputs.endedAt);
      case 'platforms':
        return tell('sendaro:open-connections', { platform: action.view });
      default:
    }
    setBusy(true);
    switch (action.act) {
      case 'start':
        // The end of the former stream is dropped before a new one starts.
        times.forgetEnd(inputs.endedAt);
        // Otherwise the new stream would be a test as well.
        if (inputs.relayOn && inputs.relay?.testHold && !(await goPublic())) break;
        // Reached only if no test was on hold or the test was ended; a failure above breaks out,
        // and OBS isn't asked to start.
        await steerObs('POST /api/obs/stream/start', t('OBS did not start the stream'));
        break;
      case 'stop':
        // A stream that ends in the cloud needs neither OBS nor the local relay, so this path
        // leaves before both. The cut is ended only after a success.
        if (inputs.endsInCloud) {
          if (await endCloudStream(relay)) times.endCut();
          break;
        }
        // OBS comes first. inputs still tells how things stood at the click, so after stopping an
        // active OBS the relay's end request below is skipped; a video source is stopped in either
        // case.
        if (inputs.obs?.active) await steerObs('POST /api/obs/stream/stop', t('OBS did not stop the stream'));
        if (inputs.relay?.ingestSource === 'video')
          await relay.act('POST /api/relay/video/stop', { failMessage: t("The stream didn't end") });
        // Nothing comes in any more: what viewers see meanwhile ends where it is sent from.
        else if (!inputs.obs?.active) {
          const isEnded = await relay.act('POST /api/relay/end', { failMessage: t("The stream didn't end") });
          if (isEnded) times.endCut();
        }
        break;
      case 'endTest':
        await goPublic();
        break;
      // Sends the same request as endTest; only the message on failure differs.
      case 'cancelTest':
        await endTest(t("The test didn't stop"));
        break;
      case 'youtube':
        await apiPostWithToast('POST /api/relay/youtube/go-live', {
          body: { id: action.id },
          failMessage: t("YouTube didn't go live"),
        });
        // Not awaited, so the buttons are free again before the fresh relay status is in.
        void relay.reload();
        break;
      case 'retryTools':
        await relay.act('POST /api/relay/tools/retry', { failMessage: t("The download didn't start") });
        break;
      case 'openObs':
        await apiPostWithToast('POST /api/preflight/open-obs', { failMessage: t("OBS didn't open") });
        break;
      default:
    }
    setBusy(false);
  }

  return {
    isBusy,
    run,
    async toggle(id: string, enabled: boolean) {
      setBusy(true);
      await relay.toggleDestination(id, enabled);
      setBusy(false);
    },
  };
}
