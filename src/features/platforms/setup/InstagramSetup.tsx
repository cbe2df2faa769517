/*
 * Shows a sign-in button or the signed-in Instagram account, depending on connected in the panel's
 * facts. The same signIn serves the first login and the reconnect notice: it asks the app to start
 * the login, then switches the connection on. Its failures are thrown on to the control that ran
 * it, with known messages put into clearer words first. Disconnecting writes the state from the
 * answer back to live.instagramAuth.
 */
import { msg } from '#shared/msg.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { DisconnectButton } from '../account/DisconnectButton.tsx';
import type { SetupProps } from '../panel.ts';
import { standingOf } from '../standing.ts';
import { Press, ReconnectNotice, SignedIn } from './parts.tsx';

/** What the app says of its own window, in words for the streamer. */
const WINDOW: Readonly<Record<string, string>> = {
  'login window closed before login completed': msg(
    "Instagram's window was closed before you were signed in. Press Sign in with Instagram to try again.",
  ),
  'login window already open': msg("Instagram's sign-in window is already open. Finish signing in there."),
};

export function InstagramSetup({ panel: { facts } }: SetupProps) {
  const { live, updateConnection } = useAppWindow();
  const { connected, user } = facts.instagramAuth;

  // The connection is enabled only after the start request has succeeded, so a closed or failed
  // login leaves that setting alone.
  async function signIn() {
    try {
      await apiRequest('POST /api/instagram/auth/start');
    } catch (error) {
      const { message } = error as Error;
      // The message has to equal a key of WINDOW exactly; otherwise the original error goes on
      // unchanged. Object.hasOwn keeps inherited names such as "toString" from counting as a
      // match. Translating here, not in the table, uses the language in force when the error
      // occurs.
      throw Object.hasOwn(WINDOW, message) ? new Error(t(WINDOW[message])) : error;
    }
    // Whoever connects it wants its chat.
    await updateConnection('instagram', { enabled: true });
  }

  if (!connected) {
    return (
      <>
        <Press run={signIn} busyLabel={t("Finish signing in in Instagram's window")}>
          {t('Sign in with Instagram')}
        </Press>
        <p className="sd-hint">
          {t(
            "Opens Instagram's own sign-in window. You type your password there, and the app keeps only the sign-in, never your password.",
          )}
        </p>
      </>
    );
  }
  return (
    <>
      {standingOf('instagram', facts).trouble === 'login' && (
        <ReconnectNotice start={signIn}>
          {t("Instagram asks you to sign in again, so its comments aren't coming in. Reconnect to fix it.")}
        </ReconnectNotice>
      )}
      <SignedIn label={t('Signed in as')} name={user?.username ? `@${user.username}` : (user?.id ?? '')}>
        <DisconnectButton
          label="Instagram"
          disconnect={() => apiRequest('POST /api/instagram/auth/disconnect')}
          onDone={answer => answer.instagramAuth && live.instagramAuth.set(answer.instagramAuth)}
        />
      </SignedIn>
      <p className="sd-hint">
        {t(
          'Shows comments from your Instagram Live. Not live yet? It waits and starts reading when you go live.',
        )}
      </p>
    </>
  );
}
