/*
 * Collects the id and secret of a Kick app and posts them to the app, after showing the redirect
 * address to enter at Kick. On success the new state goes to live.kickAuth, the fields are emptied
 * and onDone tells the parent to put the form away. Cancel calls the same onDone without saving,
 * so the parent can't tell the two apart by the call.
 */
import { useState } from 'react';
import { Field, SecretInput } from '../../../components/controls/index.ts';
import { CopyField, ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { usePage } from '../../../live/index.tsx';
import { PC_ORIGIN } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import { KICK_DEVELOPER_PAGE } from '../outsidePages.ts';
import { Press, PressForm } from './parts.tsx';

/** Kick compares it with what the app sends, letter by letter: an IP address would not match. */
const redirectAddress = () => `http://localhost:${new URL(PC_ORIGIN).port || '14563'}/kick-callback`;

/** The id and secret of an app that the streamer has made at Kick. */
export function KickAppForm({ canCancel, onDone }: { canCancel: boolean; onDone: () => void }) {
  const { live } = usePage();
  // Both fields start empty even when credentials are already saved, so replacing just one of them
  // still means entering both.
  const [clientId, setClientId] = useState('');
  const [clientSecret, setClientSecret] = useState('');

  // A rejected request leaves through Press before any of the later steps: the typed values stay
  // and the form remains open.
  async function save() {
    const body = { clientId: clientId.trim(), clientSecret: clientSecret.trim() };
    const { kickAuth } = await apiRequest('POST /api/kick/auth/credentials', { body });
    live.kickAuth.set(kickAuth);
    setClientId('');
    setClientSecret('');
    onDone();
  }

  // The redirect address takes its port from PC_ORIGIN: port 8080 there gives 8080 here. URL.port
  // is an empty string when the origin names no port or the default of its scheme, and 14563 is
  // used then. Save needs both fields to hold more than spaces, matching the trim in save.
  return (
    <PressForm className="sd-well sd-stack">
      <p className="sd-hint">
        {fillSlot(
          t("Make an app on {x} and give it this address. Then copy the app's ID and secret from there."),
          <ExternalLink href={KICK_DEVELOPER_PAGE}>{t("Kick's developer settings")}</ExternalLink>,
        )}
      </p>
      <CopyField label={t('Redirect URL')} value={redirectAddress()} />
      <Field label={t('Kick Client ID')}>
        <input
          className="ui-input"
          autoComplete="off"
          spellCheck={false}
          value={clientId}
          onChange={({ target }) => setClientId(target.value)}
        />
      </Field>
      <Field label={t('Kick Client Secret')} hintInline={t('Kept on this PC only.')}>
        <SecretInput saved={false} value={clientSecret} onChange={setClientSecret} />
      </Field>
      <div className="sd-line">
        <Press submits run={save} disabled={!clientId.trim() || !clientSecret.trim()}>
          {t('Save credentials')}
        </Press>
        {canCancel && (
          <button type="button" className="ui-btn-ghost" onClick={onDone}>
            {t('Cancel')}
          </button>
        )}
      </div>
    </PressForm>
  );
}
