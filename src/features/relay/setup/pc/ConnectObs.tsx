/*
 * Lets the streamer link the app to OBS's WebSocket server from within the guide. What is entered
 * goes straight into the "actions" setting, and the state of the link comes back through
 * useObsLink, so there is no local state in between. An error shows while the link is enabled, and
 * its kind decides which help goes with it.
 */
import '../test/test.css';
import { Field, Notice, SecretInput } from '../../../../components/controls/index.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../../live/index.tsx';
import { useObsLink } from '../../../../live/obsLink.ts';
import { openTab } from '../../../../services/pageEvents.ts';

/** Links the app to OBS without leaving the page. */
export function ConnectObs() {
  const { updateSetting } = useAppWindow();
  const { enabled, password } = useSetting('actions').obs;
  const { error, kind } = useObsLink();
  // Merges the given fields into the latest setting, so the other actions and the rest of the OBS
  // part survive. The type allows true alone for enabled: from here the link can be switched on
  // but not off. Saving a password switches it on in the same update, whereas an empty one adds no
  // enabled field and leaves that as it was.
  const save = (fields: { password?: string; enabled?: true }) =>
    updateSetting('actions', now => ({ ...now, obs: { ...now.obs, ...fields } }));
  // The button is there while the link is off, for an OBS without a password or one whose password
  // is already saved. With a wrong password the port isn't the question, so the hint about it is
  // left out.
  return (
    <div className="sd-stack">
      <ul className="guide-hints">
        <li>
          <BoldText>
            {t('In OBS, open {a} and tick {b}.', {
              a: `**${t('Tools → WebSocket Server Settings')}**`,
              b: `**${t('Enable WebSocket server')}**`,
            })}
          </BoldText>
        </li>
        <li>
          <BoldText>
            {t('OBS turns on a password by default. Click {a} and copy the password.', {
              a: `**${t('Show Connect Info')}**`,
            })}
          </BoldText>
        </li>
        <li>{t('Paste it here, and the app links itself to OBS.')}</li>
      </ul>
      <div className="guide-secret">
        <Field label={t("OBS's password")}>
          <SecretInput
            saved={password}
            onSave={secret => save({ password: secret, ...(secret && { enabled: true }) })}
          />
        </Field>
        {!enabled && (
          <button type="button" className="ui-btn-secondary" onClick={() => save({ enabled: true })}>
            {password ? t('Connect') : t('It has none')}
          </button>
        )}
      </div>
      {enabled && error && (
        <Notice tone="warning">
          {kind === 'password' ? t("OBS didn't let the app in. Copy its password once more.") : error}
        </Notice>
      )}
      {enabled && error && kind !== 'password' && (
        <p className="sd-hint">
          {t('Does OBS use another port?')}{' '}
          <button type="button" className="sd-link" onClick={() => openTab('triggers', 'OBS')}>
            {t('Open Actions')}
          </button>
        </p>
      )}
    </div>
  );
}
