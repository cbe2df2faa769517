/*
 * Lets the streamer fill in a question, its answers and a length, and starts a chat poll, a Twitch
 * poll or a prediction from them. The draft belongs to the parent: PollForm and Options send
 * changed copies up through onDraft, while the typed length, the message and the starting flag
 * live here. KINDS gives the words and limits for each kind. A click on the start button runs
 * begin, which tidies and checks the draft, settles the length and awaits the start callback.
 */
import { Plus, X } from 'lucide-react';
import { useRef, useState } from 'react';
import type { SavedPoll } from '#shared/settings/polls.ts';
import { FailureLine, IconButton, NumberBox, useNewRow } from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { cleanDraft, SECONDS_MAX, SECONDS_MIN, secondsIn } from './draft.ts';
import { KINDS, type Kind } from './kinds.ts';
import { SavedPolls, SavePoll } from './SavedPolls.tsx';

/**
 * What begin hands to start: trimmed text, at least two options, none of them blank, and seconds
 * from 15 to 1800.
 */
export interface NewPoll {
  question: string;
  options: string[];
  seconds: number;
}

interface PollFormProps {
  kind: Kind;
  usualSeconds: number;
  /**
   * Just as typed, so it may hold stray spaces and blank options.
   */
  draft: SavedPoll;
  onDraft: (draft: SavedPoll) => void;
  /** Fails with words for the streamer. */
  start: (poll: NewPoll) => Promise<unknown>;
  /** Why it can't start right now. */
  whyNot?: string;
  /** Without it nothing is saved for later. */
  saved?: readonly SavedPoll[];
  onSaved?: (polls: SavedPoll[]) => void;
}

function Options({ kind, draft, onDraft }: Pick<PollFormProps, 'kind' | 'draft' | 'onDraft'>) {
  const { letters, most, option: label, add: addLabel, remove } = KINDS[kind];
  const { options } = draft;
  const list = useRef<HTMLDivElement>(null);
  const expectRow = useNewRow(list, options.length);
  // Sends up a whole new draft with the question kept. Callers pass a copy made by with, toSpliced
  // or a spread, so the parent's array is not changed in place.
  const change = (next: string[]) => onDraft({ ...draft, options: next });

  function add() {
    expectRow();
    change([...options, '']);
  }

  return (
    <>
      <div ref={list} className="sd-list">
        {options.map((option, index) => (
          <div key={index} className="poll-form-option">
            {kind === 'chat' && <span>{index + 1}</span>}
            <input
              className="ui-input"
              maxLength={letters.option}
              placeholder={t(label, { n: index + 1 })}
              aria-label={t(label, { n: index + 1 })}
              value={option}
              onChange={({ target }) => change(options.with(index, target.value))}
            />
            {options.length > 2 && (
              <IconButton
                small
                icon={X}
                title={t(remove)}
                onClick={() => change(options.toSpliced(index, 1))}
              />
            )}
          </div>
        ))}
      </div>
      {options.length < most && (
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={add}>
          <Plus size={14} aria-hidden="true" />
          {t(addLabel)}
        </button>
      )}
    </>
  );
}

/** A question, its answers and how long viewers have. */
export function PollForm({
  kind,
  usualSeconds,
  draft,
  onDraft,
  start,
  whyNot: obstacle = '',
  saved,
  onSaved,
}: PollFormProps) {
  const { start: startLabel, length, letters, most, tooFew } = KINDS[kind];
  // Null means the streamer hasn't touched the length, so the box follows usualSeconds. An emptied
  // box is '' and not null, which is why ?? is used and not ||.
  const [typed, setTyped] = useState<string | null>(null);
  const [said, setSaid] = useState({ error: '', note: '' });
  const [isStarting, setStarting] = useState(false);
  const fail = (error: string) => setSaid({ error, note: '' });
  // One that was saved for chat may be longer than Twitch takes.
  const isTooLong =
    draft.question.length > letters.question || draft.options.some(option => option.length > letters.option);
  const tooLong =
    kind === 'chat'
      ? t('Too long: an answer can have {option} letters.', letters)
      : t('Too long for Twitch: {question} letters for the question, {option} for each answer.', letters);
  // Empty when it may start; otherwise it disables the button and shows as the hint. The length
  // check is needed although the inputs have maxLength, because that limits typing and not a value
  // set by code.
  const whyNot = obstacle || (isTooLong ? tooLong : '');

  async function begin() {
    fail('');
    // Counted only after blanks are dropped: 'Yes', ' ' and 'No ' leave two options, while 'Yes'
    // and ' ' leave one and stop here.
    const { question, options } = cleanDraft(draft);
    if (options.length < 2) return fail(t(tooFew));
    // With 60 as the usual length, a typed 5 becomes 15, 5000 becomes 1800 and 0 becomes 60.
    const seconds = secondsIn(typed ?? usualSeconds, usualSeconds);
    // Puts the length really used into the box, but leaves null alone so an untouched box keeps
    // following usualSeconds.
    setTyped(typed && String(seconds));
    setStarting(true);
    try {
      await start({ question: question || viewerWords.t('Vote now!'), options, seconds });
      // Twitch tells a moment later that it runs, and then it stands here in place of the form.
      setSaid({ error: '', note: t('Started. It shows here in a moment.') });
    } catch (error) {
      fail((error as Error).message);
    }
    // Reached after a failure too, since the catch above doesn't throw again. Until then the
    // button ignores clicks.
    setStarting(false);
  }

  return (
    <div className="sd-list">
      {saved && onSaved && saved.length > 0 && (
        <SavedPolls
          saved={saved}
          draft={draft}
          onSaved={onSaved}
          onPick={({ question, options }) => {
            // An old error would not fit the new draft. A poll saved with 8 options loses the last
            // 3 in the Twitch form, which takes 5; texts that are too long stay and are caught by
            // isTooLong.
            fail('');
            onDraft({ question, options: options.slice(0, most) });
          }}
        />
      )}
      <input
        className="ui-input"
        maxLength={letters.question}
        placeholder={t('Question')}
        aria-label={t('Question')}
        value={draft.question}
        onChange={({ target }) => onDraft({ ...draft, question: target.value })}
      />
      <Options kind={kind} draft={draft} onDraft={onDraft} />
      <div className="poll-form-length">
        <span>{t(length)}</span>
        <NumberBox
          aria-label={t(length)}
          min={SECONDS_MIN}
          max={SECONDS_MAX}
          value={typed ?? usualSeconds}
          onChange={({ target }) => setTyped(target.value)}
          onBlur={() => setTyped(typed === null ? null : String(secondsIn(typed, usualSeconds)))}
        />
        <span>{t('sec')}</span>
      </div>
      <div className="sd-line">
        <button
          type="button"
          className={kind === 'prediction' ? 'ui-btn-secondary' : 'ui-btn'}
          disabled={Boolean(whyNot)}
          aria-busy={isStarting || undefined}
          title={whyNot || undefined}
          onClick={() => isStarting || begin()}
        >
          {t(startLabel)}
        </button>
        {saved && onSaved && <SavePoll saved={saved} draft={draft} onSaved={onSaved} onFail={fail} />}
      </div>
      {said.error ? (
        <FailureLine>{said.error}</FailureLine>
      ) : (
        <p className="sd-hint" role="status">
          {whyNot || said.note}
        </p>
      )}
    </div>
  );
}
