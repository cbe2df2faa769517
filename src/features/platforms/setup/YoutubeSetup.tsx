/*
 * Offers the YouTube sign-in or shows the connected channel, with the form for the streamer's own
 * Google project added when it applies. The choice rests on three things in the panel: whether
 * YouTube is connected, whether there is a client ID, and whether the Sendaro account is active.
 * One start function serves the sign-in button, the reconnect notice and the project form.
 */
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { DisconnectButton } from '../account/DisconnectButton.tsx';
import { AccountConnectionNote } from '../account/sections.tsx';
import type { SetupProps } from '../panel.ts';
import { useWhyReconnect } from '../whyReconnect.ts';
import { GoogleProject } from './GoogleProject.tsx';
import { inBrowser } from './inBrowser.ts';
import { Press, ReconnectNotice, SignedIn } from './parts.tsx';

/**
 * Goes from the easiest way in to the hardest: the account, then a client ID that is already
 * there, then a project of one's own. The last two sentences both point to the steps that
 * GoogleProject is there to show, and ownRequired picks between them.
 */
function signInHint({ account, youtubeAuth: { hasClientId, ownRequired } }: SetupProps['panel']) {
  if (account.isActive) {
    return t(
      "Opens your browser; sign in with the channel that runs your broadcasts. It's connected to your Sendaro account, so the website uses it too.",
    );
  }
  if (hasClientId) return t('Opens your browser; sign in with the channel that runs your broadcasts.');
  return ownRequired
    ? t(
        'For now, YouTube needs a free Google project of your own. Do the 5 steps below once (about 5 minutes), then sign in.',
      )
    : t(
        'This copy of the app has no built-in YouTube sign-in. Follow the steps below once to add your own, then sign in.',
      );
}

export function YoutubeSetup({ panel }: SetupProps) {
  const { live } = useAppWindow();
  const refused = useWhyReconnect()('youtube');
  const { youtubeAuth, account } = panel;
  const { connected, user, fromAccount, hasClientId, clientIdOverride } = youtubeAuth;

  function start() {
    // Told to the panel before the request goes out, so it is already expecting YouTube when the
    // answer comes.
    panel.expectYoutube();
    return inBrowser('youtube', apiRequest('POST /api/youtube/auth/start'));
  }

  // A client ID alone hides the form, but one with an override keeps it, so the streamer can still
  // reach the keys they entered. With no client ID it shows as well. A connection from the
  // account, or an active account, rules it out in each case.
  const own = !fromAccount && !account.isActive && (!hasClientId || clientIdOverride) && (
    <GoogleProject youtubeAuth={youtubeAuth} signIn={start} />
  );
  const note = <AccountConnectionNote account={account} platform="youtube" />;

  // Unlike Twitch's disabled button, the sign-in button is left out altogether when there is
  // neither a client ID nor an active account; the hint and the form then lead the way.
  if (!connected) {
    return (
      <>
        {(hasClientId || account.isActive) && (
          <Press run={start} disabled={account.isSigningIn}>
            {t('Authorize with YouTube')}
          </Press>
        )}
        <p className="sd-hint">{signInHint(panel)}</p>
        {note}
        {own}
      </>
    );
  }
  return (
    <>
      {refused && <ReconnectNotice start={start}>{refused}</ReconnectNotice>}
      <SignedIn label={t('Channel:')} name={user?.title || user?.handle || user?.channelId || ''}>
        <DisconnectButton
          label="YouTube"
          fromAccount={fromAccount}
          disconnect={() => apiRequest('POST /api/youtube/auth/disconnect')}
          onDone={answer => live.youtubeAuth.set(answer.youtubeAuth)}
        />
      </SignedIn>
      <p className="sd-hint">{t('Reads chat, superchats, and member events from your active broadcast.')}</p>
      <p className="sd-hint">
        {t(
          'While Sendaro is linked to OBS, it finds an unlisted stream within two minutes. Without that, its chat may take one to two hours to open.',
        )}
      </p>
      {note}
      {own}
    </>
  );
}
