/*
 * Lets the streamer add, reword, hide and remove lines of their own and copy the address of each.
 * The labels belong to the owner: each change passes a whole list to `onChange`, and the new text
 * or switch shows once that list comes back as `labels`. The only state kept here is the id of the
 * label added last, which decides which box takes the focus. A help text below the list names the
 * values that a line can include.
 */
import { Plus, X } from 'lucide-react';
import { useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { CUSTOM_LABEL_PREFIX, LABEL_KEYS, MAX_CUSTOM_LABELS, MAX_LABEL_TEXT } from '#shared/labels.ts';
import { verbatim } from '#shared/msg.ts';
import type { CustomLabel } from '#shared/settings/labels.ts';
import {
  CollapsibleCard,
  CopyButton,
  howMany,
  IconButton,
  Switch,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { LabelNameHint } from './LabelNameHint.tsx';

/**
 * The time in base 36, then a random number from 0 to 1295, which is one or two more digits: 35
 * gives `z`, 1295 gives `zz`. The random part helps to tell apart ids made in the same
 * millisecond.
 */
const newId = () => `c${Date.now().toString(36)}${Math.floor(Math.random() * 1296).toString(36)}`;

// What stands in brackets is typed as it is, in every language.
const TIMER = verbatim('{timer}');
const NAMED_TIMER = verbatim('{timer:Name}');
/**
 * The timer is left out because it has its own sentence in the help below. A key such as
 * `latestSub` becomes `{latestSub}`, just as it is typed into a line.
 */
const NAMES = LABEL_KEYS.filter(key => key !== 'timer').map(key => `{${key}}`);

interface EntryProps {
  label: CustomLabel;
  /**
   * Counts only when the box mounts, since React's `autoFocus` acts then. Later renders don't pull
   * the focus back.
   */
  isNew: boolean;
  /**
   * Gets just the field that changed, the text or the switch, and the parent merges it into the
   * label with this id.
   */
  onChange: (fields: Partial<CustomLabel>) => void;
  onRemove: () => void;
}

/**
 * The copied link is built from the label's id, so an id must stay the same for as long as the
 * label lives. With another id, a source already set up in OBS would no longer name this label.
 */
function Entry({ label: { id, text, show }, isNew, onChange, onRemove }: EntryProps) {
  const shownTitle = show
    ? t('Shown in the All labels source')
    : t('Not in the All labels source (still available as its own source)');
  return (
    <li className="sd-list label-own">
      <div>
        <input
          className="ui-input"
          // biome-ignore lint/a11y/noAutofocus: the button that was pressed made this box.
          autoFocus={isNew}
          maxLength={MAX_LABEL_TEXT}
          aria-label={t('Label text')}
          placeholder={t('Thanks {latestSub}!')}
          value={text}
          onChange={({ target }) => onChange({ text: target.value })}
        />
        <IconButton small icon={X} title={t('Remove this label')} onClick={onRemove} />
      </div>
      <LabelNameHint text={text} onChange={next => onChange({ text: next })} />
      <div>
        <Switch
          ariaLabel={t('In All labels')}
          title={shownTitle}
          checked={show}
          onChange={on => onChange({ show: on })}
        />
        <span className="sd-hint">{t('In All labels')}</span>
        <CopyButton
          className="ui-btn-ghost ui-btn-sm"
          label={t('Copy link')}
          title={t('Copy the browser source address of this label on its own')}
          value={`${PC_ORIGIN}/?view=labels&label=${CUSTOM_LABEL_PREFIX}${id}`}
        />
      </div>
    </li>
  );
}

interface CustomLabelsProps {
  labels: readonly CustomLabel[];
  /**
   * Takes the complete new list, not a single change, so the owner can store it as it comes.
   */
  onChange: (labels: CustomLabel[]) => void;
}

/** Lines of the streamer's own wording. */
export function CustomLabels({ labels, onChange }: CustomLabelsProps) {
  const [added, setAdded] = useState('');
  // Also true for a list that arrives longer than the limit. Such a list is still shown whole;
  // only adding is blocked.
  const isFull = labels.length >= MAX_CUSTOM_LABELS;

  // The id is remembered in the same step as the list is sent, so the new entry is already marked
  // as new when it mounts and its box takes the focus.
  function add() {
    // Made once and used for both calls; two separate ids would leave the new box without the
    // focus.
    const id = newId();
    setAdded(id);
    onChange([...labels, { id, text: '', show: true }]);
  }

  return (
    <CollapsibleCard
      id="labelsOwn"
      summary={howMany(labels.length)}
      title={t('Your own labels')}
      hint={t('A line of your own wording. It can include any label above and a countdown.')}
    >
      {labels.length === 0 ? (
        <p className="sd-hint">
          {t('None yet. An example: {one} or {two}.', {
            one: t('Thanks {latestSub} and {latestFollow}!'),
            two: t('Back in {timer}'),
          })}
        </p>
      ) : (
        <ul className="sd-stack">
          {labels.map(label => (
            <Entry
              key={label.id}
              label={label}
              isNew={label.id === added}
              onChange={fields => onChange(changeById(labels, label.id, fields))}
              onRemove={() => onChange(removeById(labels, label.id))}
            />
          ))}
        </ul>
      )}
      <div className="sd-line">
        <button type="button" className="ui-btn-secondary" disabled={isFull} onClick={add}>
          <Plus size={14} aria-hidden="true" />
          {t('Add a label')}
        </button>
        {isFull && (
          <span className="sd-hint">
            {t('{max} is the most a source can hold.', { max: MAX_CUSTOM_LABELS })}
          </span>
        )}
      </div>
      <div className="label-help sd-hint">
        <p>
          {t('Put the value of a label in with its name in curly brackets: {names}.', {
            names: NAMES.join(' '),
          })}
        </p>
        <p>
          {t('{timer} is the running countdown and {named} a timer by its name.', {
            timer: TIMER,
            named: NAMED_TIMER,
          })}
        </p>
        <p>{t('A line whose values are all still empty is not shown.')}</p>
      </div>
    </CollapsibleCard>
  );
}
