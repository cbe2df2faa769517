/*
 * Judges whether the streamer's actions can run as things stand, and adds a finding for each one
 * that is switched on. No actions, or an engine that is off, ends the check early with a single
 * finding. Otherwise the webhooks and VRChat are asked first, side by side, and their answers go
 * into `known`. Triggers and steps are then judged from that alone, with no more waiting.
 */
import { verbatim } from '#shared/msg.ts';
import type { TranslateCount } from '#shared/platforms/capabilities.ts';
import type { Action, DiscordWebhook } from '#shared/settings/actions.ts';
import { inARow } from '#shared/written.ts';
import type { Vrchat } from '../../../connectors/vrchat.ts';
import { inTime } from '../../../lib/inTime.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import type { Known, WebhookState } from './problem.ts';
import { stepProblems } from './steps.ts';
import { describeTrigger, triggerProblems } from './triggers.ts';

const ANSWER_MS = 5000;

export interface ActionsDeps extends Omit<Known, 'facts' | 'webhooks' | 'vrchatOff'> {
  /** Whether a webhook's link still works. Fails without an answer. */
  lookAtWebhook: (link: string, timeoutMs: number) => Promise<Exclude<WebhookState, 'nourl'>>;
  vrchat: Pick<Vrchat, 'status'>;
  tp: TranslateCount;
}

/** Whether the streamer's automations can do what they are for. */
export async function checkActions(deps: ActionsDeps, facts: Facts, add: Add) {
  const { lookAtWebhook, vrchat, t, tp } = deps;
  const { actions: items, settings } = facts;
  const { enabled, discord } = settings.actions;
  const fix = openPage('actions', t);
  // Only an explicit false turns an action off; one without the field counts as on.
  const on = items.filter(action => action.enabled !== false);
  if (items.length === 0) return add('info', t('No actions set up'));
  if (!enabled) {
    const detail = tp(
      on.length,
      "1 action is on but won't run. Switch Actions back on to use it.",
      "{count} actions are on but won't run. Switch Actions back on to use them.",
    );
    return add('warn', t('The action engine is switched off'), { detail, fix });
  }

  async function stateOf({ id, url }: DiscordWebhook): Promise<[string, WebhookState][]> {
    if (!url.trim()) return [[id, 'nourl']];
    // A passing hiccup is no news.
    const state = await lookAtWebhook(url, ANSWER_MS).catch(() => null);
    // Without an answer the webhook stays out of the map, and a step that uses it isn't blamed.
    return state ? [[id, state]] : [];
  }
  async function whyVrchatIsOff() {
    try {
      const status = await inTime(ANSWER_MS, vrchat.status(), t('VRChat timed out'));
      return status.connected ? '' : status.reason;
    } catch (error) {
      return messageOf(error);
    }
  }
  const isUsed = (type: string) => on.some(({ events }) => events.some(step => step.type === type));
  // VRChat is asked only if an action that is on has a step for it. Otherwise the reason stays
  // empty, which reads as no problem.
  const [webhooks, vrchatOff] = await Promise.all([
    Promise.all(discord.webhooks.map(stateOf)),
    isUsed('vrchat_status') ? whyVrchatIsOff() : '',
  ]);
  const known: Known = { ...deps, facts, webhooks: new Map(webhooks.flat()), vrchatOff };

  function checkAction(action: Action) {
    const { name, triggers, events } = action;
    const label = name || t('(unnamed action)');
    // Steps that are off aren't judged, but the whole action is passed along, so a jump to one of
    // them still finds its target.
    const problems = [
      ...triggers.flatMap(trigger => triggerProblems(trigger, known)),
      ...events.filter(step => step.enabled !== false).flatMap(step => stepProblems(step, action, known)),
    ];
    if (problems.length === 0) {
      const detail = t(verbatim('{names}'), {
        names: inARow(triggers.map(trigger => describeTrigger(trigger, known))),
      });
      return add('pass', label, { detail });
    }
    const detail = [...new Set(problems.map(({ text }) => text))].join(' · ');
    // A cause is named only if all problems share it. Two problems with "obs" give one cause;
    // "obs" beside a problem without a cause makes two entries, and none is named, since mending
    // OBS alone wouldn't clear the action.
    const causes = new Set(problems.map(problem => problem.causedBy));
    const [causedBy] = causes;
    const status = problems.some(problem => problem.status === 'fail') ? 'fail' : 'warn';
    add(status, label, { detail, fix, ...(causes.size === 1 && causedBy && { causedBy }) });
  }
  on.forEach(checkAction);

  const off = items.length - on.length;
  if (off === 0) return;
  const detail = t("Turned-off actions aren't checked.");
  add('info', tp(off, '1 action turned off', '{count} actions turned off'), { detail });
}
