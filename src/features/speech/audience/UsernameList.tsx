/*
 * Edits a list of usernames, one at a time or pasted in bulk, and shows them as chips that take a
 * second click to remove. The list belongs to the parent: each change goes out through `onChange`
 * as a whole new array, and only the two drafts and the open state of the paste box live here.
 * Both ways of adding go through `add`, which returns what didn't fit so that it stays in the
 * input.
 */
import { X } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import { listedName } from '#shared/viewerNames.ts';
import { ConfirmButton, fullText } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

interface UsernameListProps {
  names: readonly string[];
  onChange: (names: string[]) => void;
  /** What the box is for. */
  label: string;
  emptyText: string;
  /**
   * Offers the box for many names at once; without it there is just the single input.
   */
  canPaste?: boolean;
}

/** Viewers by name, as chips. */
export function UsernameList({ names, onChange, label, emptyText, canPaste = false }: UsernameListProps) {
  const [name, setName] = useState('');
  const [isPasting, setPasting] = useState(false);
  const [pasted, setPasted] = useState('');

  /** Answers what found no room: the store would drop it in silence. */
  function add(typed: readonly string[]): string[] {
    // Names are normalized before the Set sees them, so two spellings with the same listed form
    // count once. Empty results and names already in the list are dropped without a message.
    const fresh = [...new Set(typed.map(listedName))].filter(one => one && !names.includes(one));
    // Never below 0: with a list already over the limit, a negative number would make `slice`
    // count from the end and pick the wrong names.
    const room = Math.max(0, ARRAY_MAX_LEN - names.length);
    if (fresh.length > room) toast.error(fullText(ARRAY_MAX_LEN));
    // Fills the room that is left, in the order typed. With room for 2 and the fresh names a, b
    // and c, it stores a and b, shows the toast and returns c.
    if (fresh.length > 0 && room > 0) onChange([...names, ...fresh.slice(0, room)]);
    return fresh.slice(room);
  }

  function addOne(event: FormEvent) {
    // Keeps the browser from submitting the form and reloading the page.
    event.preventDefault();
    // One name goes in, so at most one comes back. The input is emptied if the name was added or
    // already listed, and keeps its normalized form if the list is full.
    setName(add([name]).join());
  }
  function addAll() {
    // Splits at whitespace, commas and semicolons, including the full-width ones and the
    // ideographic comma. Runs count as one break, so "user1, user2" and a new line with "user3"
    // give three names.
    const left = add(pasted.split(/[\s,;，、；]+/));
    // Names that didn't fit go back into the box, joined in a way the next split understands, and
    // the box stays open for them. If none are left, it closes.
    setPasted(left.join(', '));
    setPasting(left.length > 0);
  }

  return (
    <div className="sd-field">
      <form className="sd-line" onSubmit={addOne}>
        <input
          type="text"
          className="ui-input"
          placeholder={t('username')}
          aria-label={label}
          autoComplete="off"
          maxLength={100}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <button type="submit" className="ui-btn-secondary" disabled={!listedName(name)}>
          {t('Add')}
        </button>
        {canPaste && (
          <button
            type="button"
            className="ui-btn-ghost"
            title={t('Paste several usernames at once')}
            aria-expanded={isPasting}
            onClick={() => setPasting(!isPasting)}
          >
            {isPasting ? t('Close') : t('Paste many')}
          </button>
        )}
      </form>
      <Collapse show={isPasting} className="sd-field">
        <span className="sd-hint">{t('Paste usernames separated by space, comma, or newline.')}</span>
        <textarea
          className="ui-input"
          aria-label={t('Paste many')}
          placeholder={'user1, user2\nuser3'}
          translate="no"
          value={pasted}
          onChange={({ target }) => setPasted(target.value)}
        />
        <button type="button" className="ui-btn-secondary" disabled={!pasted.trim()} onClick={addAll}>
          {t('Add all')}
        </button>
      </Collapse>
      {names.length === 0 ? (
        <span className="sd-hint">{emptyText}</span>
      ) : (
        <ul className="sd-tags" translate="no" data-usage-ignore>
          {names.map(one => (
            <li key={one} className="sd-tag">
              <span>{one}</span>
              <ConfirmButton
                className=""
                title={t('Remove {name}', { name: one })}
                confirmTitle={t('Click again to remove {name}', { name: one })}
                onConfirm={() => onChange(names.filter(other => other !== one))}
              >
                <X size={12} aria-hidden="true" />
              </ConfirmButton>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
