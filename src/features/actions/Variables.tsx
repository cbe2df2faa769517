import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { membersOf, toText } from '#shared/settings/rules.ts';
import { CollapsibleCard, ConfirmButton, MutedText } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import type { Library } from './useLibrary.ts';

/** Typed as they are, in every language. */
const GLOBAL = verbatim('{var.name}');
const VIEWERS = verbatim('{user.var.name}');

const without = <Value,>(values: Record<string, Value>, name: string) =>
  Object.fromEntries(Object.entries(values).filter(([key]) => key !== name));

function NewVariable({ onAdd }: { onAdd: (name: string, value: string) => void }) {
  const [name, setName] = useState('');
  const [value, setValue] = useState('');
  return (
    <form
      className="variable-row"
      onSubmit={event => {
        event.preventDefault();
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
    </form>
  );
}

/** What actions remember, for everybody and for each viewer. Actions change it too while they run. */
export function Variables({ library }: { library: Library }) {
  const { variables, userVariables, change } = library;
  const names = Object.keys(variables);
  const viewers = Object.keys(userVariables);
  const set = (name: string, value: string) =>
    change(now => ({ variables: { ...now.variables, [name]: value } }));
  const setFor = (viewer: string, name: string, value: string) =>
    change(now => ({
      userVariables: { ...now.userVariables, [viewer]: { ...now.userVariables[viewer], [name]: value } },
    }));

  return (
    <CollapsibleCard
      title={t('Variables')}
      summary={t('{globals} global · {users} user', { globals: names.length, users: viewers.length })}
      hint={t(
        'Values your actions store and reuse, like a death counter. Use {one} for one shared value, or {each} for one per viewer. Edits apply straight away.',
        { one: GLOBAL, each: VIEWERS },
      )}
    >
      <h3 className="ui-label">{t('Global')}</h3>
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
          <ConfirmButton
            className="ui-btn-icon"
            title={t('Delete variable {name}', { name })}
            confirmTitle={t('Click again to delete this variable')}
            onConfirm={() => change(now => ({ variables: without(now.variables, name) }))}
          >
            <Trash2 size={15} aria-hidden="true" />
          </ConfirmButton>
        </div>
      ))}
      <NewVariable onAdd={set} />
      {viewers.length > 0 && <h3 className="ui-label">{t('Per-user')}</h3>}
      {viewers.map(viewer => (
        <div key={viewer} className="sd-well sd-list">
          <header className="sd-line">
            <code className="action-grow">{viewer}</code>
            <ConfirmButton
              className="ui-btn-secondary ui-btn-sm"
              title={t('Delete every variable stored for this user')}
              confirmTitle={t("Click again to drop this user's variables")}
              confirmContent={t('Click again to drop')}
              onConfirm={() => change(now => ({ userVariables: without(now.userVariables, viewer) }))}
            >
              {t('Drop user')}
            </ConfirmButton>
          </header>
          {Object.entries(membersOf(userVariables[viewer])).map(([name, value]) => (
            <div key={name} className="variable-row">
              <code>{name}</code>
              <input
                className="ui-input"
                aria-label={t('Value of {name} for {user}', { name, user: viewer })}
                value={toText(value)}
                onChange={({ target }) => setFor(viewer, name, target.value)}
              />
            </div>
          ))}
        </div>
      ))}
    </CollapsibleCard>
  );
}
