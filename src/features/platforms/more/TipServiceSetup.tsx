import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import { type LiveTipService, TIP_SERVICES } from '#shared/tipServices.ts';
import { useSetting } from '../../../app/state/index.tsx';
import { useMoment } from '../../../components/controls/copying.tsx';
import {
  ConfirmButton,
  ConnectionStatePill,
  SecretInput,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { sendTest } from '../../../components/testMode/index.ts';
import { ExternalLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { STREAMELEMENTS_TOKEN_PAGE, STREAMLABS_TOKEN_PAGE } from '../outsidePages.ts';
import { Press } from '../setup/parts.tsx';
import { feedWords } from './feedWords.ts';
import type { DonationsConfig } from './useDonationsConfig.ts';

interface Guide {
  page: string;
  open: string;
  /** The first one has the link behind it. */
  steps: readonly string[];
  token: string;
}

const GUIDES: Record<LiveTipService, Guide> = {
  streamlabs: {
    page: STREAMLABS_TOKEN_PAGE,
    open: msg('Open Streamlabs'),
    steps: [
      msg('Open your Streamlabs API settings and choose API Tokens.'),
      msg('Copy the one called “Your Socket API Token”, not the API Access Token above it.'),
      msg('Paste it below and press Connect.'),
    ],
    token: msg('Socket API token'),
  },
  streamelements: {
    page: STREAMELEMENTS_TOKEN_PAGE,
    open: msg('Open StreamElements'),
    steps: [
      msg('Open your StreamElements channel settings.'),
      msg('Press Show secrets and copy the JWT Token: the long one that starts with eyJ.'),
      msg('Paste it below and press Connect.'),
    ],
    token: msg('JWT Token'),
  },
};

interface TipServiceSetupProps {
  id: LiveTipService;
  donations: DonationsConfig;
}

interface TokenFormProps extends TipServiceSetupProps {
  /** Why the saved one doesn't do; empty when it does, or there is none. */
  alert: string;
  onSaved: () => void;
}

function TokenForm({ id, donations, alert, onSaved }: TokenFormProps) {
  const [typed, setTyped] = useState('');
  const service = TIP_SERVICES[id].name;
  const { page, open, steps, token } = GUIDES[id];
  const secret = typed.trim();
  const isSaved = donations.config?.[id].tokenConfigured ?? false;

  async function connect() {
    if (!secret) return;
    const failed = t('Could not save the {service} token', { service });
    if (!(await donations.save({ [id]: { token: secret, enabled: true } }, failed))) return;
    setTyped('');
    onSaved();
  }

  return (
    <form
      className="platforms-form"
      onSubmit={event => {
        event.preventDefault();
        void connect();
      }}
    >
      <ol className="platforms-guide">
        {steps.map((step, index) => (
          <li key={step}>
            {t(step)} {index === 0 && <ExternalLink href={page}>{t(open)} ↗</ExternalLink>}
          </li>
        ))}
      </ol>
      <div className="platforms-inline" data-invalid={(alert !== '' && !typed) || undefined}>
        <SecretInput
          saved={false}
          value={typed}
          onChange={setTyped}
          ariaLabel={`${service} ${t(token)}`}
          placeholder={
            isSaved
              ? t('Paste a new token to replace the saved one')
              : t('Paste your {token} here', { token: t(token) })
          }
        />
        <button type="submit" className="ui-btn" disabled={!secret}>
          {t('Connect')}
        </button>
      </div>
      {alert && !typed && (
        <p className="platforms-error" role="alert">
          {alert}
        </p>
      )}
      <p className="sd-hint">{t('Keep this token private, like a password: it only stays on this PC.')}</p>
    </form>
  );
}

function ConnectedTools({ id, donations, onChange }: TipServiceSetupProps & { onChange?: () => void }) {
  const [isSent, showSent] = useMoment(4000);
  const isLocked = useSetting('productionMode');
  const service = TIP_SERVICES[id].name;

  async function test() {
    const what = t('a test tip');
    if (await sendTest({ path: '/api/donations/test', body: { provider: id }, live: isLocked, what }))
      showSent();
  }
  const remove = () =>
    donations.save(
      { [id]: { token: '', enabled: false } },
      t('Could not remove the {service} token', { service }),
    );

  return (
    <>
      <div className="panel-buttons">
        <Press className="ui-btn-secondary ui-btn-sm" run={test}>
          {isSent ? t('Sent') : t('Send a test tip')}
        </Press>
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
  const [isChanging, setChanging] = useState(false);
  const view = donations.config?.[id];
  if (!view) return null;
  const service = TIP_SERVICES[id].name;
  const { enabled, tokenConfigured, live } = view;
  const { state, label, text, isAlert } = feedWords(id, view);
  const needsToken = !tokenConfigured || isAlert || isChanging;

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
