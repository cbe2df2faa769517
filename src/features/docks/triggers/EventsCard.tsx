/*
 * Edits the list of events in the 'triggers' setting, each of which joins a user filter, a trigger
 * type with its parameters, and the ids of linked webhooks. The types come from the live
 * connection and shape the form: the parameters that a type declares decide which inputs appear.
 * Edits travel up as partial fields, are merged into the event by id, and are stored through
 * change. Webhooks are only read here, for their names and ids.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import type { WebhookTriggerType } from '#shared/contract/webhookTriggers.ts';
import { verbatim } from '#shared/msg.ts';
import type { LegacyTrigger, LegacyWebhook } from '#shared/settings/legacyWebhooks.ts';
import { newId, own, toNumber, toText } from '#shared/settings/rules.ts';
import { Field, NumberBox, SectionCard, SelectMenu, tellIfFull } from '../../../components/controls/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { Row } from './Row.tsx';
import { paramsOf, triggerIcon, triggerSummary } from './summary.ts';
import { useTriggers } from './useTriggers.ts';

/**
 * The most events the list may hold, checked in add before a new one is made.
 */
const MOST = 200;
/** The word that is typed, in every language. */
const EVERYBODY = verbatim('any');

interface EventFieldsProps {
  event: LegacyTrigger;
  /**
   * The type that the card looked up for this event. It can differ from event.trigger when the
   * stored id is not among the types.
   */
  type: WebhookTriggerType;
  types: readonly WebhookTriggerType[];
  actions: readonly LegacyWebhook[];
  onChange: (fields: Partial<LegacyTrigger>) => void;
}

/**
 * Picking another trigger sends its id together with that type's default parameters. The old
 * parameters are replaced as a whole, so a minimum of coins does not linger on a trigger that has
 * no such field.
 */
function EventFields({ event, type, types, actions, onChange }: EventFieldsProps) {
  const { user, params, actionIds } = event;
  // The other parameters have to be copied along, because the merge further up replaces params as
  // one value. Setting minCoins to 100 without the spread would drop the rest.
  const set = (key: string, value: string | number) => onChange({ params: { ...params, [key]: value } });
  return (
    <>
      <Field label={t("User (exact match, or 'any')")}>
        <input
          className="ui-input"
          maxLength={100}
          placeholder={EVERYBODY}
          value={user}
          onChange={({ target }) => onChange({ user: target.value })}
        />
      </Field>
      <Field label={t('Trigger')}>
        <SelectMenu
          size="md"
          value={type.id}
          onChange={id =>
            onChange({ trigger: id, params: paramsOf(types.find(one => one.id === id) ?? type) })
          }
          options={types.map(({ id, label }) => ({ value: id, label: t(label) }))}
        />
      </Field>
      {type.params.map(({ key, label, type: kind, default: usual }) => {
        // A parameter that the event does not hold shows the default of its type. A stored 0 or
        // empty text is kept, since ?? gives way to null and undefined alone. In a number box,
        // text that gives no number becomes 0.
        const value = own(params, key) ?? usual;
        return (
          <Field key={key} label={t(label)}>
            {kind === 'number' ? (
              <NumberBox
                value={toNumber(value) || 0}
                onChange={({ target }) => set(key, toNumber(target.value) || 0)}
              />
            ) : (
              <input
                className="ui-input"
                value={toText(value)}
                onChange={({ target }) => set(key, target.value)}
              />
            )}
          </Field>
        );
      })}
      <Field label={t('Linked webhooks')}>
        <div className="sd-toggle-pills">
          {actions.length === 0 && <span className="sd-hint">{t('No webhooks yet: create one above.')}</span>}
          {actions.map(({ id, name }) => {
            // A click turns the link round. From 'a' and 'b', a click on 'a' leaves 'b', and a
            // second click puts 'a' back at the end, so the ids stand in the order of linking.
            const isLinked = actionIds.includes(id);
            return (
              <button
                key={id}
                type="button"
                className="sd-chip"
                aria-pressed={isLinked}
                title={isLinked ? t('Linked: click to unlink') : t('Click to link this webhook')}
                onClick={() =>
                  onChange({
                    actionIds: isLinked ? actionIds.filter(linked => linked !== id) : [...actionIds, id],
                  })
                }
              >
                {name || t('(unnamed)')}
              </button>
            );
          })}
        </div>
      </Field>
    </>
  );
}

/** When the webhooks are called. */
export function EventsCard() {
  const { triggers, change } = useTriggers();
  const { events, actions } = triggers;
  const types = useLive('triggerTypes') as readonly WebhookTriggerType[];
  // Has to stay above the early return below, since React needs the same hooks in the same order
  // on every render.
  const [open, setOpen] = useState('');
  // The first type serves twice: as the trigger of a new event, and as a stand-by for an event
  // whose trigger is not in the list.
  const [first] = types;
  // They come with the live connection, a moment after the page.
  if (!first) return null;

  // Makes an event, stores it and opens its row. At the limit it returns before an id is made, so
  // the row that was open stays open.
  function add() {
    if (tellIfFull(events, MOST)) return;
    const id = newId('event_');
    // A new event is on, applies to 'any' user and has no webhook linked, so its row asks for one.
    // TypeScript does not carry the check for a missing first type into a function declaration,
    // which is why each use needs the exclamation mark.
    const event = {
      id,
      active: true,
      user: 'any',
      trigger: first!.id,
      params: paramsOf(first!),
      actionIds: [],
    };
    change({ events: [...events, event] });
    setOpen(id);
  }

  return (
    <SectionCard
      title={t('Events')}
      hintInline={t('When your webhooks are called.')}
      action={
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={add}>
          <Plus size={14} aria-hidden="true" />
          {t('New event')}
        </button>
      }
    >
      {events.length === 0 && (
        <p className="sd-hint">
          {t(
            'No events yet. Click "New event" and pick "TikTok: Gift ≥ 50 coins" to match the Lucky Wheel setup.',
          )}
        </p>
      )}
      <ul className="sd-stack">
        {events.map(event => {
          const { id, active, user, trigger, params, actionIds } = event;
          // With an unknown trigger the form and the summary use the first type, while the stored
          // id stays as it is until another trigger is picked. The icon goes by the stored id.
          const type = types.find(one => one.id === trigger) ?? first;
          const Icon = triggerIcon(trigger);
          // Names in the order of linking. An id that matches no webhook gives undefined and is
          // filtered out before the names are joined.
          const linked = actionIds
            .map(wanted => actions.find(action => action.id === wanted)?.name)
            .filter(Boolean);
          // Bound to this event's id, for the switch and the fields alike. Merging is one level
          // deep, so params and actionIds must be passed complete.
          const edit = (fields: Partial<LegacyTrigger>) => change({ events: changeById(events, id, fields) });
          return (
            <Row
              key={id}
              isOn={active}
              onSwitch={on => edit({ active: on })}
              switchTitle={active ? t('Event is on') : t('Event is off')}
              title={t('Click to edit')}
              icon={<Icon size={16} aria-hidden="true" />}
              name={triggerSummary(type, params)}
              detail={
                <>
                  {user || EVERYBODY} →{' '}
                  {linked.length > 0 ? (
                    linked.join(comma())
                  ) : (
                    <span className="trigger-missing">{t('no webhook linked: click to pick one')}</span>
                  )}
                </>
              }
              isOpen={open === id}
              onToggle={() => setOpen(open === id ? '' : id)}
              confirmDelete={t('Click again to delete this event')}
              onDelete={() => change({ events: removeById(events, id) })}
            >
              <EventFields event={event} type={type} types={types} actions={actions} onChange={edit} />
            </Row>
          );
        })}
      </ul>
    </SectionCard>
  );
}
