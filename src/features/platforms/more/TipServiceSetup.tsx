/*
 * Draws the settings of a tip service that the app reaches with a pasted token, from no token at
 * all to a live connection. The service's entry in donations.config decides what shows: the pill
 * and the switch once a token is stored, the token form while one is missing, refused or being
 * changed, and the test and removal buttons while connected. Changes go out through
 * donations.save, and the config then drives the next drawing. Only the wish to change a working
 * token is kept here.
 */
import { useState } from 'react';
import { TIP_SERVICES } from '#shared/tipServices.ts';
import { useMoment } from '../../../components/controls/copying.tsx';
import { ConfirmButton, ConnectionStatePill, SwitchRow } from '../../../components/controls/index.ts';
import { sendTest, UnlockTests } from '../../../components/testMode/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { Press } from '../setup/parts.tsx';
import { feedWords } from './feedWords.ts';
import { type TipServiceSetupProps, TokenForm } from './TokenForm.tsx';

function ConnectedTools({ id, donations, onChange }: TipServiceSetupProps & { onChange?: () => void }) {
  const [isSent, showSent] = useMoment(4000);
  const isLocked = useSetting('productionMode');
  const service = TIP_SERVICES[id].name;

  // The button turns to "Sent" only when sendTest answers with something truthy; otherwise the
  // hint below keeps its text about the $5 alert. While productionMode is on, UnlockTests stands
  // in for this button.
  async function test() {
    const what = t('a test tip');
    if (await sendTest({ path: '/api/donations/test', body: { provider: id }, live: isLocked, what }))
      showSent();
  }
  // Clears the token and switches the service off in one save, so the switch isn't left on without
  // a token. Once the config says that none is stored, the parent drops these tools and shows the
  // form.
  const remove = () =>
    donations.save(
      { [id]: { token: '', enabled: false } },
      t('Could not remove the {service} token', { service }),
    );

  return (
    <>
      {isLocked && <UnlockTests />}
      <div className="sd-line">
        {!isLocked && (
          <Press className="ui-btn-secondary ui-btn-sm" run={test}>
            {isSent ? t('Sent') : t('Send a test tip')}
          </Press>
        )}
        {onChange && (
          <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onChange}>
            {t('Change token')}
          </button>
        )}
        <ConfirmButton
          className="ui-btn-ghost ui-btn-sm"
          confirmContent={t('Remove and stop {service} tips', { service })}
          onConfirm={remove}
        >
          {t('Remove token')}
        </ConfirmButton>
      </div>
      <p className="sd-hint" role="status">
        {isSent
          ? t('Sent. Look at the Alerts overlay in OBS.')
          : t('The test plays a $5 alert. Nothing is sent to {service}.', { service })}
      </p>
    </>
  );
}

/** A service that the app connects to with a token of the streamer's. */
export function TipServiceSetup({ id, donations }: TipServiceSetupProps) {
  // Opens the form while the saved token stays in use. A successful save closes it again through
  // onSaved.
  const [isChanging, setChanging] = useState(false);
  const view = donations.config?.[id];
  // Nothing is drawn until the config has come in. The hook above has to stay above this return,
  // because React needs the same hooks on each render.
  if (!view) return null;
  const service = TIP_SERVICES[id].name;
  const { enabled, tokenConfigured, live } = view;
  // Switched off wins over refused in feedWords: a bad token on a disabled service gives "Paused"
  // without isAlert, so the switch stays and the form keeps away.
  const { state, label, text, isAlert } = feedWords(id, view);
  const needsToken = !tokenConfigured || isAlert || isChanging;

  // A refused token hides the switch, and its reason goes to the form instead of next to the pill.
  // While the form is open for a change, ConnectedTools gets no onChange and so leaves out its
  // "Change token" button.
  return (
    <>
      <p className="sd-hint">
        {t(
          'Tips from {service} pop up as alerts, count toward your goals and can be read out loud, the same as Ko-fi tips.',
          { service },
        )}
      </p>
      {tokenConfigured && (
        <>
          <div className="platforms-inline" role="status">
            <ConnectionStatePill state={state} label={label} />
            {!isAlert && <span className="sd-hint">{text}</span>}
          </div>
          {!isAlert && (
            <SwitchRow
              label={t('Show tips from {service}', { service })}
              checked={enabled}
              onChange={on =>
                donations.save(
                  { [id]: { enabled: on } },
                  on
                    ? t('Could not switch {service} on', { service })
                    : t('Could not switch {service} off', { service }),
                )
              }
            />
          )}
        </>
      )}
      {needsToken && (
        <TokenForm
          id={id}
          donations={donations}
          alert={tokenConfigured && isAlert ? text : ''}
          onSaved={() => setChanging(false)}
        />
      )}
      {enabled && tokenConfigured && live.state === 'connected' && (
        <ConnectedTools
          id={id}
          donations={donations}
          onChange={isChanging ? undefined : () => setChanging(true)}
        />
      )}
    </>
  );
}
