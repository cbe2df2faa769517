/*
 * Asks how OBS should send to the relay on this PC, then shows the instructions for the way that
 * was picked. A pick is handed to the relay's settings and isn't kept here: both screens read the
 * mode from the flow they are given. Without a mode the first has nothing selected and the second
 * renders nothing.
 */
import { PickList, StatusPill } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { OffNotice } from '../../OffNotice.tsx';
import { SetupStepBody } from '../frame/index.ts';
import { forgetConnected } from '../knownSource.ts';
import type { Flow } from '../useFlow.ts';
import { ManualOutputSteps, PluginModeSteps, PointObsSteps } from './ObsModeSteps.tsx';
import { OBS_MODES, type ObsMode } from './obsModes.ts';

/** How OBS sends to this PC. */
export function ObsModeScreen({ flow: { relay, status, mode } }: { flow: Flow }) {
  function pick(obsMode: ObsMode) {
    // A connection made in the old mode proves nothing about the new one, so it is forgotten
    // before the setting changes. Picking the current mode again keeps it. A first pick counts as
    // a change, since mode is null then.
    if (obsMode !== mode?.value && status) forgetConnected(status);
    void relay.setRelay({ obsMode });
  }
  return (
    <SetupStepBody
      panelStart
      title={t('How should OBS send to this PC?')}
      sub={t('Sendaro on this PC takes your stream from OBS and sends it to your platforms.')}
      panel={
        <PickList<ObsMode>
          label={t('How OBS sends to the relay')}
          value={mode?.value ?? null}
          choices={OBS_MODES.map(({ value, title, tag, body }) => ({
            value,
            title: t(title),
            tag: t(tag),
            note: t(body),
          }))}
          onPick={pick}
        />
      }
    />
  );
}

/**
 * Keyed by the mode's value, so a new ObsMode needs an entry here before the lookup below
 * compiles.
 */
const SETUPS = { main: PointObsSteps, plugin: PluginModeSteps, manual: ManualOutputSteps };

/** OBS is set up for that. */
export function ObsHereScreen({ flow: { relay, mode } }: { flow: Flow }) {
  if (!mode) return null;
  const Setup = SETUPS[mode.value];
  return (
    <SetupStepBody
      wide
      top
      lead={
        <StatusPill size="lg" dot={false}>
          {t(mode.title)}
        </StatusPill>
      }
      title={t(mode.setUp)}
    >
      <OffNotice relay={relay} />
      <Setup relay={relay} />
    </SetupStepBody>
  );
}
