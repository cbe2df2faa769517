/*
 * Shows staff how an automatic answer came about and lets them rate it or save it as a ready-made
 * one. Each action posts to `/helper` through `change`, which closes the open form and calls
 * `onChanged` once the server has accepted it. The rating and its note are read from the `log`
 * prop and never copied into state, so the parent has to pass a fresh `log` for a change to show.
 * Its texts are plain English and marked as not to be translated.
 */
import { ThumbsDown, ThumbsUp } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { FailureLine } from '../../components/controls/index.ts';
import type { HelpMessage } from '../../features/help/messages/types.ts';
import { type AutoAnswerLog, money, staffPost } from './records.ts';
import { useChange } from './useStaff.ts';

/**
 * A kind that isn't listed here is shown as "Automatic".
 */
const KINDS = new Map([
  ['ready', 'Ready-made answer'],
  ['sort', 'Ready-made answer, picked by the quick sort'],
  ['full', 'Written answer'],
  ['handoff', 'Handed to you'],
  ['detail', 'Too vague: asked them for details'],
  ['abuse', 'Stopped: looked like abuse'],
]);
/**
 * The kinds that gave the user an answer. The others get no rating buttons.
 */
const RATED = new Set(['ready', 'sort', 'full']);

interface LineFormProps {
  first?: string;
  /**
   * The longest text the input takes, in characters.
   */
  most: number;
  placeholder: string;
  submit: string;
  /** Also sent empty. */
  mayBeEmpty?: boolean;
  isBusy: boolean;
  onSubmit: (text: string) => void;
  onCancel: () => void;
}

/**
 * A one-line form for both the note and the question. It hands on trimmed text, so spaces alone
 * count as empty and pass only with `mayBeEmpty`.
 */
function LineForm({
  first = '',
  most,
  placeholder,
  submit,
  mayBeEmpty,
  isBusy,
  onSubmit,
  onCancel,
}: LineFormProps) {
  // `first` counts only when the form opens. Cancelling unmounts it, so the next opening starts
  // from the stored text again and not from the abandoned one.
  const [text, setText] = useState(first);
  const isReady = mayBeEmpty || text.trim() !== '';
  function send(event: FormEvent) {
    event.preventDefault();
    if (isReady && !isBusy) onSubmit(text.trim());
  }
  return (
    <form className="sd-line" translate="no" onSubmit={send}>
      <input
        // biome-ignore lint/a11y/noAutofocus: the button that was pressed has opened it.
        autoFocus
        className="ui-input"
        maxLength={most}
        placeholder={placeholder}
        aria-label={placeholder}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <button type="submit" className="ui-btn ui-btn-sm" disabled={isBusy || !isReady}>
        {submit}
      </button>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onCancel}>
        Cancel
      </button>
    </form>
  );
}

interface AnswerLogProps {
  message: HelpMessage;
  log: AutoAnswerLog;
  /**
   * Called after each accepted change, before `change` reports success to its caller.
   */
  onChanged: () => void;
}

/** Under an automatic answer: how it came about, what it cost, and what was thought of it. */
export function AnswerLog({ message, log, onChanged }: AnswerLogProps) {
  // Fields that are missing read as neutral: a `rating` or `solved` of 0 means that nobody has
  // judged yet.
  const { kind, title, costUsd = 0, why, solved = 0, rating = 0, note = '' } = log;
  const { isBusy, error, run } = useChange();
  // One value for both forms, so that they can't be open together. Empty means neither.
  const [form, setForm] = useState<'' | 'note' | 'save'>('');
  // Known to this component alone: once it is mounted anew, the save button is offered again.
  const [isSaved, setSaved] = useState(false);

  async function change(fields: object) {
    // On failure the form stays open with what was typed, and `error` appears at the bottom, so
    // the same text can be sent again.
    if (!(await run(() => staffPost('/helper', fields)))) return false;
    setForm('');
    onChanged();
    return true;
  }
  // 1 is good, -1 is wrong and 0 takes a rating back. `why` is the staff's note here, not the
  // `why` of the log. Left out, it is sent as an empty note.
  const rate = (next: number, why = '') =>
    change({ action: 'rate', messageId: message.id, rating: next, note: why });
  async function save(question: string) {
    // The English text is preferred, and `||` falls back to the original when that is missing or
    // empty. The saved notice waits for the server's yes.
    if (await change({ action: 'save', title: question, answer: message.bodyEn || message.body }))
      setSaved(true);
  }

  // A ready answer titled Refunds that cost nothing reads: Ready-made answer · "Refunds" · no AI
  // cost. A written answer leaves out its title, and the empty fact is filtered away below.
  const facts = [
    KINDS.get(kind) ?? 'Automatic',
    title && kind !== 'full' && `"${title}"`,
    costUsd > 0 ? money(costUsd) : 'no AI cost',
  ];
  // Pressing a lit button sends 0. "Good" is sent at once, but "Wrong" first opens the note form,
  // and the rating goes out only when that is submitted, even with an empty note. While that form
  // is open the old note is hidden above it, since the input already starts with it. Only written
  // answers can be saved, as the other rated kinds are ready-made already.
  return (
    <div className="help-log" translate="no">
      <p>{facts.filter(Boolean).join(' · ')}</p>
      {why && <p>{why}</p>}
      {solved > 0 && <p data-tone="success">They said it solved it.</p>}
      {solved < 0 && <p data-tone="warning">They said it didn't solve it.</p>}
      {RATED.has(kind) && (
        <div className="sd-line">
          <button
            type="button"
            className="sd-chip"
            title="A good answer"
            aria-pressed={rating === 1}
            disabled={isBusy}
            onClick={() => rate(rating === 1 ? 0 : 1)}
          >
            <ThumbsUp size={12} aria-hidden="true" />
            Good
          </button>
          <button
            type="button"
            className="sd-chip"
            title="Tell it what was wrong"
            aria-pressed={rating === -1}
            disabled={isBusy}
            onClick={() => (rating === -1 ? void rate(0) : setForm('note'))}
          >
            <ThumbsDown size={12} aria-hidden="true" />
            Wrong
          </button>
          {kind === 'full' && !isSaved && (
            <button type="button" className="sd-chip" disabled={isBusy} onClick={() => setForm('save')}>
              Save as a ready-made answer
            </button>
          )}
        </div>
      )}
      {isSaved && <p data-tone="success">Saved. It can send it straight away next time.</p>}
      {rating === -1 && note && form !== 'note' && <p>What was wrong: {note}</p>}
      {form === 'note' && (
        <LineForm
          first={note}
          most={300}
          placeholder="What was wrong? It follows this from now on"
          submit="Save"
          mayBeEmpty
          isBusy={isBusy}
          onSubmit={text => rate(-1, text)}
          onCancel={() => setForm('')}
        />
      )}
      {form === 'save' && (
        <LineForm
          most={120}
          placeholder="The question it answers, like: Does it work on Linux?"
          submit="Save answer"
          isBusy={isBusy}
          onSubmit={save}
          onCancel={() => setForm('')}
        />
      )}
      {error && <FailureLine>{error}</FailureLine>}
    </div>
  );
}
