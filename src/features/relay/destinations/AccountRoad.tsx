/*
 * Adds a platform by way of its account, so that no stream key has to be typed. Signing in happens
 * in the browser, outside this view: the component asks the app to start it, waits, and adds the
 * platform when the account turns up as connected. An account that was connected from the start is
 * added only by a press of the button. Pasting a key is handed to the parent through onPaste.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { KeyAccount } from '#shared/contract/relay.ts';
import type { PublicPreset } from '#shared/relay/presets.ts';
import { Notice, PlatformIcon } from '../../../components/controls/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { APP_BASE, isRemoteMode } from '../../../services/address.ts';
import { appAnsweredText, appNotRunningText } from '../../../services/api.ts';
import { tell } from '../../../services/pageEvents.ts';
import { isYoutube } from '../youtube/state.ts';
import { useYoutubeChat } from '../youtube/useYoutubeChat.ts';
import { feedFor } from './draft.ts';
import type { SaveDestination } from './useSaveDestination.ts';

/** Their sign-in can be set up by the streamer, in the platform's own view. */
const OWN_SIGN_IN: readonly string[] = ['youtube', 'kick'];

/**
 * Opens the platform's sign-in in the browser. Answers why it can't be, or the code that the Sendaro account shows
 * there when it keeps the sign-in.
 */
async function startSignIn(route: string): Promise<{ error?: string; code?: string }> {
  // A request that never got an answer becomes null and is told as the app not running, apart from
  // an answer with an error status.
  const response = await fetch(APP_BASE + route, { method: 'POST' }).catch(() => null);
  if (!response) return { error: appNotRunningText() };
  const answer = (await response.json().catch(() => ({}))) as { error?: string; code?: string };
  // The app's own error text goes first. A 500 with an unreadable body becomes a text made from
  // the status, while a 200 with an empty object is a start without a code.
  return response.ok || answer.error ? answer : { error: appAnsweredText(response.status) };
}

interface AccountRoadProps {
  preset: PublicPreset;
  account: KeyAccount;
  saving: SaveDestination;
  /** The stream goes there already. */
  isAdded: boolean;
  onPaste: () => void;
  onDone: () => void;
}

/** A platform whose stream key the app reads from the streamer's own account: nothing to copy. */
export function AccountRoad({ preset, account, saving, isAdded, onPaste, onDone }: AccountRoadProps) {
  /** What the browser shows of a sign-in that is waited for; null without one. */
  const [waiting, setWaiting] = useState<{ code: string } | null>(null);
  const [error, setError] = useState('');
  const expectYoutubeChat = useYoutubeChat();
  const { connected, name, start, setup } = account;
  const { save, isSaving } = saving;
  const platform = preset.label;
  // Asks for the key to be fetched, so no key is passed along from here.
  const add = () => save({ platform: preset.id, feed: feedFor(preset), fetchKey: true });

  // Starts with the present value, so an account that is already connected on opening doesn't
  // count as a new sign-in.
  const wasConnected = useRef(connected);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the account that has just been signed in adds the platform.
  useEffect(() => {
    const isNew = connected && !wasConnected.current;
    // Updated before the early return, so a connection that nobody waited for is noted too and
    // can't pass for a new one later.
    wasConnected.current = connected;
    if (!waiting || !isNew) return;
    // Cleared before adding, so that a later reconnect can't add the platform a second time.
    setWaiting(null);
    void add();
  }, [connected]);

  async function signIn() {
    setError('');
    if (isYoutube({ platform: preset.id })) expectYoutubeChat();
    const { error: problem = '', code = '' } = await startSignIn(start);
    if (problem) setError(problem);
    else if (!connected) setWaiting({ code });
  }

  function setUp() {
    // The dialog is closed first, then the page is told to open the connections with this
    // platform.
    onDone();
    tell('sendaro:open-connections', { platform: preset.id });
  }

  // Every button of the view is made here, so all are disabled together while a destination is
  // being saved.
  const button = (label: ReactNode, onClick: () => void, look = 'ui-btn') => (
    <button type="button" className={look} disabled={isSaving} onClick={onClick}>
      {label}
    </button>
  );
  const paste = (label = t('Paste a stream key instead')) => button(label, onPaste, 'ui-btn-ghost');
  // A problem with the sign-in hides one from saving until the next sign-in clears it.
  const problem = error || saving.error;

  // The order of the cases matters: a connected account comes before a sign-in that is waited for,
  // and that before the setup text. With none of these, the sign-in is offered.
  function view() {
    // The destination may be on the list before its saving has ended. Leaving this case out until
    // then keeps the "Adding…" button in view instead of jumping to "already on your list".
    if (connected && isAdded && !isSaving) {
      return {
        text: fillSlot(
          t('{platform} is already on your list, from {x}.', { platform }),
          <b>{name || t('your account')}</b>,
        ),
        buttons: (
          <>
            {button(t('Done'), onDone)}
            {button(t('Add another {platform} account', { platform }), onPaste, 'ui-btn-ghost')}
          </>
        ),
      };
    }
    if (connected) {
      return {
        text: fillSlot(
          t('Signed in to {platform} as {x}. Sendaro reads the stream key from it.', { platform }),
          <b>{name || t('your account')}</b>,
        ),
        buttons: (
          <>
            {button(isSaving ? t('Adding…') : t('Add {name}', { name: name || platform }), add)}
            {paste()}
          </>
        ),
      };
    }
    // Cancel only ends the waiting here. The browser's page stays open, and an account that
    // connects afterwards is shown as signed in but isn't added by itself.
    if (waiting) {
      return {
        text: (
          <span className="relay-busy" role="status">
            <LogoMark size={14} />
            <span>
              {t(
                "Finish signing in to {platform} in your browser. {platform} is added as soon as you're done.",
                { platform },
              )}
              {waiting.code && (
                <>
                  {' '}
                  {t('Code:')} <b translate="no">{waiting.code}</b>
                </>
              )}
            </span>
          </span>
        ),
        buttons: (
          <>
            {button(t('Open the sign-in again'), signIn, 'ui-btn-secondary')}
            {button(t('Cancel'), () => setWaiting(null), 'ui-btn-ghost')}
          </>
        ),
      };
    }
    // A setup text stands in for the sign-in button, so the streamer can paste a key or, for the
    // platforms in OWN_SIGN_IN, go and set the sign-in up.
    if (setup) {
      return {
        text: `${setup} ${t('Or paste the stream key yourself.')}`,
        buttons: (
          <>
            {button(t('Paste a stream key'), onPaste)}
            {OWN_SIGN_IN.includes(preset.id) &&
              button(t('Set up {platform}', { platform }), setUp, 'ui-btn-secondary')}
          </>
        ),
      };
    }
    return {
      text: t('Sign in and Sendaro gets your stream key from {platform}. Nothing to copy.', { platform }),
      buttons: (
        <>
          {button(
            <>
              <PlatformIcon platform={preset.id} size={15} isNamed />
              {t('Sign in with {platform}', { platform })}
            </>,
            signIn,
          )}
          {paste()}
        </>
      ),
    };
  }
  const { text, buttons } = view();
  // The offer to sign in again is shown only for a connected account outside remote mode; after it
  // the streamer has to press Add, as nothing is added automatically.
  return (
    <div className="sd-stack">
      <p>{text}</p>
      <div className="sd-line">{buttons}</div>
      {problem && (
        <Notice tone="danger" role="alert">
          {problem}{' '}
          {connected &&
            !isRemoteMode &&
            fillSlot(
              t('{x}, then press Add.'),
              <button type="button" className="sd-link" onClick={signIn}>
                {t('Sign in to {platform} again', { platform })}
              </button>,
            )}
        </Notice>
      )}
    </div>
  );
}
