/*
 * Offers two ways to sign in, through the browser or with email and password, both run by
 * useSignIn. The card itself holds the cloud address and which way is chosen; the password form
 * holds what is typed into it. Once a browser sign-in is waiting for approval, the waiting panel
 * takes the place of both ways until it ends or is cancelled. Errors and the busy flag are shared
 * by the two ways, so the card decides where each one shows.
 */
import './signIn.css';
import { type FormEvent, useState } from 'react';
import type { CloudStatus } from '#shared/contract/cloud.ts';
import { verbatim } from '#shared/msg.ts';
import { FailureLine, Field, MutedText, SecretInput, SectionCard } from '../../components/controls/index.ts';
import { LogoMark } from '../../components/motion/index.ts';
import { ExternalLink } from '../../components/widgets/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useStreamerMode } from '../streamerMode/index.ts';
import { type BrowserSignIn, cancelBrowserSignIn } from './browserSignIn.ts';
import { formProblem, useSignIn } from './signIn.ts';

/** What the streamer gets for signing in, by the page that asks for it. */
const INTRODUCTIONS: Record<string, { text: string; steps: readonly string[] }> = {
  live: {
    text: msg('One sign-in, and your stream reaches every platform at once:'),
    steps: [
      msg('Add the platforms you stream on.'),
      msg('Connect OBS, or stream from your phone.'),
      msg('Go live once. Sendaro Cloud does the rest.'),
    ],
  },
  speed: {
    text: msg('The test sends a few seconds of data to our server and shows how much your upload can carry.'),
    steps: [],
  },
  protection: {
    text: msg(
      "When OBS or your internet drops, your platforms stay live with your BRB screen until you're back.",
    ),
    steps: [],
  },
  phone: {
    text: msg('Your phone sends one stream, from anywhere, and it reaches every platform at once.'),
    steps: [],
  },
  video: {
    text: msg('Your own videos go live on every platform without OBS: now, or at a time you pick.'),
    steps: [],
  },
};

/**
 * With oneClick the code is a side note for a browser on another device. Otherwise comparing the
 * code is part of the approval, so it is shown large. The reconnecting line is added to either
 * form and doesn't end the wait.
 */
function Waiting({ signIn }: { signIn: BrowserSignIn }) {
  return (
    <div className="sd-well sd-stack" role="status">
      {signIn.oneClick ? (
        <>
          <b>{t('Finish in your browser, then come back here.')}</b>
          <p className="sd-hint">{t('Waiting for you to approve… This lasts 10 minutes.')}</p>
          <p className="sd-hint">
            {t('Browser on another device? Code:')} <code translate="no">{signIn.code}</code>
          </p>
        </>
      ) : (
        <>
          <b>{t('Approve the app in your browser. Check it shows this code:')}</b>
          <code className="account-code" translate="no">
            {signIn.code}
          </code>
          <p className="sd-hint">{t('Waiting for you to approve… The code lasts 10 minutes.')}</p>
        </>
      )}
      {signIn.isReconnecting && (
        <p className="sd-hint account-busy">
          <LogoMark size={14} />
          {t('Reconnecting…')}
        </p>
      )}
      <div className="sd-line">
        <ExternalLink href={signIn.url}>{t('Open the page again')}</ExternalLink>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={cancelBrowserSignIn}>
          {t('Cancel')}
        </button>
      </div>
    </div>
  );
}

interface PasswordFormProps {
  address: string;
  /**
   * Seeds the email field when the form mounts; a later change of this prop doesn't reach the
   * field.
   */
  firstEmail: string;
  isBusy: boolean;
  error: string;
  /**
   * Resolves to true when the sign-in worked, which is the form's cue to empty the password.
   */
  onSend: (email: string, password: string) => Promise<boolean>;
}

function PasswordForm({ address, firstEmail, isBusy, error, onSend }: PasswordFormProps) {
  const [email, setEmail] = useState(firstEmail);
  const [password, setPassword] = useState('');
  // Worked out anew on each render from all three values, so a missing or bad address, which is
  // typed outside this form, can hold back the button here too. The text doubles as the hint
  // beside the button.
  const problem = formProblem(address, email, password);
  async function send(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // A failed try keeps the password in the field, so that a wrong address or email can be
    // corrected without typing it again.
    if (!problem && (await onSend(email, password))) setPassword('');
  }
  return (
    <form className="sd-stack" onSubmit={send}>
      <Field label={t('Email')}>
        <input
          className="ui-input"
          type="email"
          autoComplete="username"
          maxLength={200}
          value={email}
          onChange={({ target }) => setEmail(target.value)}
        />
      </Field>
      <Field label={t('Password')}>
        <SecretInput saved={false} value={password} onChange={setPassword} />
      </Field>
      <div className="sd-line">
        <button type="submit" className="ui-btn" disabled={isBusy || Boolean(problem)}>
          {isBusy ? t('Signing in…') : t('Sign in')}
        </button>
        {problem && <span className="sd-hint">{problem}</span>}
      </div>
      {error && <FailureLine>{error}</FailureLine>}
    </form>
  );
}

interface CloudSignInCardProps {
  link: CloudStatus;
  /** What the streamer wanted to do: one of the introductions, or "account". */
  page?: string;
  /**
   * Replaces the general sentence under the title; an introduction for the page is shown as well
   * if there is one.
   */
  hint?: string;
}

/** Signs the app in to the streamer's Sendaro account. */
export function CloudSignInCard({ link, page = 'live', hint }: CloudSignInCardProps) {
  // The address in use comes first and the default second. Both are read only when the card
  // mounts; from then on the field's own text counts.
  const [address, setAddress] = useState(link.url || link.defaultUrl);
  // The address field is open from the start if neither address is known, since no way of signing
  // in works without one. Otherwise the "Advanced" link opens it, and nothing closes it again
  // while the card is mounted.
  const [wantsAddress, setWantsAddress] = useState(!address);
  const [usesPassword, setUsesPassword] = useState(false);
  const signIn = useSignIn();
  // While streamer mode hides things, the saved email isn't filled into the password form, as it
  // would be readable on stream.
  const { hidden } = useStreamerMode();
  // A non-null waiting swaps both ways for the waiting panel and locks the address field. That
  // unmounts the password form, so anything typed there is gone after a cancel, though the choice
  // to use a password stays.
  const { isBusy, error, waiting } = signIn;
  // The own-property test leaves pages without an entry, such as "account", with no introduction,
  // and keeps inherited names like "toString" from being found.
  const introduction = Object.hasOwn(INTRODUCTIONS, page) ? INTRODUCTIONS[page] : undefined;
  // An address of nothing but spaces counts as missing and disables the browser button.
  const hasAddress = address.trim() !== '';

  return (
    <SectionCard
      title={t('Sign in to Sendaro')}
      hintInline={
        hint ??
        t(
          'With a free Sendaro account, our server sends your stream to all your platforms and keeps them live if your internet drops. The app never stores your password.',
        )
      }
    >
      {introduction && (
        <div className="sd-stack">
          <p>{t(introduction.text)}</p>
          {introduction.steps.length > 0 && (
            <ol className="sd-steps" aria-label={t('The steps after you sign in')}>
              {introduction.steps.map(step => (
                <li key={step}>{t(step)}</li>
              ))}
            </ol>
          )}
        </div>
      )}
      {wantsAddress && (
        <Field
          label={t('Cloud address')}
          hintInline={t('Leave this as it is unless you run your own cloud.')}
        >
          <input
            className="ui-input"
            maxLength={200}
            spellCheck={false}
            placeholder={verbatim('https://…')}
            disabled={waiting !== null}
            value={address}
            onChange={({ target }) => setAddress(target.value)}
          />
        </Field>
      )}
      {waiting ? (
        <Waiting signIn={waiting} />
      ) : (
        <>
          <div className="sd-line">
            <button
              type="button"
              className={usesPassword ? 'ui-btn-secondary' : 'ui-btn'}
              disabled={isBusy || !hasAddress}
              onClick={() => signIn.inBrowser(address)}
            >
              {isBusy && !usesPassword ? t('Opening…') : t('Sign in with your browser')}
            </button>
            <span className="sd-hint">
              {!hasAddress
                ? t("Add the cloud's address.")
                : !usesPassword && t('Works with Google sign-in too.')}
            </span>
          </div>
          {usesPassword ? (
            <PasswordForm
              address={address}
              firstEmail={hidden ? '' : link.email}
              isBusy={isBusy}
              error={error}
              onSend={(email, password) => signIn.withPassword(address, email, password)}
            />
          ) : (
            error && <FailureLine>{error}</FailureLine>
          )}
          <div className="account-ways">
            {!usesPassword && (
              <button
                type="button"
                className="sd-link"
                onClick={() => {
                  // The error is shared, so without this a failed browser try would show up again
                  // under the password form.
                  signIn.forgetError();
                  setUsesPassword(true);
                }}
              >
                {t('Use email and password instead')}
              </button>
            )}
            {!wantsAddress && (
              <button type="button" className="sd-link" onClick={() => setWantsAddress(true)}>
                {t('Advanced: use a different cloud address')}
              </button>
            )}
          </div>
        </>
      )}
    </SectionCard>
  );
}

/**
 * Stands in while the link isn't known yet; the account page and the account tabs both show it, so
 * that neither flashes a sign-in form at someone who is signed in.
 */
export const CheckingAccount = () => (
  <MutedText className="account-busy">
    <LogoMark size={14} />
    {t('Checking your Sendaro account…')}
  </MutedText>
);
