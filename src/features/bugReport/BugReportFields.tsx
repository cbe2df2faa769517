/*
 * Collects a bug report, with its texts, pictures and perhaps an email, and sends it through the
 * transport it is given. Each draw works out from the texts why the report can't go yet, and that
 * reason both blocks the button and stands beside it. Sending uploads the pictures first, since
 * the report carries their ids. The typed texts live twice, in the component's state for drawing
 * and in a module variable that survives closing, and edit keeps the two in step.
 */
import { Bug } from 'lucide-react';
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { FailureLine, Field } from '../../components/controls/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import { toast } from '../../services/toast.ts';
import { useLatest } from '../../services/useLatest.ts';
import { PicturePicker } from './PicturePicker.tsx';
import { type BugTransport, idOf } from './transport.ts';
import { usePictures } from './usePictures.ts';

/**
 * Counted without the spaces around the text, and asked of both descriptions.
 */
const LEAST = 15;
const MOST_TRIED = 2000;
const MOST_MESSAGE = 5000;
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;

/**
 * Compared by identity in send, so it has to stay this one object: an equal copy would not count
 * as nothing typed.
 */
const NOTHING = { tried: '', message: '', email: '' };
/** What was typed and not sent outlives the dialog: whoever closes it may only want to look something up. */
let unsent = NOTHING;

/** Why the report can't be sent yet; empty when it can. */
function missing({ tried, message, email }: typeof NOTHING, signedIn: boolean): string {
  // Tells an empty box from a short one: spaces alone bring the question itself, "It broke" with
  // its 8 characters brings the plea for more words.
  const short = (text: string, ask: string) => (text.trim() ? t('A few more words, please.') : ask);
  if (tried.trim().length < LEAST) return short(tried, t('Tell us what you were trying to do.'));
  if (message.trim().length < LEAST) return short(message, t('Tell us what happened instead.'));
  if (message.trim().length > MOST_MESSAGE)
    return t('Keep it under {max} characters.', { max: MOST_MESSAGE });
  // The account stands in for the email, so the checks below are for those who aren't signed in.
  if (signedIn) return '';
  if (!email.trim()) return t('Add your email, so we can ask you about it.');
  return EMAIL.test(email.trim()) ? '' : t("That email address doesn't look right.");
}

export interface BugReportFieldsProps {
  transport: BugTransport;
  signedIn: boolean;
  /** Below the fields. */
  extras?: ReactNode;
  /**
   * Left out where no screenshot can be taken; the picker then gets no handler for it.
   */
  takeScreenshot?: () => Promise<File>;
  onSent: (answer: { id?: number }) => void;
}

export function BugReportFields({
  transport,
  signedIn,
  extras,
  takeScreenshot,
  onSent,
}: BugReportFieldsProps) {
  // Read when the form mounts, which brings back what an earlier, unsent form left.
  const [texts, setTexts] = useState(unsent);
  const pictures = usePictures();
  const [isTaking, setTaking] = useState(false);
  /** What is being sent; empty while nothing is. */
  const [progress, setProgress] = useState('');
  const [error, setError] = useState('');
  const form = useRef<HTMLFormElement>(null);
  // Blocks adding pictures and sending. The text boxes look at progress alone, so typing can go on
  // while a screenshot is taken.
  const isBusy = isTaking || progress !== '';
  const why = missing(texts, signedIn);

  function edit(change: Partial<typeof NOTHING>) {
    // Always a new object, even if all the texts are empty again. That is how send can tell that
    // someone typed after it began.
    unsent = { ...texts, ...change };
    setTexts(unsent);
  }

  function addPictures(files: readonly File[]) {
    // What add returns becomes the error line, so an empty text also clears an earlier failure.
    if (!isBusy && files.length > 0) setError(pictures.add(files));
  }
  // The listener below is added once, so it goes through this ref to reach a handler that knows
  // the current isBusy and pictures.
  const paste = useLatest((event: ClipboardEvent) => {
    const pasted = [...(event.clipboardData?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
    // Pasted text is left to the browser, so it still lands in the box that has the focus. Just a
    // paste with images is taken over.
    if (pasted.length === 0) return;
    event.preventDefault();
    addPictures(pasted);
  });
  // Also before anything in the dialog was clicked. Ahead of the dialog, which keeps its events to itself.
  useEffect(() => {
    const onPaste = (event: ClipboardEvent) => paste.current(event);
    document.addEventListener('paste', onPaste, true);
    // Needs the same function and the same capture flag as when it was added, or the listener
    // would stay on the document.
    return () => document.removeEventListener('paste', onPaste, true);
  }, []);
  async function photograph(take: () => Promise<File>) {
    setTaking(true);
    setError('');
    try {
      setError(pictures.add([await take()]));
    } catch (failure) {
      setError(t("Couldn't take the screenshot: {error}", { error: (failure as Error).message }));
    }
    // Reached after a failure too, since the catch above doesn't throw again; otherwise the form
    // would stay busy.
    setTaking(false);
  }

  async function send(event: FormEvent) {
    event.preventDefault();
    if (why || isBusy) return;
    setError('');
    // The texts as they were at the click; the catch below puts these back if the report fails.
    const { tried, message, email } = texts;
    const total = pictures.pictures.length;
    // Whoever closes the dialog and opens it again meanwhile would send it twice.
    unsent = NOTHING;
    try {
      const files: string[] = [];
      // One at a time, so the ids keep the order of the pictures and the count is right: with
      // three pictures and one done, files.length is 1 and the button says 2 of 3. The first
      // failed upload ends the loop, and no report is sent.
      for (const { file } of pictures.pictures) {
        setProgress(t('Adding picture {n} of {total}…', { n: files.length + 1, total }));
        files.push(idOf(await transport.upload(file)));
      }
      setProgress(t('Sending…'));
      const answer = await transport.send({
        tried: tried.trim(),
        message: message.trim(),
        email: signedIn ? '' : email.trim(),
        files,
      });
      onSent(answer);
    } catch (failure) {
      const reason = (failure as Error).message;
      // Still the same object means that nothing was typed since the click, so the failed report
      // comes back at the next opening. If another form was opened and typed in meanwhile, its
      // newer words stay.
      if (unsent === NOTHING) unsent = texts;
      // The ref is null once the form has left the page. Its error line can't be seen then, so the
      // failure is told in a toast.
      if (!form.current) toast.error(t("Your report wasn't sent: {error}", { error: reason }));
      setError(reason);
      // Makes the boxes writable and the button usable again, so that the same report can be tried
      // once more.
      setProgress('');
    }
  }

  return (
    <form ref={form} className="sd-stack bug-form" noValidate onSubmit={send}>
      <Field label={t('What were you trying to do?')}>
        <textarea
          className="ui-input"
          rows={2}
          maxLength={MOST_TRIED}
          readOnly={progress !== ''}
          placeholder={t('For example: go live on Twitch and YouTube with my chat overlay showing')}
          value={texts.tried}
          onChange={({ target }) => edit({ tried: target.value })}
        />
      </Field>
      <Field
        label={t('What happened instead?')}
        hintInline={t(
          'Any error message, which platform, and whether it happens every time all help. Never send stream keys or passwords.',
        )}
      >
        <textarea
          className="ui-input"
          rows={4}
          maxLength={MOST_MESSAGE}
          readOnly={progress !== ''}
          placeholder={t(
            'For example: I clicked Go live, the button stayed grey and no error came up. It happens every time.',
          )}
          value={texts.message}
          onChange={({ target }) => edit({ message: target.value })}
        />
      </Field>
      <PicturePicker
        pictures={pictures}
        isBusy={isBusy}
        isTaking={isTaking}
        onFiles={addPictures}
        onScreenshot={takeScreenshot && (() => photograph(takeScreenshot))}
      />
      {!signedIn && (
        <Field
          label={t('Your email')}
          hintInline={t(
            "So we can ask you about it if we need to, and tell you when it's fixed. Nothing else.",
          )}
        >
          <input
            className="ui-input"
            type="email"
            autoComplete="email"
            maxLength={254}
            readOnly={progress !== ''}
            value={texts.email}
            onChange={({ target }) => edit({ email: target.value })}
          />
        </Field>
      )}
      {extras}
      <Collapse show={error !== ''}>
        <FailureLine>{error}</FailureLine>
      </Collapse>
      <div className="sd-line">
        <button type="submit" className="ui-btn" disabled={isBusy || why !== ''}>
          <Bug size={14} aria-hidden="true" />
          {progress || t('Send the report')}
        </button>
        <span className="sd-hint">{why}</span>
      </div>
    </form>
  );
}
