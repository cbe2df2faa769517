/*
 * Lets the streamer enter, replace or clear the client ID of their own Spotify app, in a section
 * that folds. The stored ID comes from the live sign-in state and a draft of it sits in the input.
 * Both buttons go through the same save, one with the draft and one with an empty text. The
 * server's answer is written back to the live state, and the draft, the pill and the buttons
 * follow from there.
 */
import { ChevronDown } from 'lucide-react';
import { useEffect, useState } from 'react';
import { StatusPill, type Told, ToldLine } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { CopyField, ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';

const DASHBOARD = 'https://developer.spotify.com/dashboard';
/** On every copy of the app: Spotify sends the browser nowhere else. */
const REDIRECT = 'http://127.0.0.1:14563/spotify-callback';

/** Signs in with a Spotify app that the streamer made, instead of the built-in one. */
export function OwnSpotifyApp() {
  const { live } = useAppWindow();
  const { clientId, clientIdOverride, hasClientId, hasBuiltInApp } = useLive('spotifyAuth');
  // Without an override, the ID in use isn't one the streamer entered. It then counts as empty
  // here, which keeps the input blank and hides the Clear button.
  const own = clientIdOverride ? clientId : '';
  const [typed, setTyped] = useState(own);
  // Read at the first drawing only: open with an override or with no ID at all, folded when there
  // is an ID without an override. A later change of the sign-in doesn't fold it, so the result of
  // a save stays in view.
  const [isOpen, setOpen] = useState(clientIdOverride || !hasClientId);
  const [isSaving, setSaving] = useState(false);
  const [told, setTold] = useState<Told | null>(null);
  // Runs only when the stored ID changes, and then replaces the draft. Other drawings leave
  // half-typed text alone.
  useEffect(() => setTyped(own), [own]);

  // Takes the text as an argument because Clear saves an empty one while the draft still holds the
  // old ID.
  async function save(text: string) {
    const next = text.trim();
    // Shows what is really sent: " abc " becomes "abc". After a failure the draft stays, still
    // differs from the stored ID, and Save can be clicked again.
    setTyped(next);
    setSaving(true);
    setTold(null);
    try {
      const answer = await apiRequest('POST /api/spotify/auth/client-id', { body: { clientId: next } });
      // Once the live state holds the new ID, the draft equals it and Save is disabled until
      // somebody types something else.
      live.spotifyAuth.set(answer.spotifyAuth);
      setTold({
        ok: true,
        text: next
          ? t('Saved. Click Connect Spotify above to sign in with your app.')
          : hasBuiltInApp
            ? t('Cleared. Using the built-in app again: click Connect Spotify above.')
            : t('Cleared. Add an app of yours again to connect Spotify.'),
      });
    } catch (error) {
      setTold({ ok: false, text: t('Save failed: {error}', { error: (error as Error).message }) });
    }
    // Reached after a failure too, because the catch doesn't throw again. Otherwise both buttons
    // would stay disabled.
    setSaving(false);
  }

  return (
    <div>
      <button
        type="button"
        className="ui-btn-ghost music-fold"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {t('Use your own Spotify app')}
        {clientIdOverride && <StatusPill tone="accent">{t('Override active')}</StatusPill>}
        <ChevronDown className="sd-chevron" size={15} aria-hidden="true" />
      </button>
      <Collapse show={isOpen} gap={10}>
        <div className="sd-well sd-stack">
          <p className="sd-hint">
            {fillSlot(
              t('Register an app at {x}. In the app settings, add this redirect URI exactly:'),
              <ExternalLink href={DASHBOARD}>
                <span translate="no">developer.spotify.com</span>
              </ExternalLink>,
            )}
          </p>
          <CopyField value={REDIRECT} name={t('redirect URI')} />
          <p className="sd-hint">
            {t(
              'The app works only while its owner has Spotify Premium, and only for the owner and up to five people. Enter each account there under User Management: Spotify refuses everybody else.',
            )}
          </p>
          <p className="sd-hint">
            {hasBuiltInApp
              ? t("Then paste your app's Client ID here. Leave it empty to go back to the built-in app.")
              : t("Then paste your app's Client ID here.")}
          </p>
          <input
            type="text"
            className="ui-input music-code"
            aria-label={t('Spotify Client ID')}
            placeholder={t('Spotify Client ID')}
            autoComplete="off"
            spellCheck={false}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
          <div className="sd-line">
            <button
              type="button"
              className="ui-btn-secondary"
              disabled={isSaving || typed.trim() === own}
              aria-busy={isSaving || undefined}
              onClick={() => save(typed)}
            >
              {isSaving ? t('Saving…') : t('Save Client ID')}
            </button>
            {own && (
              <button
                type="button"
                className="ui-btn-ghost"
                title={
                  hasBuiltInApp
                    ? t('Go back to the built-in app (signs you out of Spotify)')
                    : t('Signs you out of Spotify')
                }
                disabled={isSaving}
                onClick={() => save('')}
              >
                {t('Clear [value]')}
              </button>
            )}
          </div>
          {told ? (
            <ToldLine told={told} />
          ) : (
            <p className="sd-hint">{t('Saving signs you out of Spotify.')}</p>
          )}
        </div>
      </Collapse>
    </div>
  );
}
