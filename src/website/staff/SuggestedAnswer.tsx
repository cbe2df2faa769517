/*
 * Draws the suggested answer for a question in whichever state the draft is in. The states are
 * tested in a fixed order: no draft, hidden, being written, without text, and ready. Changes to
 * the draft go through the parent's onAct and come back as a new draft prop, while "Use it" posts
 * nothing and only hands over the text.
 */
import { type FormEvent, useState } from 'react';
import { LightMarkup } from '../../features/help/markup/LightMarkup.tsx';
import type { Draft } from './records.ts';

/**
 * Each one is both the words on the button and the request that is sent, so changing a label
 * changes what is asked for.
 */
const ASKS = ['Shorter', 'Friendlier', 'More detail', 'Simpler words'];

interface SuggestedAnswerProps {
  /**
   * Null and undefined both draw nothing.
   */
  draft: Draft | null | undefined;
  isBusy: boolean;
  /** Puts it into the message box. */
  onUse: (text: string) => void;
  /**
   * Must resolve to false when a change fails, or the form for a rewrite would close and lose its
   * words.
   */
  onAct: (action: string, fields?: object) => Promise<boolean>;
}

/** What the automatic helper would answer, for the team to send, change or forget. */
export function SuggestedAnswer({ draft, isBusy, onUse, onAct }: SuggestedAnswerProps) {
  const [showsOriginal, setShowsOriginal] = useState(false);
  const [isChanging, setChanging] = useState(false);
  const [ask, setAsk] = useState('');
  if (!draft) return null;
  const { hidden, writing, revising, text, textEn, note, none, checked } = draft;

  const button = (name: string, act: () => void) => (
    <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isBusy} onClick={act}>
      {name}
    </button>
  );
  // Shared by the ready requests and the typed one. Only a success closes the form and empties the
  // field; after a failure both stay for another try.
  async function revise(what: string) {
    if (!(await onAct('revise', { ask: what.trim() }))) return;
    setChanging(false);
    setAsk('');
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    // Blank requests stop here too, not just at the disabled button. The result isn't waited for,
    // since revise does its own tidying up.
    if (ask.trim()) void revise(ask);
  }

  // Tested before writing, so a draft that is hidden stays out of sight even while a new one is
  // being made.
  if (hidden) {
    return (
      <div className="help-draft" translate="no">
        <b>Suggested answer hidden</b> {button('Show it', () => onAct('showDraft'))}
      </div>
    );
  }
  // Tested before the text, so an old answer can't be used while its replacement is on the way.
  if (writing) {
    return (
      <div className="help-draft" translate="no">
        <b>Suggested answer</b> <span className="sd-hint">{revising ? 'Changing it…' : 'Writing one…'}</span>
      </div>
    );
  }
  // Two cases without text. With none set, or no note to show, there's just the button to write
  // one; with a note and none unset, the note is shown with "Try again". Both send the same
  // 'redraft'.
  if (!text) {
    return (
      <div className="help-draft" translate="no">
        {none || !note ? (
          button('Write a suggested answer', () => onAct('redraft'))
        ) : (
          <>
            <b>Suggested answer</b>
            <p className="sd-hint">{note}</p>
            {button('Try again', () => onAct('redraft'))}
          </>
        )}
      </div>
    );
  }
  // English is shown when there is any, until the original is asked for. "Use it" doesn't follow
  // that switch: it hands over textEn if there is one, even with the original on screen, and text
  // otherwise.
  return (
    <div className="help-draft" translate="no">
      <b>Suggested answer</b>
      {note && <p data-tone="warning">{note}</p>}
      {checked && <p className="sd-hint">Checked: {checked}</p>}
      <LightMarkup text={showsOriginal || !textEn ? text : textEn} />
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn ui-btn-sm"
          disabled={isBusy}
          onClick={() => onUse(textEn || text)}
        >
          Use it
        </button>
        {button('Change it', () => setChanging(!isChanging))}
        {textEn &&
          button(showsOriginal ? 'Show English' : 'Show original', () => setShowsOriginal(!showsOriginal))}
        {button('Write another', () => onAct('redraft'))}
        {button('Hide', () => onAct('dropDraft'))}
      </div>
      {isChanging && (
        <form className="sd-line" onSubmit={submit}>
          {ASKS.map(one => (
            <button key={one} type="button" className="sd-chip" disabled={isBusy} onClick={() => revise(one)}>
              {one}
            </button>
          ))}
          <input
            className="ui-input"
            maxLength={500}
            aria-label="What to change"
            placeholder="Or say what to change, e.g. mention the OBS plugin first"
            value={ask}
            onChange={({ target }) => setAsk(target.value)}
          />
          <button type="submit" className="ui-btn ui-btn-sm" disabled={isBusy || !ask.trim()}>
            Rewrite
          </button>
        </form>
      )}
    </div>
  );
}
