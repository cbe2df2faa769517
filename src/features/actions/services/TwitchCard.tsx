/*
 * Shows which Twitch account is connected and offers the way to connect one. While connected, the
 * button starts a new sign-in through the app's API; otherwise it sends a page event that asks for
 * the connections to open at Twitch. Neither path hands a result back to the card, which redraws
 * from the live `twitchAuth` state.
 */
import { MutedText, PlatformIcon } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { tell } from '../../../services/pageEvents.ts';

async function signIn() {
  const answer = await apiPostWithToast('POST /api/twitch/auth/start', {
    failMessage: t('Could not start Twitch sign-in'),
  });
  // The sign-in itself goes on in the browser, so an answer here means only that it has started.
  // Without one nothing is added, since the failure text went along with the request.
  if (answer) toast(t('Finish signing in to Twitch in your browser.'), 'info');
}

/** The account that shoutouts, timeouts and rewards belong to. */
export function TwitchCard() {
  const { connected, user } = useLive('twitchAuth');
  // An empty display name falls through to the login.
  const name = user?.display_name || user?.login;
  return (
    <div className="sd-line">
      <PlatformIcon platform="twitch" size={28} />
      <div className="action-grow">
        {connected && name ? (
          <b translate="no">{name}</b>
        ) : (
          <b>{connected ? t('Connected') : t('Not connected')}</b>
        )}
        {connected && user ? (
          <MutedText>
            <span translate="no">{`@${user.login}`}</span>
          </MutedText>
        ) : (
          <MutedText>{t('Connect Twitch in Platforms first.')}</MutedText>
        )}
      </div>
      {connected ? (
        <button type="button" className="ui-btn-secondary" onClick={signIn}>
          {t('Reconnect')}
        </button>
      ) : (
        <button
          type="button"
          className="ui-btn"
          onClick={() => tell('sendaro:open-connections', { platform: 'twitch' })}
        >
          {t('Connect')}
        </button>
      )}
    </div>
  );
}
