import { END_OF_ACTION, STEP_TYPES } from '#shared/actions/stepTypes.ts';
import { TEST_USER } from '#shared/actions/testUser.ts';
import { isViewerTrigger, TRIGGER_TYPES } from '#shared/actions/triggerTypes.ts';
import type { Action, ActionStep, ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { comma, t } from '../../i18n/index.ts';
import { TRIGGER_TOKENS } from './tokens.ts';

const SHOWN = 3;
const DEEPEST = 4;

const triggerTypes = new Map<string, (typeof TRIGGER_TYPES)[number]>(
  TRIGGER_TYPES.map(type => [type.id, type]),
);
const stepTypes = new Map<string, (typeof STEP_TYPES)[number]>(STEP_TYPES.map(type => [type.id, type]));
export const triggerType = (id: string) => triggerTypes.get(id);
export const stepType = (id: string) => stepTypes.get(id);

/** What a newer or older version has made stands for itself. */
const labelIn = (types: ReadonlyMap<string, { label: string }>) => (id: string) => {
  const type = types.get(id);
  return type ? t(type.label) : id;
};
export const triggerLabel = labelIn(triggerTypes);
export const stepLabel = labelIn(stepTypes);

/** "OBS: Set scene" is "Set scene" where the rest is plain. */
const short = (label: string) => label.replace(/^[^\s:：]+[:：]\s*/, '');

const withoutRemark = (label: string) => label.replace(/\s*[(（][^)）]*[)）]/, '');
/** Where it comes from, and what has a name only elsewhere. */
const UNTOLD = new Set(['platform', 'goalId']);

/** "Command (e.g. !discord)" is told with its own command, "Cheer (N bits or more)" with its own number. */
export function triggerText({ type, params }: Pick<ActionTrigger, 'type' | 'params'>): string {
  const label = short(triggerLabel(type));
  const fields = triggerType(type)?.params ?? [];
  const count = fields.find(field => field.type === 'number');
  if (count && /\bN\b/.test(label)) {
    const least = Number(params[count.key] ?? count.default);
    return (least > 1 ? label : withoutRemark(label)).replace(/\bN\b/, String(least));
  }
  const named = fields.find(field => field.type === 'string' && !field.choices && !UNTOLD.has(field.key));
  const name = named ? toText(params[named.key]).trim() : '';
  if (!name) return label;
  return `${withoutRemark(label)} ${type === 'chat_command' ? `!${name.replace(/^[!！]/, '')}` : `"${name}"`}`;
}

/** The whole action in one line. */
export function actionSummary({ triggers, events }: Action): string {
  const when = triggers.map(triggerText).join(' / ');
  const first = events.slice(0, SHOWN).map(({ type }) => short(stepLabel(type)));
  if (events.length > SHOWN) first.push(t('+{count} more', { count: events.length - SHOWN }));
  return t('When {triggers} → {events}', {
    triggers: when || t('No trigger'),
    events: first.join(comma()) || t('no events'),
  });
}

/** Where the bot can answer comes first. */
const CHATS = ['twitch', 'youtube', 'kick', 'tiktok'];
/** Whoever presses the button may stand for a viewer. */
const isByViewer = (trigger: ActionTrigger | undefined) =>
  !trigger || trigger.type === 'manual' || isViewerTrigger(trigger.type);

/** Where a test pretends to come from: like the real thing, on a platform that is connected. */
export function testPlatform(triggers: readonly ActionTrigger[], connected: readonly string[] = []): string {
  for (const { type, params } of triggers) {
    const known = TRIGGER_TOKENS.get(type);
    const own = toText(params.platform).toLowerCase();
    if (known?.isChat && own && own !== 'any' && own !== '-') return own;
    const [first] = known?.platforms ?? [];
    if (first) return first;
  }
  // A timer or OBS belongs to no chat.
  if (!isByViewer(triggers[0])) return 'manual';
  return CHATS.find(id => connected.includes(id)) ?? 'twitch';
}

/** Who a test pretends to be; empty where nobody stands behind the real thing. */
export function testUser([first]: readonly ActionTrigger[]): string {
  if (!isByViewer(first)) return '';
  const [named = 'any'] = toText(first?.user)
    .split(/[,\r\n]/)
    .map(name => name.trim().replace(/^@/, ''));
  return named && named.toLowerCase() !== 'any' ? named : TEST_USER;
}

const REACHES: Record<string, (step: ActionStep) => unknown> = {
  loop_n: ({ untilId }) => untilId,
  if: ({ elseJumpToId, thenJumpToId }) => elseJumpToId || thenJumpToId,
};

/** How deep each step stands in the loops and conditions before it. */
export function indents(steps: readonly ActionStep[]): number[] {
  const depths = steps.map(() => 0);
  steps.forEach((step, at) => {
    const target = Object.hasOwn(REACHES, step.type) ? REACHES[step.type]!(step) : '';
    const end = target === END_OF_ACTION ? steps.length : steps.findIndex(({ id }) => id === target);
    for (let inside = at + 1; inside < end; inside++) depths[inside]! += 1;
  });
  return depths.map(depth => Math.min(depth, DEEPEST));
}

export interface JumpTarget {
  id: string;
  label: string;
  /** No step follows by itself. */
  isEnd: boolean;
}

/** The steps after this one. */
export const jumpTargets = (steps: readonly ActionStep[], at: number): JumpTarget[] =>
  steps
    .map(({ id, type }, index) => ({
      id,
      label: `${index + 1}. ${stepLabel(type)}`,
      isEnd: type === 'stop' || type === 'goto',
    }))
    .slice(at + 1);
