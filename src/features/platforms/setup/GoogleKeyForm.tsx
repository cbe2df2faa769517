/*
 * Takes the Client ID and secret of a Google project, posts them to the app and then offers the
 * sign-in that uses them. What is typed passes through sortGoogleKeys on each render, and that
 * sorted pair, not the raw field text, is what gets checked, compared and sent. Saving, clearing
 * the secret and authorizing all go through run, which handles the busy flag and the single result
 * line. The answer to a post is written to live.youtubeAuth, while the sign-in itself is the
 * caller's signIn. The authorize part appears only after a save made in this mounted form.
 */
import { useEffect, useState } from 'react';
import type { YoutubeSignIn } from '#shared/contract/signIns.ts';
import { verbatim } from '#shared/msg.ts';
import { Field, SecretInput, StatusPill } from '../../../components/controls/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { usePage } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { ID_END, SECRET_START, sortGoogleKeys, wrongGoogleKey } from './googleKeys.ts';

interface GoogleKeyFormProps {
  youtubeAuth: YoutubeSignIn;
  /**
   * A rejection ends up as an error in the form's result line.
   */
  signIn: () => Promise<void>;
}

/** What Google shows at the end, and the sign-in that it makes possible. */
export function GoogleKeyForm({ youtubeAuth, signIn }: GoogleKeyFormProps) {
  const { live } = usePage();
  const { hasClientId, clientIdOverride, hasClientSecret, connected } = youtubeAuth;
  // Only an id marked as an override fills the field. hasClientId can be true without one, and the
  // field then starts empty instead of showing an id the streamer never entered.
  const savedId = clientIdOverride ? youtubeAuth.clientId : '';
  const [clientId, setClientId] = useState(savedId);
  const [secret, setSecret] = useState('');
  const [isBusy, setBusy] = useState(false);
  // Shared by all three actions, so a new one replaces what the last one said. Empty text hides
  // the line.
  const [result, setResult] = useState({ text: '', isError: false });
  /** The streamer has saved a project here and now, and can sign in with it. */
  const [isNew, setNew] = useState(false);
  // useState reads savedId only on the first render, so this carries a later change of the saved
  // id into the field. It overwrites whatever is being typed at that moment.
  useEffect(() => setClientId(savedId), [savedId]);

  // Trimmed first, so a field with nothing but spaces counts as empty. From here on id and
  // clientSecret are the values to use; the two states hold only what the fields display.
  const typed = sortGoogleKeys({ clientId: clientId.trim(), clientSecret: secret.trim() });
  const { clientId: id, clientSecret } = typed;

  /** Answers whether it went well. */
  async function run(act: () => Promise<string>, failed: (error: string) => string) {
    setBusy(true);
    setResult({ text: '', isError: false });
    // Both outcomes are turned into the same shape, so a rejected act doesn't reject run, and the
    // busy flag is still reset below. An error "timeout" during a save reads "Save failed:
    // timeout" in the English text.
    const next = await act().then(
      text => ({ text, isError: false }),
      (error: Error) => ({ text: failed(error.message), isError: true }),
    );
    setResult(next);
    setBusy(false);
    return !next.isError;
  }
  // A failed request throws before the secret field is emptied, so what was typed is still there
  // for another try. The secret is optional because leaving it out and sending it empty are two
  // different requests.
  async function post(body: { clientId: string; clientSecret?: string }) {
    const answer = await apiRequest('POST /api/youtube/auth/client-id', { body });
    live.youtubeAuth.set(answer.youtubeAuth);
    setSecret('');
  }

  async function save() {
    // A truthy answer is the text to show. Returning here means that no request goes out and isNew
    // keeps its value.
    const wrong = wrongGoogleKey(typed);
    if (wrong) return setResult({ text: wrong, isError: true });
    const isSaved = await run(
      async () => {
        // Spreading an empty string adds nothing, so id "abc" without a secret sends just {
        // clientId: "abc" }. An explicit empty secret is what clearSecret sends to remove the
        // stored one.
        await post({ clientId: id, ...(clientSecret && { clientSecret }) });
        return id ? t('Saved.') : t('Cleared.');
      },
      error => t('Save failed: {error}', { error }),
    );
    // Saving an empty id takes the authorize part away again. A failed save leaves isNew as it
    // was.
    if (isSaved) setNew(id !== '');
  }
  const clearSecret = () =>
    run(
      async () => {
        // The saved id: a half-typed one would replace the project.
        await post({ clientId: savedId, clientSecret: '' });
        return t('Client Secret cleared.');
      },
      error => t('Clear failed: {error}', { error }),
    );
  // Success maps to empty text, so no result line is shown for it; only a failure to open the
  // sign-in leaves a message.
  const authorize = () =>
    run(
      () => signIn().then(() => ''),
      error => t("Couldn't open Google's sign-in: {error}", { error }),
    );

  // Save is enabled once the sorted id differs from the saved one or a secret is typed. With "abc"
  // saved, "Clear ID" only empties the field: id is then "", which differs from "abc", so Save
  // becomes available, and nothing is sent until it is pressed.
  return (
    <>
      <p>
        {t(
          'Copy both from the Google window you left open. The Client ID ends in {ending}, and the secret begins with {beginning}.',
          { ending: ID_END, beginning: SECRET_START },
        )}
      </p>
      <Field label={t('Client ID')}>
        <input
          className="ui-input"
          autoComplete="off"
          spellCheck={false}
          placeholder={verbatim('1234567890-abc123.apps.googleusercontent.com')}
          value={clientId}
          onChange={({ target }) => setClientId(target.value)}
        />
      </Field>
      <Field
        label={
          <span className="platforms-inline">
            {t('Client Secret')}
            {hasClientSecret && <StatusPill tone="success">{t('Saved')}</StatusPill>}
          </span>
        }
      >
        <SecretInput
          saved={hasClientSecret}
          placeholder={verbatim('GOCSPX-...')}
          value={secret}
          onChange={setSecret}
        />
      </Field>
      {!isNew && connected && (
        <p>
          <b>{t('Heads up:')}</b>{' '}
          {t('saving a new Client ID signs you out of YouTube here until you sign in again.')}
        </p>
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={isBusy || (id === savedId && !clientSecret)}
          onClick={save}
        >
          {isBusy ? t('Saving…') : t('Save credentials')}
        </button>
        {savedId && (
          <button type="button" className="ui-btn-ghost" onClick={() => setClientId('')}>
            {t('Clear ID')}
          </button>
        )}
        {hasClientSecret && (
          <button type="button" className="ui-btn-ghost" disabled={isBusy} onClick={clearSecret}>
            {t('Clear secret')}
          </button>
        )}
      </div>
      {result.text && (
        <p className="sd-told" data-ok={!result.isError} role="status">
          {result.text}
        </p>
      )}
      {isNew && hasClientId && !connected && (
        <>
          <button type="button" className="ui-btn" onClick={authorize}>
            {t('Authorize with YouTube')} ↗
          </button>
          <p>
            {fillSlot(
              t(
                "Google will say it hasn't verified the app. That's expected: it's your own project. Click {x}, then Go to (your app name).",
              ),
              <b>{t('Advanced')}</b>,
            )}
          </p>
        </>
      )}
    </>
  );
}
