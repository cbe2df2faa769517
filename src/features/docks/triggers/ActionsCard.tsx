/*
 * Edits the list of webhooks inside the 'triggers' setting. The webhooks themselves have no local
 * copy: a field reports what changed, the card builds a new array from it, and change from
 * useTriggers stores that, after which the fields render from the setting again. The card's own
 * state is just which row is open. Events refer to webhooks by id, so removing one here also
 * changes the events.
 */
import { Copy, Play, Plus } from 'lucide-react';
import { useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { verbatim } from '#shared/msg.ts';
import type { LegacyWebhook } from '#shared/settings/legacyWebhooks.ts';
import { newId } from '#shared/settings/rules.ts';
import {
  Field,
  IconButton,
  SectionCard,
  SegmentedControl,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { Row } from './Row.tsx';
import { Tokens } from './Tokens.tsx';
import { useTriggers } from './useTriggers.ts';

/**
 * The most webhooks the list may hold. Both ways of adding, a new one and a copy, go through the
 * same check in add.
 */
const MOST = 200;
/**
 * This list feeds the hint under the fields, where 'coins' appears as {coins}. Adding a word here
 * does not by itself get it filled in.
 */
const TOKENS = ['nickname', 'coins', 'giftName', 'giftId', 'repeatCount', 'userId', 'platform', 'text'];
/**
 * An example for the empty URL field. It is a placeholder and does not end up in the webhook.
 */
const WHEEL = verbatim('http://localhost:3000/spin?name={nickname}');
/**
 * The nickname stands in quotes and the coins do not, so the coins come out as a JSON number: with
 * Ann and 50 it reads {"user":"Ann","coins":50}.
 */
const BODY = verbatim('{"user":"{nickname}","coins":{coins}}');

/**
 * onChange takes just the fields that changed. The card merges them into the webhook, so whatever
 * is left out keeps its value.
 */
interface ActionFieldsProps {
  action: LegacyWebhook;
  onChange: (fields: Partial<LegacyWebhook>) => void;
  onTest: () => void;
}

/**
 * Every input is controlled, so each keystroke goes up through onChange and comes back as a new
 * action. The body is shown for POST alone. Switching to GET hides it but sends only the method,
 * so the text is back when POST is chosen again.
 */
function ActionFields({ action, onChange, onTest }: ActionFieldsProps) {
  const { name, method, url, body } = action;
  return (
    <>
      <Field label={t('Name')}>
        <input
          className="ui-input"
          maxLength={200}
          value={name}
          onChange={({ target }) => onChange({ name: target.value })}
        />
      </Field>
      <Field label={t('Method')}>
        <SegmentedControl
          value={method}
          onChange={next => onChange({ method: next })}
          options={[
            { value: 'GET', label: verbatim('GET') },
            { value: 'POST', label: verbatim('POST') },
          ]}
        />
      </Field>
      <Field label={t('URL')}>
        <input
          className="ui-input trigger-code"
          spellCheck={false}
          maxLength={2000}
          placeholder={WHEEL}
          value={url}
          onChange={({ target }) => onChange({ url: target.value })}
        />
      </Field>
      {method === 'POST' && (
        <Field label={t('Body (JSON)')}>
          <textarea
            className="ui-input trigger-code"
            rows={3}
            spellCheck={false}
            maxLength={4000}
            placeholder={BODY}
            value={body}
            onChange={({ target }) => onChange({ body: target.value })}
          />
        </Field>
      )}
      <p className="sd-hint">
        {t('Words in curly braces are filled in for you:')} <Tokens names={TOKENS} />
      </p>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          title={t('Fire now with a fake gift event')}
          onClick={onTest}
        >
          {t('Test')}
        </button>
      </div>
    </>
  );
}

/** The webhooks. */
export function ActionsCard() {
  const { triggers, change, test } = useTriggers();
  const { actions, events } = triggers;
  // One id for the whole card, so opening a row closes the one that was open before.
  const [open, setOpen] = useState('');

  // Tells whether the webhook was added. At the limit it returns false before anything is changed,
  // and addNew relies on that to open a row only if it exists.
  function add(action: LegacyWebhook) {
    if (tellIfFull(actions, MOST)) return false;
    change({ actions: [...actions, action] });
    return true;
  }
  // The id is made first because it is needed twice, in the new webhook and to open its row.
  function addNew() {
    const id = newId('hook_');
    const name = t('New webhook');
    if (add({ id, name, enabled: true, method: 'GET', url: '', body: '' })) setOpen(id);
  }
  // The copy takes over method, URL, body and switch. The new id and name must come after the
  // spread, or the old id would win and two rows would share it. Events link by id, so none of
  // them is linked to the copy, and its row stays closed.
  function duplicate(action: LegacyWebhook) {
    const { name } = action;
    add({ ...action, id: newId('hook_'), name: t('{name} copy', { name }) });
  }
  // The webhook and the links to it go in a single change, so no event is stored with a link to a
  // webhook that is gone. An event linked to 'a' and 'b' keeps 'b' when 'a' is removed. One that
  // loses its last link stays in the list.
  const remove = (id: string) =>
    change({
      actions: removeById(actions, id),
      events: events.map(event => ({
        ...event,
        actionIds: event.actionIds.filter(linked => linked !== id),
      })),
    });

  return (
    <SectionCard
      title={t('Your webhooks')}
      hintInline={t(
        'The web addresses that your events call. Everything else is under Actions in the main window.',
      )}
      action={
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={addNew}>
          <Plus size={14} aria-hidden="true" />
          {t('New webhook')}
        </button>
      }
    >
      {actions.length === 0 && (
        <p className="sd-hint">
          {t('No webhooks yet. Click "New webhook" to add one, such as a spin of your Lucky Wheel.')}
        </p>
      )}
      <ul className="sd-stack">
        {actions.map(action => {
          const { id, name, enabled, method, url } = action;
          // Bound to the id of this row. The switch sends { enabled: false } and leaves name and
          // URL alone, and the fields below use the same function.
          const edit = (fields: Partial<LegacyWebhook>) =>
            change({ actions: changeById(actions, id, fields) });
          return (
            <Row
              key={id}
              isOn={enabled}
              onSwitch={on => edit({ enabled: on })}
              switchTitle={enabled ? t('Webhook is on') : t('Webhook is off')}
              title={url || t('Click to edit')}
              name={name || t('(unnamed)')}
              detail={
                <span className={url ? 'trigger-code' : 'trigger-missing'}>
                  {method} {url || t('No URL yet: click to add one')}
                </span>
              }
              isOpen={open === id}
              onToggle={() => setOpen(open === id ? '' : id)}
              tools={
                <>
                  <IconButton
                    small
                    icon={Play}
                    title={t('Fire now with fake data')}
                    onClick={() => test(action)}
                  />
                  <IconButton
                    small
                    icon={Copy}
                    title={t('Duplicate webhook')}
                    onClick={() => duplicate(action)}
                  />
                </>
              }
              confirmDelete={t('Click again to delete this webhook')}
              onDelete={() => remove(id)}
            >
              <ActionFields action={action} onChange={edit} onTest={() => test(action)} />
            </Row>
          );
        })}
      </ul>
    </SectionCard>
  );
}
