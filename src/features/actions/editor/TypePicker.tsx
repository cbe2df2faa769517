/*
 * Shows a searchable list of types and hands the picked one to the parent. The typed word and the
 * chosen group are local state, and a type has to match both to stay in the list. The same
 * filtered list feeds the buttons and the Enter key, so Enter picks what stands first on screen. A
 * pick resets nothing here; what happens next is up to onPick.
 */
import { useState } from 'react';
import { searchLetters } from '#shared/searchLetters.ts';
import { MutedText } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

/**
 * The least a type must have. The picker is generic over it, so onPick gets the caller's own
 * object back with all its further properties.
 */
interface Kind {
  id: string;
  label: string;
  group?: string;
  params?: readonly { key: string; label?: string }[];
}
interface Group {
  key: string;
  label: string;
  color: string;
}
interface TypePickerProps<Type extends Kind> {
  types: readonly Type[];
  onPick: (type: Type) => void;
  groups?: readonly Group[];
  placeholder?: string;
}

/** A list of types that a word or a group narrows. */
export function TypePicker<Type extends Kind>({
  types,
  onPick,
  groups = [],
  placeholder = t('Search types…'),
}: TypePickerProps<Type>) {
  const [typed, setTyped] = useState('');
  const [group, setGroup] = useState('');
  // The names below go through searchLetters too, so both sides are compared in the same form.
  const wanted = searchLetters(typed.trim());
  /** A "reward" stands only among what a redeem asks for. */
  const namesOf = ({ label, id, params = [] }: Type) => [
    ...[t(label), label, id],
    ...params.map(param => t(param.label ?? '')),
  ];
  // An empty group means All. Each name is tested on its own, so a search can't match across the
  // end of a label and the start of an id.
  const shown = types.filter(
    type =>
      (!group || type.group === group) && namesOf(type).some(name => searchLetters(name).includes(wanted)),
  );
  // Undefined for a type whose group isn't in the list; its dot is then drawn without a
  // background.
  const colorOf = (type: Type) => groups.find(({ key }) => key === type.group)?.color;

  return (
    <div className="type-picker">
      <input
        className="ui-input"
        // biome-ignore lint/a11y/noAutofocus: the button that was pressed asks for it.
        autoFocus
        aria-label={placeholder}
        placeholder={placeholder}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={event => {
          // While an input method is composing, Enter confirms the characters and must not pick a
          // type. With no match there is nothing to pick either.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing || !shown[0]) return;
          // What gets the focus next would be pressed too.
          event.preventDefault();
          onPick(shown[0]);
        }}
      />
      {groups.length > 1 && (
        <div className="type-groups">
          {[{ key: '', label: t('All'), color: '' }, ...groups].map(({ key, label, color }) => (
            <button
              key={key}
              type="button"
              className="sd-chip"
              aria-pressed={key === group}
              onClick={() => setGroup(key)}
            >
              {color && <span className="sd-dot" style={{ background: color }} />}
              {t(label)}
            </button>
          ))}
        </div>
      )}
      {shown.length === 0 ? (
        <MutedText>{t('No matches.')}</MutedText>
      ) : (
        <ul className="type-list">
          {shown.map(type => (
            <li key={type.id}>
              <button type="button" onClick={() => onPick(type)}>
                {type.group && <span className="sd-dot" style={{ background: colorOf(type) }} />}
                {t(type.label)}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
