/*
 * Decides whether the end of a stream can be told from a drop, and warns when it can't. The hook
 * gives the answer and the component shows the warning, so a caller renders the second only when
 * the first is false. OBS gets a button that opens the linking form in place; another streaming
 * app gets text alone, since there is nothing to link.
 */
import { useState } from 'react';
import { streamAppById, streamAppName } from '#shared/streamApps/index.ts';
import { Notice } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { ConnectObs } from '../setup/pc/ConnectObs.tsx';
import type { RelayState } from '../state/useRelay.ts';

/** Whether the app is told when the streamer ends a stream. Otherwise each end looks like a drop. */
export function useHearsEnd({ status, settings }: RelayState) {
  // Read before the early return below, because a hook has to run on every render.
  const { enabled } = useSetting('actions').obs;
  // No status yet counts as heard, so no warning flashes up while the page loads. After that, an
  // enabled OBS link that isn't connected is excused unless OBS is known to be open.
  if (!status || status.can.hearEnds || status.obsConnected) return true;
  // An OBS that is closed is linked once it opens.
  return streamAppById(settings.ingestApp).id === 'obs' && enabled && status.obsOpen !== true;
}

/** What viewers see after each stream then, and the way out. */
export function EndsUnheard({ relay, minutes }: { relay: RelayState; minutes: number }) {
  // Once true, the button gives way to the form below the notice; nothing here sets it back.
  const [isLinking, setLinking] = useState(false);
  const { ingestApp } = relay.settings;
  if (streamAppById(ingestApp).id !== 'obs') {
    return (
      <Notice tone="warning">
        {tp(
          minutes,
          "Sendaro can't tell whether you ended your stream in {app} or it dropped: after each stream, viewers see your BRB screen for {count} minute. End stream on Home ends it at once.",
          "Sendaro can't tell whether you ended your stream in {app} or it dropped: after each stream, viewers see your BRB screen for {count} minutes. End stream on Home ends it at once.",
          { app: streamAppName(ingestApp, t) },
        )}
      </Notice>
    );
  }
  return (
    <>
      <Notice
        tone="warning"
        action={
          !isLinking && (
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setLinking(true)}>
              {t('Link OBS')}
            </button>
          )
        }
      >
        {tp(
          minutes,
          "Sendaro isn't linked to OBS, so it can't tell whether you ended your stream or it dropped: after each stream, viewers see your BRB screen for {count} minute.",
          "Sendaro isn't linked to OBS, so it can't tell whether you ended your stream or it dropped: after each stream, viewers see your BRB screen for {count} minutes.",
        )}
      </Notice>
      {isLinking && <ConnectObs />}
    </>
  );
}
