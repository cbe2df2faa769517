/*
 * Lets the streamer authorize Kick, either through a Sendaro account or with a Kick app of their
 * own. Login picks one view from the connection, the account and the saved app, testing them in
 * that order. Once connected, Powers tells what works so far and can ask for an own app. The
 * connect button and the reconnect notice share one start function, and KickAppForm is shown
 * wherever isEditing calls for it.
 */
import { useState } from 'react';
import { canSignInToAccount, openAccountSignIn } from '../../../components/nav/accountPage.ts';
import { t } from '../../../i18n/index.ts';
import { usePage } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { tell } from '../../../services/pageEvents.ts';
import { DisconnectButton } from '../account/DisconnectButton.tsx';
import { AccountConnectionNote } from '../account/sections.tsx';
import type { SetupProps } from '../panel.ts';
import { useWhyReconnect } from '../whyReconnect.ts';
import { inBrowser } from './inBrowser.ts';
import { KickAppForm } from './KickAppForm.tsx';
import { Press, ReconnectNotice, SignedIn } from './parts.tsx';

/**
 * inBrowser gets the promise of a request already under way, not a function to call later. Each
 * press therefore has to run start again.
 */
const start = () => inBrowser('kick', apiRequest('POST /api/kick/auth/start'));

const ConnectKick = ({ disabled }: { disabled?: boolean }) => (
  <Press run={start} disabled={disabled} title={t('Connect Kick (chat, mod & follow names)')}>
    {t('Connect Kick')}
  </Press>
);

/** What the sign-in is good for so far, and what an own Kick app would add. */
function Powers({ panel: { kickAuth }, onAddApp }: SetupProps & { onAddApp: () => void }) {
  const { fromAccount, followEventsActive, hasClientId, hasSecret } = kickAuth;
  // The hook runs on each render, ahead of all the returns; the function it gives back is then
  // asked about Kick. A reason to reconnect hides the other hints, because they describe a sign-in
  // that works.
  const refused = useWhyReconnect()('kick');
  if (refused) return <ReconnectNotice start={start}>{refused}</ReconnectNotice>;
  const hint = (text: string) => <p className="sd-hint">{text}</p>;
  // Without the Sendaro account the sign-in came through an own app, so there is none to suggest:
  // only the wait for follow events is worth a hint.
  if (!fromAccount) return followEventsActive ? null : hint(t('Setting up follow events…'));
  if (followEventsActive) return hint(t('Bot messages, moderation and follower names all work.'));
  // The app is complete but its follow events aren't active yet, so this asks for patience instead
  // of offering to add an app again.
  if (hasClientId && hasSecret) return hint(t('Setting up follower names with your Kick app…'));
  return (
    <div className="platforms-note">
      {hint(
        t(
          "Bot messages and moderation work. Follow alerts don't name the follower yet: add your own Kick app (optional) to show who followed.",
        ),
      )}
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={onAddApp}>
        {t('Add Kick app')}
      </button>
    </div>
  );
}

/** Without an account, an app of the streamer's own at Kick lets the bot in. */
const HowToSignIn = ({ close, onOwnApp }: { close: () => void; onOwnApp: () => void }) => {
  // Where signing in to an account isn't possible, the own app is the only way offered.
  if (!canSignInToAccount()) {
    return (
      <>
        <p className="sd-hint">
          {t(
            'Your Kick chat shows with just your Kick name. To let the bot post and moderate on Kick too, make a free Kick app of your own.',
          )}
        </p>
        <button type="button" className="ui-btn-secondary" onClick={onOwnApp}>
          {t('Use my own Kick app')}
        </button>
      </>
    );
  }
  return (
    <>
      <p className="sd-hint">
        {t(
          'Your Kick chat shows with just your Kick name. To let the bot post and moderate on Kick, sign in to Sendaro, then connect Kick here in one click.',
        )}
      </p>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          onClick={() => {
            // The panel closes before the account sign-in opens. The callback handed over carries
            // the platform, so the connections can be opened again at Kick.
            close();
            openAccountSignIn(() => tell('sendaro:open-connections', { platform: 'kick' }));
          }}
        >
          {t('Sign in to Sendaro')}
        </button>
        <button type="button" className="ui-btn-ghost" onClick={onOwnApp}>
          {t('Use my own Kick app (advanced)')}
        </button>
      </div>
    </>
  );
};

function Login({ panel }: SetupProps) {
  const { live } = usePage();
  const [isEditing, setEditing] = useState(false);
  const { kickAuth, account, close } = panel;
  const { connected, fromAccount, user, hasClientId, hasSecret } = kickAuth;
  // Takes both halves: an id without a secret is treated like no app at all.
  const hasApp = hasClientId && hasSecret;
  const note = <AccountConnectionNote account={account} platform="kick" />;
  // One element for two places, the connected view and the view without a login. Saving and
  // cancelling both end the editing through onDone.
  const form = <KickAppForm onDone={() => setEditing(false)} canCancel={isEditing} />;

  // While connected, the form shows only as long as the app is incomplete. Once a save makes
  // hasApp true, Powers takes its place even before isEditing is reset.
  if (connected) {
    return (
      <>
        <SignedIn label={t('Authorized as')} name={user?.name || t('Kick user')}>
          <DisconnectButton
            label="Kick"
            fromAccount={fromAccount}
            disconnect={() => apiRequest('POST /api/kick/auth/disconnect')}
            onDone={answer => live.kickAuth.set(answer.kickAuth)}
          />
        </SignedIn>
        {isEditing && !hasApp ? form : <Powers panel={panel} onAddApp={() => setEditing(true)} />}
        {note}
      </>
    );
  }
  // An active account comes before any saved app, so the credentials can't be edited from this
  // view.
  if (account.isActive) {
    return (
      <>
        <ConnectKick disabled={account.isSigningIn} />
        <p className="sd-hint">
          {t(
            "Opens your browser; sign in and it's connected to your Sendaro account, so the website uses it too.",
          )}
        </p>
        {note}
      </>
    );
  }
  // Past this line a missing app implies isEditing, so the form below has its Cancel button, which
  // leads back to this choice.
  if (!hasApp && !isEditing) return <HowToSignIn close={close} onOwnApp={() => setEditing(true)} />;
  if (!hasApp || isEditing) {
    return (
      <>
        {form}
        {note}
      </>
    );
  }
  // Left for a complete app that isn't being edited, with no active account and no connection yet.
  return (
    <>
      <div className="sd-line">
        <ConnectKick />
        <button
          type="button"
          className="ui-btn-secondary"
          title={t('Edit the saved Client ID and Secret')}
          onClick={() => setEditing(true)}
        >
          {t('Edit credentials')}
        </button>
      </div>
      <p className="sd-hint">{t('Credentials saved. Opens your browser to authorize.')}</p>
      {note}
    </>
  );
}

/** Reading the chat needs no login; everything else on Kick does. */
export const KickLogin = ({ panel }: SetupProps) => (
  <div className="sd-stack platforms-part">
    <h4 className="ui-label">{t('Kick login (chat, moderation, follow names)')}</h4>
    <Login panel={panel} />
  </div>
);
