/*
 * Shows one action as two lists of cards, its triggers and its steps, and turns each edit into a
 * whole new action for onChange. The action itself isn't kept here: state holds which picker is
 * open and which card was added last. Cards, drags and pickers all change the lists through
 * setTriggers and setEvents. Tokens worked out from the triggers reach the fields below through
 * context, while the steps give the indents and the jump targets.
 */
import { useMemo, useState } from 'react';
import { STEP_TYPES, type StepType, USUAL_CHOICES } from '#shared/actions/stepTypes.ts';
import { TRIGGER_TYPES, type TriggerType } from '#shared/actions/triggerTypes.ts';
import type { ActionRun, SimulatedViewer } from '#shared/contract/actions.ts';
import type { Action } from '#shared/settings/actions.ts';
import { TokenContext } from '../../../components/controls/index.ts';
import { useDragReorder } from '../../../components/controls/useDragReorder.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { newActionId, newWebhookSecret } from '../actions.ts';
import { ActionRuns } from '../history/ActionRuns.tsx';
import { indents, jumpTargets } from '../sentences.ts';
import { availableTokens } from '../tokens.ts';
import { TriggerCard } from '../triggers/TriggerCard.tsx';
import { AddableList } from './AddableList.tsx';
import { StepCard } from './StepCard.tsx';
import { STEP_GROUPS } from './stepGroups.ts';
import { TestBar } from './TestBar.tsx';
import { TypePicker } from './TypePicker.tsx';

interface ActionEditorProps {
  action: Action;
  onChange: (action: Action) => void;
  onTest: (viewer: SimulatedViewer) => void;
  runs: readonly ActionRun[];
  groups: readonly string[];
}

/**
 * Start values by field key. The default USUAL_CHOICES is put into words when the part is added,
 * so the part stores those words and not the marker.
 */
const defaultsOf = ({ params }: StepType | TriggerType) =>
  Object.fromEntries(
    params.map(({ key, default: usual }) => [key, usual === USUAL_CHOICES ? viewerWords.t(usual) : usual]),
  );

/** Swaps one with its neighbour. */
function moved<Item>(list: readonly Item[], at: number, direction: 1 | -1): Item[] {
  // At either end the index finds nothing, and an unchanged copy comes back. Otherwise, with [a,
  // b, c], at 2 and direction -1: other is b, the first with gives [a, b, b], the second puts c at
  // 1 and gives [a, c, b].
  const other = list[at + direction];
  if (!other) return [...list];
  return list.with(at, other).with(at + direction, list[at]!);
}

/** What sets the action off, and what it does then. */
export function ActionEditor({ action, onChange, onTest, runs, groups }: ActionEditorProps) {
  const { triggers, events } = action;
  const [picking, setPicking] = useState<'trigger' | 'event' | null>(null);
  const [added, setAdded] = useState('');
  const tokens = useMemo(() => availableTokens(triggers), [triggers]);
  // Both setters build on the action of this render. A handler should make one call with its full
  // change, as a second call in the same event would start from the old action again.
  const setTriggers = (next: Action['triggers']) => onChange({ ...action, triggers: next });
  const setEvents = (next: Action['events']) => onChange({ ...action, events: next });
  const triggerDrag = useDragReorder(triggers, setTriggers);
  const eventDrag = useDragReorder(events, setEvents);
  // One depth for each step, looked up by the same index as in events.
  const depths = indents(events);

  // The part of a card's props that depends on its place in the list. The index must be within the
  // list. Moving and editing go by position, deleting goes by id.
  function place<Item extends { id: string }>(
    list: readonly Item[],
    at: number,
    set: (next: Item[]) => void,
  ) {
    return {
      isNew: list[at]!.id === added,
      isFirst: at === 0,
      isLast: at === list.length - 1,
      onMove: (direction: 1 | -1) => set(moved(list, at, direction)),
      onDelete: () => set(list.filter(({ id }) => id !== list[at]!.id)),
      onChange: (next: Item) => set(list.with(at, next)),
    };
  }

  function add<Item extends { id: string }>(list: readonly Item[], item: Item, set: (next: Item[]) => void) {
    // Set in the same event as the list, so that the new card finds isNew true on its first
    // render. That is when a step card decides whether to start open and takes the focus.
    setAdded(item.id);
    setPicking(null);
    set([...list, item]);
  }
  const addTrigger = (type: TriggerType) => {
    // For other types this is false, and spreading false adds no key. The secret is spread after
    // the defaults, so it wins over a default of the same key.
    const secret = type.id === 'webhook_in' && { secret: newWebhookSecret() };
    const params = { ...defaultsOf(type), ...secret };
    add(
      triggers,
      { id: newActionId(), type: type.id, params, permission: 'everyone', user: '' },
      setTriggers,
    );
  };
  // A step keeps its values beside its id and type, not under params as a trigger does. Both come
  // after the defaults, so that no parameter of the same name can replace them.
  const addEvent = (type: StepType) =>
    add(events, { ...defaultsOf(type), id: newActionId(), type: type.id }, setEvents);
  // One state serves both pickers, so at most one is open: clicking the open one closes it,
  // clicking the other switches over.
  const toggle = (what: typeof picking) => () => setPicking(picking === what ? null : what);

  return (
    <TokenContext value={tokens}>
      <div className="action-editor">
        <div className="action-parts">
          <AddableList
            title={t('Triggers')}
            lead={t('When one of these happens')}
            addLabel={t('Add trigger')}
            emptyText={t('No triggers yet: add one to fire this action.')}
            isPicking={picking === 'trigger'}
            onTogglePicker={toggle('trigger')}
            picker={
              <TypePicker types={TRIGGER_TYPES} onPick={addTrigger} placeholder={t('Search triggers…')} />
            }
          >
            {triggers.map((trigger, at) => (
              <TriggerCard
                key={trigger.id}
                trigger={trigger}
                drag={triggerDrag(at)}
                {...place(triggers, at, setTriggers)}
              />
            ))}
          </AddableList>
          <AddableList
            title={t('Events [steps]')}
            lead={t('Do this, one after the other')}
            addLabel={t('Add event')}
            emptyText={t('No events yet: click "Add event".')}
            isPicking={picking === 'event'}
            onTogglePicker={toggle('event')}
            picker={
              <TypePicker
                types={STEP_TYPES}
                onPick={addEvent}
                groups={STEP_GROUPS}
                placeholder={t('Search events…')}
              />
            }
          >
            {events.map((step, at) => (
              <StepCard
                key={step.id}
                step={step}
                number={at + 1}
                indent={depths[at]!}
                targets={jumpTargets(events, at)}
                drag={eventDrag(at)}
                {...place(events, at, setEvents)}
              />
            ))}
          </AddableList>
        </div>
        <ActionRuns runs={runs} actionId={action.id} />
        <TestBar action={action} onTest={onTest} onChange={onChange} groups={groups} />
      </div>
    </TokenContext>
  );
}
