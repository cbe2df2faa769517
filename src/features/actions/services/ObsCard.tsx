/*
 * Edits how the app reaches OBS and shows the state of that link beside the fields. The two come
 * from different places: the fields read and write the `actions` settings, while state, error and
 * refresh come in through the `obs` prop. Saving a field therefore does not touch the status
 * shown; that changes when the prop does. The stream switches at the end are kept under a setting
 * of their own, `obsControl`.
 */
import { RefreshCw } from 'lucide-react';
import { sentences } from '#shared/sentences.ts';
import type { Settings } from '#shared/settings/index.ts';
import {
  ConnectionStatePill,
  Field,
  IconButton,
  MutedText,
  Notice,
  NumberBox,
  SavedInput,
  SecretInput,
  StatusPill,
  TogglePill,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import type { Obs } from '../useObs.ts';

/**
 * Stands in the field when the saved port is missing or 0. It is only displayed; nothing is
 * written until the field is edited.
 */
const PORT = 4455;

/**
 * Needs no props, because it reads and writes its own setting. It also stays usable while OBS is
 * not connected.
 */
function StreamControl() {
  const { updateSetting } = useAppWindow();
  const { showOnHome, allowStartFromActions, allowStopFromActions } = useSetting('obsControl');
  // Merges into the current value, so a switch sends just its own field: `{ showOnHome: false }`
  // leaves both permissions for actions as they were.
  const set = (fields: Partial<Settings['obsControl']>) =>
    updateSetting('obsControl', now => ({ ...now, ...fields }));
  return (
    <>
      <h3 className="ui-label">{t('Stream control')}</h3>
      <div className="step-switches">
        <TogglePill
          label={t('Stream card on Home')}
          checked={showOnHome}
          onChange={on => set({ showOnHome: on })}
        />
        <TogglePill
          label={t('Actions may start the stream')}
          checked={allowStartFromActions}
          onChange={on => set({ allowStartFromActions: on })}
        />
        <TogglePill
          label={t('Actions may end the stream')}
          checked={allowStopFromActions}
          onChange={on => set({ allowStopFromActions: on })}
        />
      </div>
      <MutedText>
        {sentences([
          t('The Home card always asks twice before going live or ending.'),
          t('These two switches are for the "OBS: Start / stop streaming" action step.'),
        ])}
      </MutedText>
    </>
  );
}

/** The link to OBS, and what actions may do with the stream. */
export function ObsCard({ obs }: { obs: Obs }) {
  const { updateSetting } = useAppWindow();
  const saved = useSetting('actions').obs;
  // Spreads on two levels. The outer one keeps the rest of `actions`, such as the Discord
  // webhooks, and the inner one keeps the other OBS fields, so saving `{ host }` leaves port and
  // password alone. Entering a password also sends `enabled: true`, whereas clearing it leaves the
  // switch as it is.
  const set = (fields: Partial<typeof saved>) =>
    updateSetting('actions', now => ({ ...now, obs: { ...now.obs, ...fields } }));
  // `isConnected` picks the pill, hides the hints below it and unlocks the refresh button, which
  // would have no OBS to ask otherwise.
  const { link, isConnected } = obs;
  // Comes before the connection state in the header, so a missing password is not shown as a plain
  // "Not connected". It also turns the notice into a warning. That notice needs the link to be
  // enabled, not connected and to have an error text; in other unconnected cases the hint on where
  // to enable the server is shown instead.
  const needsPassword = link.kind === 'password';
  return (
    <>
      <header className="sd-line">
        <h2 className="ui-section-title">{t('OBS WebSocket')}</h2>
        {needsPassword ? (
          <StatusPill tone="warning">{t('Needs password')}</StatusPill>
        ) : (
          <ConnectionStatePill
            state={isConnected ? 'connected' : 'idle'}
            label={isConnected ? t('Connected') : t('Not connected')}
          />
        )}
      </header>
      {saved.enabled && !isConnected && link.error ? (
        <Notice tone={needsPassword ? 'warning' : 'info'}>{link.error}</Notice>
      ) : (
        !isConnected && <MutedText>{t('In OBS: Tools → WebSocket Server Settings → Enable.')}</MutedText>
      )}
      <div className="sd-line">
        <TogglePill label={t('Enabled')} checked={saved.enabled} onChange={enabled => set({ enabled })} />
        <IconButton
          icon={RefreshCw}
          iconSize={15}
          title={t('Re-fetch scene + source list from OBS')}
          ariaLabel={t('Re-fetch scene and source list from OBS')}
          aria-busy={obs.isAsking}
          disabled={!isConnected}
          onClick={obs.refresh}
        />
      </div>
      <div className="step-fields">
        <Field label={t('Host')}>
          <SavedInput placeholder="127.0.0.1" value={saved.host} onSave={host => set({ host })} />
        </Field>
        <Field label={t('Port')}>
          <NumberBox
            deferred
            min={1}
            max={65_535}
            value={saved.port || PORT}
            onChange={({ target }) => set({ port: target.valueAsNumber })}
          />
        </Field>
        <Field label={t('Password')}>
          <SecretInput
            saved={saved.password}
            placeholder={t('optional')}
            // Guides lead here for it: whoever has copied it out of OBS wants the link.
            onSave={password => set(password ? { password, enabled: true } : { password })}
          />
        </Field>
      </div>
      <StreamControl />
    </>
  );
}
