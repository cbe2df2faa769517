/*
 * Sets up a tip service that calls the app by webhook: the streamer saves a secret, copies an
 * address that contains it, and switches the tips on. The typed or just saved secret flows into
 * the path for TunnelGuide, which puts the origin before it. The config tells whether a secret is
 * stored but not which, so after the component is mounted anew the address shows a placeholder
 * until a secret is typed again.
 */
import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { TIP_SERVICES, type WebhookTipService } from '#shared/tipServices.ts';
import { Form, SecretInput, SwitchRow } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { TunnelGuide } from './TunnelGuide.tsx';
import type { DonationsConfig } from './useDonationsConfig.ts';

interface WebhookSetupProps {
  id: WebhookTipService;
  donations: DonationsConfig;
}

/** Those in which money comes in, as the service names them. */
const EVENTS: Record<WebhookTipService, string> = {
  fourthwall: verbatim('DONATION, ORDER_PLACED, GIFT_PURCHASE, SUBSCRIPTION_PURCHASED'),
};

/** A service that calls the app, and proves itself by a secret that the streamer gives to both. */
export function WebhookSetup({ id, donations: { config, save } }: WebhookSetupProps) {
  const [typed, setTyped] = useState('');
  /** Saved just now, and needed once more for the address. It never comes back from the app. */
  const [kept, setKept] = useState('');
  // Missing until the config has been read. Both states above are declared before the return, as
  // hooks must be.
  const view = config?.[id];
  if (!view) return null;
  const service = TIP_SERVICES[id].name;
  const { enabled, tokenConfigured } = view;
  const token = typed.trim();
  // What is being typed wins over what was saved before, so the address follows the box. With "a
  // b" typed, the path ends in token=a%20b; encoding keeps signs such as & or # from cutting the
  // secret short. With neither, it ends in YOUR_SECRET and isn't hidden.
  const known = token || kept;

  // Sends the secret alone, without enabled, so the switch below stays as the streamer left it.
  // That differs from TokenForm, where saving also switches on.
  async function saveSecret() {
    if (!token) return;
    if (!(await save({ [id]: { token } }, t('Could not save the {service} secret', { service })))) return;
    // Keeps the secret as the box is emptied. Without this, known would be empty and the address
    // would fall back to YOUR_SECRET just when it is to be copied.
    setKept(token);
    setTyped('');
  }

  return (
    <>
      <p className="sd-hint">
        {t('Tips from {service} count toward goals, labels and alerts the same way Ko-fi tips do.', {
          service,
        })}
      </p>
      <Form className="sd-stack" onSubmit={saveSecret}>
        <p className="sd-hint">
          {t(
            'Think of a secret and save it. It becomes part of the address below, and keeps made-up tips out.',
          )}
        </p>
        <div className="platforms-inline">
          <SecretInput
            saved={false}
            value={typed}
            onChange={setTyped}
            ariaLabel={t('{service} shared secret', { service })}
            placeholder={tokenConfigured ? t('Paste to replace the secret') : t('Shared secret')}
          />
          <button type="submit" className="ui-btn" disabled={!token}>
            {t('Save')}
          </button>
        </div>
        <p className="sd-hint" role="status">
          {tokenConfigured ? t('Secret saved') : t('No secret yet')}
        </p>
      </Form>
      <TunnelGuide
        service={service}
        isSecret={known !== ''}
        path={`/api/webhooks/${id}?token=${known ? encodeURIComponent(known) : 'YOUR_SECRET'}`}
      />
      {tokenConfigured && !known && (
        <p className="sd-hint">
          {t('Put your secret in place of YOUR_SECRET, or save a new one above to see the whole address.')}
        </p>
      )}
      <p className="sd-hint">
        {t('When {service} asks which events to send, tick these: {events}.', {
          service,
          events: EVENTS[id],
        })}
      </p>
      <SwitchRow
        label={t('Show tips from {service}', { service })}
        checked={enabled}
        onChange={on =>
          save(
            { [id]: { enabled: on } },
            on
              ? t('Could not switch {service} on', { service })
              : t('Could not switch {service} off', { service }),
          )
        }
      />
    </>
  );
}
