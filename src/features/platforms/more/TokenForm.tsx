/*
 * Guides the streamer to a service's token and saves what is pasted. GUIDES supplies the page, the
 * steps and the token's name for each service; the form adds the box, and connect sends the
 * trimmed text through donations.save. Typed text lives only in this component until a save
 * succeeds, which empties the box and tells the parent by onSaved.
 */
import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import { type LiveTipService, TIP_SERVICES } from '#shared/tipServices.ts';
import { FailureLine, Form, SecretInput } from '../../../components/controls/index.ts';
import { ExternalLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { STREAMELEMENTS_TOKEN_PAGE, STREAMLABS_TOKEN_PAGE, TIPEEE_KEY_PAGE } from '../outsidePages.ts';
import type { DonationsConfig } from './useDonationsConfig.ts';

/**
 * Holds texts marked with msg, not translated ones: the form passes each through t() when it
 * draws.
 */
interface Guide {
  page: string;
  open: string;
  /** The first one has the link behind it. */
  steps: readonly string[];
  token: string;
}

/**
 * Keyed by every LiveTipService, so a service added to that type doesn't compile until it has a
 * guide here. The steps of one guide must differ from each other, since their text serves as the
 * React key.
 */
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
  tipeee: {
    page: TIPEEE_KEY_PAGE,
    open: msg('Open TipeeeStream'),
    steps: [
      msg('Open your API key page at TipeeeStream.'),
      msg('Copy the API key that it shows.'),
      msg('Paste it below and press Connect.'),
    ],
    token: msg('API key'),
  },
};

export interface TipServiceSetupProps {
  id: LiveTipService;
  donations: DonationsConfig;
}

interface TokenFormProps extends TipServiceSetupProps {
  /** Why the saved one doesn't do; empty when it does, or there is none. */
  alert: string;
  /**
   * Called after a successful save, not after a failed one.
   */
  onSaved: () => void;
}

/** Where a service's token is, and the box for it. */
export function TokenForm({ id, donations, alert, onSaved }: TokenFormProps) {
  const [typed, setTyped] = useState('');
  const service = TIP_SERVICES[id].name;
  const { page, open, steps, token } = GUIDES[id];
  // Spaces and line breaks around a pasted token are dropped. A box with nothing but spaces counts
  // as empty: the button stays disabled and connect does nothing.
  const secret = typed.trim();
  // Changes the placeholder only. It is false while the config hasn't come in yet.
  const isSaved = donations.config?.[id].tokenConfigured ?? false;

  async function connect() {
    if (!secret) return;
    const failed = t('Could not save the {service} token', { service });
    // Sends enabled along with the token, so connecting also switches on a service that was off.
    // When the save fails, this returns before the box is emptied, and the streamer can try again
    // without pasting anew.
    if (!(await donations.save({ [id]: { token: secret, enabled: true } }, failed))) return;
    setTyped('');
    onSaved();
  }

  // The alert is about the saved token, so it and the invalid mark go away at the first typed
  // character. The "|| undefined" makes React leave out data-invalid altogether, where false would
  // be written as the text "false" and still match a selector for the attribute.
  return (
    <Form className="sd-stack" onSubmit={connect}>
      <ol className="sd-steps">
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
      {alert && !typed && <FailureLine>{alert}</FailureLine>}
      <p className="sd-hint">{t('Keep this token private, like a password: it only stays on this PC.')}</p>
    </Form>
  );
}
