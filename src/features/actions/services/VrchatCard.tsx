/*
 * Lets the streamer enter a VRChat login, sign in with or without a 2FA code, and sign out.
 * useVrchat reads the session's status, and the card gets it as a prop together with `ask`, which
 * reads it again. The fields write straight into the `actions` settings; signing in first waits
 * for those to be saved and then either finishes or brings up the code form. The three requests
 * run through `doing`, which keeps the busy flag and the message in step.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isList, isText, own, toText } from '#shared/settings/rules.ts';
import { Form, IconButton, MutedText, SecretInput, SelectMenu } from '../../../components/controls/index.ts';
import { SwapLabel } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { usePanel } from '../../../live/panel.ts';
import { apiRequest, appNotRunningText } from '../../../services/api.ts';
import { useStreamerMode } from '../../streamerMode/index.ts';

type Status = Answer<'GET /api/vrchat/status'>;

/** Whether the saved session works. */
export function useVrchat() {
  // No event handlers are passed here, so the card calls `ask` itself after a login, a 2FA code or
  // a logout to have the new status read.
  const { value, error, ask } = usePanel<Status>(() => apiRequest('GET /api/vrchat/status'), {});
  // Stands in for the status when the request failed, even if an older value is still there, so
  // that a session isn't shown as connected while the app can't be asked. `as const` keeps
  // `connected` a literal false, which lets the card narrow the type before it reads `reason`.
  const failed = { connected: false as const, reason: appNotRunningText() };
  return { status: error ? failed : value, ask };
}

/** In the order in which they are handiest. */
function methodName(method: string) {
  // Only the label ignores case: 'emailOtp' is matched as 'emailotp', while the value sent back
  // keeps its spelling. Whatever matches neither case is labelled as a recovery code.
  switch (method.toLowerCase()) {
    case 'totp':
      return t('Authenticator app');
    case 'emailotp':
      return t('Email code');
    default:
      return t('Recovery code');
  }
}

interface CodeProps {
  methods: readonly string[];
  isBusy: boolean;
  onVerify: (type: string, code: string) => void;
}

function Code({ methods, isBusy, onVerify }: CodeProps) {
  // Runs once, when the form appears. It picks 'totp' if that is offered, else the first method,
  // so ['emailOtp'] starts on 'emailOtp'; an empty list gives 'totp'. A new login sets the card's
  // `methods` to null first, which removes the form, so a later offer starts with a fresh choice
  // and an empty code.
  const [method, setMethod] = useState(() => (methods.includes('totp') ? 'totp' : (methods[0] ?? 'totp')));
  const [code, setCode] = useState('');
  return (
    <Form className="sd-line" onSubmit={() => onVerify(method, code)}>
      <SelectMenu
        size="md"
        ariaLabel={t('How VRChat sends the code')}
        value={method}
        onChange={setMethod}
        options={methods.map(value => ({ value, label: methodName(value) }))}
      />
      <input
        className="ui-input"
        inputMode="numeric"
        autoComplete="one-time-code"
        aria-label={t('2FA code')}
        placeholder={t('2FA code')}
        value={code}
        onChange={({ target }) => setCode(target.value)}
      />
      <button type="submit" className="ui-btn" disabled={isBusy || !code.trim()}>
        {t('Verify')}
      </button>
    </Form>
  );
}

/** Signs in to VRChat, whose status actions may set. */
export function VrchatCard({ vrchat: { status, ask } }: { vrchat: ReturnType<typeof useVrchat> }) {
  const { updateSetting, saved } = useAppWindow();
  const account = useSetting('actions').vrchat;
  const { hidden } = useStreamerMode();
  const [isBusy, setBusy] = useState(false);
  const [message, setMessage] = useState('');
  const [methods, setMethods] = useState<readonly string[] | null>(null);
  // Builds on `now` instead of the rendered `account`, so an edit to one field keeps what another
  // edit has just changed.
  const set = (fields: Partial<Settings['actions']['vrchat']>) =>
    updateSetting('actions', now => ({ ...now, vrchat: { ...now.vrchat, ...fields } }));

  /** What it answers is said beside the buttons. */
  async function doing(work: () => Promise<string>) {
    // Both go first: the flag disables the buttons while the work runs, and the old message
    // mustn't stand beside a new attempt.
    setBusy(true);
    setMessage('');
    try {
      setMessage(await work());
    } catch (error) {
      // The work functions don't catch anything themselves. What they throw ends here as the
      // message, and because it goes no further, the busy flag below is cleared after a failure
      // too.
      setMessage((error as Error).message);
    }
    setBusy(false);
  }
  // Ends in one of three ways: a blank message when the settings weren't saved, the 2FA form, or a
  // finished login.
  const login = () =>
    doing(async () => {
      // Takes away a code form left from an earlier attempt, whose methods belong to that attempt.
      setMethods(null);
      // VRChat is asked with what is stored.
      if (!(await saved())) return '';
      const answer = await apiRequest('POST /api/vrchat/login');
      // A list under `twoFactor` means that the login is only half done. The form opens with the
      // entries that are text, and the status isn't asked again until `verify` has gone through.
      const offered = own(answer, 'twoFactor');
      if (isList(offered)) {
        setMethods(offered.filter(isText));
        return t('Enter your 2FA code.');
      }
      ask();
      return t('Logged in!');
    });
  // The form closes only after the request has succeeded. If it throws, `setMethods(null)` is
  // never reached, so the form stays and the code can be entered again.
  const verify = (type: string, code: string) =>
    doing(async () => {
      await apiRequest('POST /api/vrchat/2fa', { body: { type, code } });
      setMethods(null);
      ask();
      return t('Logged in!');
    });
  const logout = () =>
    doing(async () => {
      await apiRequest('POST /api/vrchat/logout');
      ask();
      return t('Logged out.');
    });

  const isConnected = status?.connected === true;
  // A stored password comes back as the mask, never as itself. The input then stays empty and is
  // marked as saved, so the mask can't be edited as if it were the password. The mask still counts
  // as filled in for the login button.
  const isSaved = account.password === SECRET_MASK;
  // Who never signed in has no trouble yet.
  const trouble = status?.connected === false && account.userId !== '' && status.reason;
  // Shared by the two plain text fields. In streamer mode the type becomes 'password', which dots
  // out the username and email on screen; the value and the way it is saved stay the same.
  const box = (label: string, name: 'username' | 'contactEmail', placeholder: string, type: string) => (
    <input
      className="ui-input"
      type={hidden ? 'password' : type}
      autoComplete="off"
      aria-label={label}
      placeholder={placeholder}
      value={toText(account[name])}
      onChange={({ target }) => set({ [name]: target.value })}
    />
  );
  return (
    <>
      <header className="sd-line">
        <div className="action-grow">
          {isConnected && status.displayName ? (
            <b translate="no">{status.displayName}</b>
          ) : (
            <b>{isConnected ? t('Connected') : t('Not connected')}</b>
          )}
          <MutedText>
            {isConnected
              ? t('Use a VRChat: Set status step on a Stream: Session started / ended trigger.')
              : trouble || t('Enter your VRChat login below. 2FA supported.')}
          </MutedText>
        </div>
        <IconButton
          icon={RefreshCw}
          iconSize={15}
          title={t('Re-check connection')}
          ariaLabel={t('Re-check VRChat connection')}
          onClick={ask}
        />
      </header>
      <div className="step-fields">
        {box(t('VRChat username or email'), 'username', t('Username or email'), 'text')}
        <SecretInput
          ariaLabel={t('VRChat password')}
          placeholder={t('Password')}
          saved={isSaved}
          value={isSaved ? '' : toText(account.password)}
          onChange={password => set({ password })}
        />
        {box(t('Contact email'), 'contactEmail', t('Contact email (VRChat requires one)'), 'email')}
      </div>
      {methods && <Code methods={methods} isBusy={isBusy} onVerify={verify} />}
      <div className="sd-line">
        {isConnected ? (
          <button type="button" className="ui-btn-secondary" disabled={isBusy} onClick={logout}>
            {t('Log out')}
          </button>
        ) : (
          <button
            type="button"
            className={methods ? 'ui-btn-secondary' : 'ui-btn'}
            disabled={isBusy || !account.username || !account.password}
            onClick={login}
          >
            <SwapLabel active={isBusy ? 1 : 0} labels={[t('Log in'), t('Working…')]} />
          </button>
        )}
        <span className="action-message" role="status">
          {message}
        </span>
      </div>
      <MutedText>
        {t(
          'Saved on this PC only. VRChat asks every app for a contact email so they can reach you if something goes wrong.',
        )}
      </MutedText>
    </>
  );
}
