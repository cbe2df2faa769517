/*
 * Shows the stored values in a card: global ones as rows that can be edited, then those of single
 * viewers. The global ones live in the library, and each edit makes a new `variables` object
 * through its `change`, so typing changes the value with every key. The viewers' values come from
 * a hook of their own, whose whole result goes on to `ViewerList`.
 */
import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { toText } from '#shared/settings/rules.ts';
import { CollapsibleCard, DeleteButton, Form, MutedText } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import type { Library } from './useLibrary.ts';
import { useViewerVariables, ViewerList } from './ViewerVariables.tsx';

/** Typed as they are, in every language. */
const GLOBAL = verbatim('{var.name}');
/**
 * Wrapped in `verbatim` and put into the texts as a value, so that the braces aren't taken for a
 * placeholder of the sentence.
 */
const VIEWERS = verbatim('{user.var.name}');

/**
 * Returns a new object and leaves the given one alone. A name that isn't in it gives an equal
 * copy.
 */
const without = <Value,>(values: Record<string, Value>, name: string) =>
  Object.fromEntries(Object.entries(values).filter(([key]) => key !== name));

/**
 * Keeps the draft to itself until it is submitted, so a half-typed name never becomes a variable.
 */
function NewVariable({ onAdd }: { onAdd: (name: string, value: string) => void }) {
  const [name, setName] = useState('');
  const [value, setValue] = useState('');
  return (
    <Form
      className="variable-row"
      onSubmit={() => {
        // The name loses the spaces around it, the value keeps them. The button is off while the
        // trimmed name is empty. A name that already exists isn't refused: its value is replaced.
        onAdd(name.trim(), value);
        setName('');
        setValue('');
      }}
    >
      <input
        className="ui-input"
        aria-label={t('New variable name')}
        placeholder={t('name')}
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <input
        className="ui-input"
        aria-label={t('New variable value')}
        placeholder={t('value')}
        value={value}
        onChange={({ target }) => setValue(target.value)}
      />
      <button type="submit" className="ui-btn-secondary" disabled={!name.trim()}>
        {t('Add variable')}
      </button>
    </Form>
  );
}

/** What actions remember, for everybody and for each viewer. Actions change it too while they run. */
export function Variables({ library }: { library: Library }) {
  const { variables, change } = library;
  // Called here and not in `ViewerList`, because the card's summary needs the total too.
  const viewers = useViewerVariables();
  const names = Object.keys(variables);
  // Adds or replaces, as the computed key comes last: { deaths: '3', wins: '1' } with deaths and
  // '4' becomes { deaths: '4', wins: '1' }. It spreads `now.variables` rather than those of this
  // drawing, so that an edit doesn't write back what was drawn before.
  const set = (name: string, value: string) =>
    change(now => ({ variables: { ...now.variables, [name]: value } }));

  return (
    <CollapsibleCard
      title={t('Variables')}
      summary={t('{globals} global · {users} user', { globals: names.length, users: viewers.total })}
      hint={t(
        'Values your actions store and reuse, like a death counter. Use {one} for one shared value, or {each} for one per viewer. Edits apply straight away.',
        { one: GLOBAL, each: VIEWERS },
      )}
    >
      <h3 className="ui-label">{t('Global [variables]')}</h3>
      {names.length === 0 && (
        <MutedText>
          {t('No global variables yet. Add one below, then use it in any event as {token}.', {
            token: GLOBAL,
          })}
        </MutedText>
      )}
      {names.map(name => (
        <div key={name} className="variable-row">
          <code>{name}</code>
          <input
            className="ui-input"
            aria-label={t('Value of {name}', { name })}
            value={toText(variables[name])}
            onChange={({ target }) => set(name, target.value)}
          />
          <DeleteButton
            title={t('Delete variable {name}', { name })}
            confirmTitle={t('Click again to delete this variable')}
            onConfirm={() => change(now => ({ variables: without(now.variables, name) }))}
          />
        </div>
      ))}
      <NewVariable onAdd={set} />
      <ViewerList {...viewers} />
    </CollapsibleCard>
  );
}
