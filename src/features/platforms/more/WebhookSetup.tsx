import { useState } from 'react';
import { TIP_SERVICES, type WebhookTipService } from '#shared/tipServices.ts';
import { Notice, SecretInput, SwitchRow } from '../../../components/controls/index.ts';
import { CopyField } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import type { DonationsConfig } from './useDonationsConfig.ts';

interface WebhookSetupProps {
  id: WebhookTipService;
  donations: DonationsConfig;
}

/** A service that calls the app, and proves itself by a secret that the streamer gives to both. */
export function WebhookSetup({ id, donations: { config, save } }: WebhookSetupProps) {
  const [typed, setTyped] = useState('');
  const view = config?.[id];
  if (!view) return null;
  const service = TIP_SERVICES[id].name;
  const { enabled, tokenConfigured } = view;
  const token = typed.trim();

  async function saveSecret() {
    if (!token) return;
    if (await save({ [id]: { token } }, t('Could not save the {service} secret', { service }))) setTyped('');
  }

  return (
    <>
      <p className="sd-hint">
        {t('Tips from {service} count toward goals, labels and alerts the same way Ko-fi tips do.', {
          service,
        })}
      </p>
      <p className="sd-hint">
        {t(
          'Give {service} the address below, with a secret of your choosing in place of YOUR_SECRET, and save the same secret here.',
          { service },
        )}
      </p>
      <CopyField
        label={t('{service} webhook address', { service })}
        value={`${PC_ORIGIN}/api/webhooks/${id}?token=YOUR_SECRET`}
      />
      <Notice>
        {t(
          'This address only works on this PC. {service} reaches you over the internet, so it needs a tunnel (Cloudflare Tunnel or ngrok, for example) pointing at this address before tips arrive.',
          { service },
        )}
      </Notice>
      <form
        className="sd-stack"
        onSubmit={event => {
          event.preventDefault();
          void saveSecret();
        }}
      >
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
      </form>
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
