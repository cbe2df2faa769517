/*
 * Offers the Twitch sign-in, or shows who is signed in along with the way out. The panel's
 * twitchAuth decides between the two views, and the Sendaro account can stand in for a missing
 * client ID. The same start function serves the first sign-in and the reconnect notice.
 */
import { SITE_HOST } from '#shared/site.ts';
import { t } from '../../../i18n/index.ts';
import { usePage } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { DisconnectButton } from '../account/DisconnectButton.tsx';
import { AccountConnectionNote } from '../account/sections.tsx';
import type { SetupProps } from '../panel.ts';
import { useWhyReconnect } from '../whyReconnect.ts';
import { inBrowser } from './inBrowser.ts';
import { Press, ReconnectNotice, SignedIn } from './parts.tsx';

/**
 * The request is sent as soon as start is called; inBrowser gets the running promise and shows its
 * toast only once the answer is in. A failure rejects through it to the Press that called start.
 */
const start = () => inBrowser('twitch', apiRequest('POST /api/twitch/auth/start'));

/**
 * The account is asked first because an active one also makes canSignIn true, and its own hint
 * would otherwise never show.
 */
function signInHint(canSignIn: boolean, viaAccount: boolean) {
  if (viaAccount) {
    return t(
      "Opens your browser; sign in and it's connected to your Sendaro account, so the website uses it too.",
    );
  }
  return canSignIn
    ? t("Opens your browser; sign in and you're connected.")
    : t(
        "{platform} sign-in isn't available in this copy of Sendaro. Download the latest from {site}, then try again.",
        { platform: 'Twitch', site: SITE_HOST },
      );
}

export function TwitchSetup({ panel: { twitchAuth, account } }: SetupProps) {
  const refused = useWhyReconnect()('twitch');
  const { live } = usePage();
  const { connected, user, fromAccount, hasClientId } = twitchAuth;
  const note = <AccountConnectionNote account={account} platform="twitch" />;

  if (!connected) {
    // Either route is enough: a client ID in the app or an active account. With neither, the
    // button stays visible but disabled, and its label names what is lacking.
    const canSignIn = hasClientId || account.isActive;
    return (
      <>
        <Press run={start} disabled={!canSignIn || account.isSigningIn}>
          {canSignIn ? t('Authorize with Twitch') : t('Twitch Client ID not configured')}
        </Press>
        <p className="sd-hint">{signInHint(canSignIn, account.isActive)}</p>
        {note}
      </>
    );
  }

  // A refusal doesn't hide the signed-in view: the notice is added above it, so disconnecting
  // stays possible. An empty display name falls back to the login.
  return (
    <>
      {refused && <ReconnectNotice start={start}>{refused}</ReconnectNotice>}
      <SignedIn label={t('Logged in as')} name={user?.display_name || user?.login || ''}>
        <DisconnectButton
          label="Twitch"
          fromAccount={fromAccount}
          disconnect={() => apiRequest('POST /api/twitch/auth/disconnect')}
          onDone={answer => live.twitchAuth.set(answer.twitchAuth)}
        />
      </SignedIn>
      <p className="sd-hint">{t('Chat, follows, subs, gifts, cheers, raids, redemptions.')}</p>
      {note}
    </>
  );
}
