/*
 * Lets a streamer type a message and see what the current rules make of it: the line that would be
 * read, or the reason it is skipped, plus the pieces taken out. Typing or a change of rules starts
 * a short timer, and the server then answers with the cleaned text. From that answer TryMessage
 * builds one spoken line, which is both shown and passed to HearIt to be played.
 */
import { useEffect, useState } from 'react';
import type { CleanedText } from '#shared/contract/speech.ts';
import { verbatim } from '#shared/msg.ts';
import { t } from '../../../i18n/index.ts';
import { ApiError, apiRequest } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { useSample } from '../useSample.ts';
import { useSpeech } from '../useSpeech.ts';
import { enabledChats } from './audiences.ts';
import type { Rules } from './cleanup.ts';

/**
 * Wait in milliseconds after the last change before the server is asked, so fast typing sends one
 * request and not one for each letter.
 */
const TYPED_MS = 220;
const VIEWER = verbatim('Robin');

/**
 * Just the answers that carry a skip reason. Switching on `skip` then gives access to the extra
 * field of that reason, such as `word` or `limit`.
 */
type Skipped = Extract<CleanedText, { skip: string }>;

/**
 * Gives the end of the sentence "Won't be read: …". A reason without a case of its own gets the
 * default text, so one added to the contract compiles here but reads as if nothing was left.
 */
function whySkipped(result: Skipped): string {
  switch (result.skip) {
    case 'command':
      return t("it's a command");
    case 'link':
      return t('it has a link');
    case 'blockedWord':
      return t('it has a blocked word ({word})', { word: result.word });
    case 'emoteOnly':
      return t('it has no letters');
    case 'tooShort':
      return t("it's shorter than {n} letters", { n: result.limit });
    case 'tooLong':
      return t("it's longer than {n} letters", { n: result.limit });
    default:
      return t('nothing is left after the cleanup');
  }
}

function HearIt({ line }: { line: string }) {
  const { saved } = useSpeech();
  const { isPlaying, play, stop } = useSample();
  const [problem, setProblem] = useState('');
  // Kept apart from `problem` because it comes with a button to the voices page and not just a
  // text.
  const [lacksVoice, setLacksVoice] = useState(false);

  async function toggle() {
    setProblem('');
    setLacksVoice(false);
    // The same button starts and stops. Old messages are cleared before this, so stopping also
    // removes an error that was still on show.
    if (isPlaying) return stop();
    try {
      await play(async () => {
        // The request has to wait for this, so that the test is not sent ahead of settings that
        // are still being saved.
        await saved();
        return apiRequest('POST /api/native-tts/test', { body: { text: line, local: true } });
      });
    } catch (error) {
      // Anything but an ApiError gets a general hint. A 400 is taken to mean that no voice is
      // picked yet, and other statuses show the message of the error.
      if (!(error instanceof ApiError)) {
        setProblem(t("The voice didn't play. Check the Engine page, or your internet for the free voices."));
      } else if (error.status === 400) setLacksVoice(true);
      else setProblem(t("The voice didn't play: {error}", { error: error.message }));
    }
  }

  // The button stays enabled during playback even if the line has become empty, or there would be
  // no way to stop it.
  return (
    <>
      <button
        type="button"
        className="ui-btn-secondary"
        title={t("Plays here in the app only. Your viewers don't hear it.")}
        disabled={!line && !isPlaying}
        onClick={toggle}
      >
        {isPlaying ? t('Stop') : t('Hear it')}
      </button>
      {lacksVoice && (
        <span className="sd-told" role="status">
          {t('Pick a voice first, then you can hear it.')}{' '}
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('ttsVoices')}>
            {t('Go to Voices')}
          </button>
        </span>
      )}
      {problem && (
        <span className="sd-told" role="status">
          {problem}
        </span>
      )}
    </>
  );
}

/** What a message becomes before it is read, or why it isn't. */
export function TryMessage({ rules }: { rules: Rules }) {
  const { tts } = useSpeech();
  const [text, setText] = useState(() => t('THIS IS SO GOOD 🔥🔥 @bob NOOOOOOO'));
  const { value, error, ask } = useAnswer(() =>
    apiRequest('POST /api/tts/try', { body: { text, cfg: rules } }),
  );
  const isBlank = !text.trim();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the answer depends on both.
  useEffect(() => {
    // A blank box asks nothing. Otherwise each change clears the timer of the one before: letters
    // typed at 0, 100 and 200 ms lead to a single request at about 420 ms.
    if (isBlank) return;
    const timer = setTimeout(ask, TYPED_MS);
    return () => clearTimeout(timer);
  }, [ask, isBlank, text, rules]);

  const hasChat = enabledChats(tts).length > 0;
  // Null while the box is blank, after an error, before the first answer and for a skipped
  // message. The checks on blank and error keep an older answer from being offered for playing.
  const spoken = !isBlank && !error && value && 'text' in value ? value : null;
  // With `readUsername` in the answer, the sample name and a colon go before the text, as in
  // "Robin: hello".
  const line = spoken ? `${spoken.readUsername ? `${VIEWER}: ` : ''}${spoken.text}` : '';

  // The order matters: having no chat turned on outranks whatever the server said, and a blank box
  // or an error outranks an answer that may still be around from earlier text.
  function result() {
    if (!hasChat) return t('Nothing is read: no chats are turned on above.');
    if (isBlank) return t('Type something above to try it.');
    if (error) return t("Couldn't check this right now. Try again in a moment.");
    if (!value) return '…';
    if ('skip' in value) return t("Won't be read: {reason}.", { reason: whySkipped(value) });
    return (
      <>
        {t('Reads out: {line}', { line: t('“{text}”', { text: line }) })} {value.cut && t('(cut short)')}
      </>
    );
  }

  // `data-skipped` is set whenever a chat is on but there is no line to read, so also while the
  // box is blank or the answer is pending. The removed pieces are listed for skipped messages too.
  return (
    <div className="sd-well sd-stack try-message">
      <label className="ui-label" htmlFor="try-message">
        {t('Try a message')}
      </label>
      <div className="sd-line">
        <input
          id="try-message"
          type="text"
          className="ui-input"
          autoComplete="off"
          maxLength={2000}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <HearIt line={hasChat ? line : ''} />
      </div>
      <p aria-live="polite" data-skipped={(hasChat && !spoken) || undefined}>
        {result()}
      </p>
      {hasChat && !isBlank && value && value.removed.length > 0 && (
        <div className="try-removed">
          <span className="sd-hint">{t('Taken out:')}</span>
          {value.removed.map((piece, index) => (
            <code key={index}>{piece}</code>
          ))}
        </div>
      )}
    </div>
  );
}
