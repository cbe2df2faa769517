import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { Field } from '../../../components/controls/index.ts';
import { CopyField, ExternalLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useMask } from '../../streamerMode/index.ts';
import { TUNNEL_PAGE } from '../outsidePages.ts';

/** The host is all that counts of what the streamer copied. */
function tunnelOrigin(typed: string) {
  const text = typed.trim();
  const address = URL.parse(text.includes('://') ? text : `https://${text}`);
  return address?.hostname.includes('.') ? address.origin : '';
}

interface TunnelGuideProps {
  service: string;
  /** Where the app listens for it. */
  path: string;
  /** The path holds the secret between the two: it starts hidden. */
  isSecret?: boolean;
}

/** A service that calls the app needs an address on the internet, which a PC at home doesn't have. */
export function TunnelGuide({ service, path, isSecret = false }: TunnelGuideProps) {
  const mask = useMask('link');
  const [typed, setTyped] = useState('');
  const address = (tunnelOrigin(typed) || PC_ORIGIN) + path;
  return (
    <>
      <p className="sd-hint">
        {t(
          '{service} calls you over the internet, where this PC has no address. A tunnel gives it one. ngrok has a free one that keeps its address:',
          { service },
        )}
      </p>
      <ol className="sd-steps">
        <li>
          {t('Make a free account at ngrok and install its program.')}{' '}
          <ExternalLink href={TUNNEL_PAGE}>{t('Open ngrok')} ↗</ExternalLink>
        </li>
        <li>
          <div className="sd-field">
            {t('Start it with this line, and leave it open while you stream.')}
            <CopyField name={t('the line')} value={`ngrok http 127.0.0.1:${new URL(PC_ORIGIN).port}`} />
          </div>
        </li>
        <li>
          {t('Paste below what it shows behind “Forwarding”. Then give {service} the address.', { service })}
        </li>
      </ol>
      <Field label={t('Address of your tunnel')}>
        <input
          className="ui-input"
          autoComplete="off"
          spellCheck={false}
          placeholder={verbatim('https://your-name.ngrok-free.app')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
      </Field>
      <CopyField
        // Hidden from the first letter of the secret on.
        key={String(isSecret)}
        label={t('{service} webhook address', { service })}
        value={address}
        display={mask(address)}
        secret={isSecret}
      />
    </>
  );
}
