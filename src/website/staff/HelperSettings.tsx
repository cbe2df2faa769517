/*
 * Shows how automatic answering is set and what it has done, and lets the team change it.
 * Everything on the page is drawn from one value read from '/helper'. A press posts an action to
 * that same path, and the reply takes the place of the value, so the page shows what the server
 * holds and not a local guess. Changes to a person go to '/person' instead and are followed by a
 * new read. The controls that post share one useChange, so a running change disables the rest of
 * them.
 */
import { Trash2 } from 'lucide-react';
import { type FormEvent, type ReactNode, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { FailureLine, IconButton, SwitchRow } from '../../components/controls/index.ts';
import { LightMarkup } from '../../features/help/markup/LightMarkup.tsx';
import { Pending } from './parts.tsx';
import { type AutoAnswerSettings, handedOver, money, staffPost } from './records.ts';
import { useChange, useStaffAnswer } from './useStaff.ts';

const READ_MS = 30_000;

/**
 * Resolves to true when the change went through. A form waits for this before it clears itself, so
 * a false must keep meaning that nothing was saved.
 */
type Act = (action: string, fields?: object) => Promise<boolean>;

/**
 * The title may be left out, as the first section with the switches does; then no heading is drawn
 * at all.
 */
const Section = ({ title, children }: { title?: string; children: ReactNode }) => (
  <section className="sd-well sd-stack">
    {title && <h3>{title}</h3>}
    {children}
  </section>
);

/**
 * Today's numbers become four separate figures, while the week's go into one sentence with a finer
 * split: ready-made against written, and solved against not solved.
 */
function Figures({ today, week }: Pick<AutoAnswerSettings, 'today' | 'week'>) {
  // The const assertion keeps each row a fixed pair of value and label instead of a loose array.
  // The labels also serve as React keys below, so two rows must not share one.
  const figures = [
    [today.answered, 'answered'],
    [handedOver(today), 'handed to you'],
    [today.solvedYes, 'said it solved it'],
    [money(today.costUsd), 'cost'],
  ] as const;
  return (
    <>
      <dl className="help-figures">
        {figures.map(([value, label]) => (
          <div key={label}>
            <dd>{value}</dd>
            <dt>{label}</dt>
          </div>
        ))}
      </dl>
      <p className="sd-hint" translate="no">
        This week: {week.answered} answered ({week.ready} ready-made, {week.written} written),{' '}
        {handedOver(week)} handed to you, {week.solvedYes} said it solved it and {week.solvedNo} said it
        didn't, {week.thumbsDown} you marked wrong, {money(week.costUsd)}.
      </p>
    </>
  );
}

/** For a ready-made answer of the team's own. */
function NewAnswer({ isBusy, onAct }: { isBusy: boolean; onAct: Act }) {
  // These three states live outside the form's markup, so Cancel only hides the form: a title and
  // answer that were typed are still there when it's opened again.
  const [isOpen, setOpen] = useState(false);
  const [title, setTitle] = useState('');
  const [answer, setAnswer] = useState('');
  async function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The texts are trimmed here as well as in the check on the Save button, so " Linux? " is
    // saved as "Linux?". On false the form stays open with its words, and a failed save costs no
    // typing.
    if (!(await onAct('save', { title: title.trim(), answer: answer.trim() }))) return;
    // Reached after a successful save only: the form closes and both fields are emptied, ready for
    // another answer.
    setOpen(false);
    setTitle('');
    setAnswer('');
  }
  if (!isOpen) {
    return (
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        translate="no"
        onClick={() => setOpen(true)}
      >
        Add an answer
      </button>
    );
  }
  // The same words are both placeholder and aria-label, because the fields have no visible label
  // and a placeholder goes away once something is typed.
  const question = verbatim('The question, like: Does it work on Linux?');
  const words = verbatim("The answer, in English. It's put in their language when they write in another.");
  return (
    <form className="sd-stack" translate="no" onSubmit={save}>
      <input
        className="ui-input"
        maxLength={120}
        placeholder={question}
        aria-label={question}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
      />
      <textarea
        className="ui-input"
        rows={4}
        maxLength={4000}
        placeholder={words}
        aria-label={words}
        value={answer}
        onChange={({ target }) => setAnswer(target.value)}
      />
      <div className="sd-line">
        <button
          type="submit"
          className="ui-btn ui-btn-sm"
          disabled={isBusy || !title.trim() || !answer.trim()}
        >
          Save answer
        </button>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setOpen(false)}>
          Cancel
        </button>
      </div>
    </form>
  );
}

interface HelperSettingsProps {
  /**
   * Gets the name of a view in the sheet. A person is 'u' and their id, so user 42 opens as 'u42';
   * a bare '42' would be read as a question.
   */
  onOpen: (view: string) => void;
  /**
   * The filter of the list and the open view both belong to the parent, so this page only says
   * that the answers are wanted.
   */
  onShowAnswers: () => void;
}

/** What the service answers by itself, and what that has come to. */
export function HelperSettings({ onOpen, onShowAnswers }: HelperSettingsProps) {
  // Two ways to renew the value: set puts in a reply that is already here, ask reads the path
  // again.
  const { value, error, ask, set } = useStaffAnswer<AutoAnswerSettings>('/helper', READ_MS);
  const change = useChange();
  const { isBusy, run } = change;
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // every render. From here on the value is known to exist.
  if (!value) return <Pending error={error} />;
  const { on, ai, autoSend, today, week, stopped, suggestions, saved } = value;

  // The fields go beside the action in one flat object: act('deleteSaved', { id: 7 }) posts {
  // action: 'deleteSaved', id: 7 }. They are spread last, so a field that was itself called action
  // would win.
  async function act(action: string, fields: object = {}) {
    const answer = await run(() => staffPost<AutoAnswerSettings>('/helper', { action, ...fields }));
    // The reply is typed as the full settings, so the switches, figures and both lists change
    // together without a second read.
    if (answer) set(answer);
    // Null counts as a change that didn't go through. NewAnswer relies on this result; the other
    // callers ignore it and leave the message to change.error in the first section.
    return answer !== null;
  }
  // The reply of '/person' isn't the settings, so it can't go to set. The page asks again instead,
  // which is what brings the list of stopped people up to date.
  const changePerson = async (userId: number, fields: object) => {
    if (await run(() => staffPost('/person', { userId, ...fields }))) void ask();
  };
  const button = (text: string, onClick: () => void) => (
    <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isBusy} onClick={onClick}>
      {text}
    </button>
  );

  // Both switches are tied to the read value, so a flip shows once the reply is in, and a failed
  // one leaves them as they were. The second needs on and ai together because it's about written
  // answers alone; the warning about ai shows whether or not answering is on.
  return (
    <div className="help-list" translate="no">
      <Section>
        <SwitchRow
          label="Answer questions automatically"
          hintInline={
            on
              ? "Common questions get a ready-made answer at once. Others get a written answer from the help pages, the app and your past replies. Anything about money, or that it isn't sure of, comes to you."
              : 'Off: every question waits for you, with the usual "Thanks, got it".'
          }
          checked={on}
          disabled={isBusy}
          onChange={next => act(next ? 'on' : 'off')}
        />
        {on && ai && (
          <SwitchRow
            label="Send written answers by themselves"
            hintInline={
              autoSend
                ? 'Written answers go to the customer straight away, after a check against the help pages.'
                : 'Off: a written answer waits in the question as a suggested answer, and goes out when you press Send. The customer gets "Thanks, got it" meanwhile.'
            }
            checked={autoSend}
            disabled={isBusy}
            onChange={next => act(next ? 'autoSendOn' : 'autoSendOff')}
          />
        )}
        {!ai && (
          <p data-tone="warning">
            Ready-made answers only for now: written answers need Claude Code connected (Emails page).
          </p>
        )}
        {change.error && <FailureLine>{change.error}</FailureLine>}
      </Section>
      {stopped.length > 0 && (
        <Section title="Stopped for, waiting on you">
          {stopped.map(({ userId, email, why }) => (
            <div key={userId} className="sd-line">
              <button type="button" className="sd-link" onClick={() => onOpen(`u${userId}`)}>
                {email}
              </button>
              <span className="sd-hint">{why}</span>
              {button('Let it answer again', () => changePerson(userId, { helperOff: false }))}
              {button('Block', () => changePerson(userId, { blocked: true, muted: true }))}
            </div>
          ))}
        </Section>
      )}
      <Section title="Today">
        <Figures today={today} week={week} />
        <button type="button" className="sd-link" onClick={onShowAnswers}>
          See the answers it sent
        </button>
      </Section>
      <Section title="Suggested ready-made answers">
        {suggestions.length === 0 && (
          <p className="sd-hint">
            None yet. Once a week it looks for questions asked 3 or more times that had no ready-made answer,
            and suggests one here.
          </p>
        )}
        {suggestions.map(({ id, title, answer, count }) => (
          <div key={id} className="sd-stack">
            <b>
              {title} (asked {count} times)
            </b>
            <LightMarkup text={answer} />
            <div className="sd-line">
              {button('Add it', () => act('save', { title, answer, suggestion: id }))}
              {button('Not needed', () => act('dropSuggestion', { suggestion: id }))}
            </div>
          </div>
        ))}
      </Section>
      <Section title="Your own ready-made answers">
        {saved.length === 0 && (
          <p className="sd-hint">
            Your own answers go on top of the built-in ones. Add one here, or save a written answer from a
            question.
          </p>
        )}
        {saved.map(({ id, title, answer }) => (
          <div key={id} className="help-saved">
            <div>
              <b>{title}</b>
              <p className="sd-hint">{answer}</p>
            </div>
            <IconButton
              small
              icon={Trash2}
              title="Delete"
              ariaLabel={`Delete "${title}"`}
              disabled={isBusy}
              onClick={() => act('deleteSaved', { id })}
            />
          </div>
        ))}
        <NewAnswer isBusy={isBusy} onAct={act} />
      </Section>
    </div>
  );
}
