/*
 * Shows the state of the Spotify sign-in and starts or ends it. Both actions go through one
 * runner, which blocks the button and turns a failure into a toast. Disconnecting writes the
 * server's answer into the live state, while connecting only starts the sign-in: the card changes
 * when the live state says so. The form for an own app sits below in either state.
 */
import { useState } from 'react';
import { Notice, SectionCard, StatusPill } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { formatDateTime, t } from '../../../i18n/index.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useMusic } from '../useMusic.ts';
import { OwnSpotifyApp } from './OwnSpotifyApp.tsx';

/** The streamer's Spotify: who is signed in there, and why it doesn't work. */
export function SpotifyCard() {
  const { live } = useAppWindow();
  const { music, saved } = useMusic();
  // The two waits are separate. The notice about the player shows only if its wait ends later than
  // the general one: with 0 and a later time it shows, with equal times it doesn't.
  const { connected, hasClientId, user, problem, waitsUntil, playerWaitsUntil } = useLive('spotifyAuth');
  const [isBusy, setBusy] = useState(false);

  // The catch sits on the task itself, so the line that frees the button runs after a failure too.
  async function run(task: () => Promise<unknown>) {
    setBusy(true);
    await task().catch((error: Error) => toast.error(error.message));
    setBusy(false);
  }
  // If the settings couldn't be saved, it stops without a request and without the toast about the
  // browser.
  const connect = () =>
    run(async () => {
      // The sign-in starts what is stored.
      if (!(await saved())) return;
      await apiRequest('POST /api/spotify/auth/start');
      toast(t('Finish signing in to {platform} in your browser.', { platform: 'Spotify' }), 'info');
    });
  // The answer carries the new sign-in state. Setting it redraws the card at once.
  const disconnect = () =>
    run(async () =>
      live.spotifyAuth.set((await apiRequest('POST /api/spotify/auth/disconnect')).spotifyAuth),
    );

  // A plain function and not a component: one defined in here would be a new type at each drawing,
  // and React would mount the button anew.
  const button = (label: string, className: string, onClick: () => void) => (
    <button
      type="button"
      className={className}
      disabled={isBusy}
      aria-busy={isBusy || undefined}
      onClick={onClick}
    >
      {label}
    </button>
  );
  return (
    <SectionCard
      title={<span translate="no">Spotify</span>}
      action={connected && <StatusPill tone="success">{t('Connected')}</StatusPill>}
    >
      {/* While songs can be asked for, the head of the page says it. */}
      {problem && !music.enabled && <Notice tone="attention">{problem}</Notice>}
      {connected ? (
        <>
          <div className="sd-line music-account">
            <span data-usage-ignore>
              {t('Signed in as {name}', { name: user?.display_name || user?.id || 'Spotify' })}
            </span>
            {button(t('Disconnect'), 'ui-btn-secondary ui-btn-sm', disconnect)}
          </div>
          {playerWaitsUntil > waitsUntil && (
            <Notice tone="warning">
              {t(
                'Spotify tells no more what plays until {time}: its app has asked too often. Song requests go on meanwhile.',
                { time: formatDateTime(playerWaitsUntil) },
              )}
            </Notice>
          )}
          <p className="sd-hint">{t('Keep Spotify open and playing: requested songs come next.')}</p>
        </>
      ) : (
        <>
          {hasClientId && button(t('Connect Spotify'), 'ui-btn', connect)}
          <p className="sd-hint">
            {hasClientId
              ? t('Opens your browser. Song requests need Spotify Premium.')
              : t(
                  'This copy has no Spotify sign-in of its own. Add your own Spotify app below, then connect.',
                )}
          </p>
        </>
      )}
      <OwnSpotifyApp />
    </SectionCard>
  );
}
