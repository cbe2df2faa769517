/*
 * Finds what would keep a step of an action from working, using facts gathered beforehand.
 * stepProblems picks a judge by the step's type, adds a check of the step's jumps and returns one
 * flat list. A judge reports only what it can be sure of: a name filled in at run time, or a list
 * that couldn't be read, gives no problem. Where another check has to be mended first, the problem
 * may carry its name as the cause.
 */
import { END_OF_ACTION, type StepTypeId } from '#shared/actions/stepTypes.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { Action, ActionStep } from '#shared/settings/actions.ts';
import { isText, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';
import { whyUnsaid } from '../checks/chatSending.ts';
import { CHATS } from '../checks/connections.ts';
import { hasVoice, unheardBecause } from '../checks/speechEngines.ts';
import { isSameName } from '../sameName.ts';
import { fail, holdsToken, type Known, type Problem, warn } from './problem.ts';

type Found = Problem | null | undefined;
/**
 * Nothing, null and a list with nulls in it are all fine as answers; stepProblems flattens and
 * sifts them.
 */
type Judge = (step: ActionStep, known: Known) => Found | Found[];

/** A field that names something; empty when it is left out, or known only when the action runs. */
function named(step: ActionStep, field: string) {
  // "{user} cam" comes back empty just like a missing field, so callers skip the look-up for both.
  const text = toText(step[field]);
  return holdsToken(text) ? '' : text;
}

const obs: Judge = (step, { facts, t }) => {
  const { isConnected, isOpen: isObsOpen, has } = facts.obs;
  if (!isConnected) {
    // An OBS known to be closed is the first thing to mend. If it is open, or that can't be told,
    // the link is to blame, unless the link is switched off in the settings; then no cause is
    // named.
    const cause = isObsOpen === false ? 'obs' : facts.settings.actions.obs.enabled ? 'obsws' : undefined;
    return fail(t('An OBS step needs OBS connected'), cause);
  }
  // Only our plugin knows what is on the vertical canvas.
  if (!has || step.type.startsWith('obs_vertical')) return null;
  const [scene, source] = [named(step, 'scene'), named(step, 'source')];
  const isSceneLost = scene && !has.scenes.includes(scene);
  const isSourceLost = source && !has.sources.has(source);
  // The comparison with false matters: a scene that isn't in the map gives undefined, which must
  // not count as lacking the source. A source that is lost altogether is reported once, by the
  // line for that.
  const isElsewhere = source && !isSourceLost && has.inScene.get(scene)?.has(source) === false;
  // Whoever plays indoors and walks outdoors has one collection for each.
  const lost = (name: string, text: string) =>
    has.hasOtherCollections
      ? warn(t('"{name}" isn\'t in the scene collection that is open in OBS', { name }))
      : fail(text);
  return [
    isSceneLost ? lost(scene, t('OBS scene "{name}" doesn\'t exist', { name: scene })) : null,
    isSourceLost ? lost(source, t('OBS source "{name}" doesn\'t exist', { name: source })) : null,
    isElsewhere ? fail(t('OBS scene "{scene}" has no source "{source}"', { scene, source })) : null,
  ];
};

const speak: Judge = (step, { facts, engineFor, t }) => {
  const engine = engineFor(toText(step.engine));
  const unheard = unheardBecause(facts, engine, t);
  if (unheard) return fail(t('Speak step: {reason}', { reason: unheard.reason }), unheard.causedBy);
  // The default voice stands in only when the step names none. A voice like "{voice}" is left
  // unchecked, as the default wouldn't be the one that speaks.
  const voice = named(step, 'voice') || (step.voice ? '' : facts.settings.speakerBot.voice);
  if (engine === 'speakerbot' && voice && !hasVoice(facts, voice)) {
    return fail(t('Speaker.bot voice "{voice}" doesn\'t exist', { voice }));
  }
};

const IN_THE_SAME_CHAT = ['', 'trigger', 'same', 'all'];
const sendChat: Judge = (step, known) => {
  const { facts, t } = known;
  const platform = toText(step.platform).trim().toLowerCase();
  // These don't name one platform, so only the bot's own switch can be checked here.
  if (IN_THE_SAME_CHAT.includes(platform)) {
    return facts.settings.sendaroBot.enabled ? null : fail(t('Send chat step: Sendaro Bot is off'));
  }
  // A platform that isn't among the known chats leaves `chat` undefined, and no problem is
  // reported.
  const chat = CHATS.find(one => one === platform);
  const reason = chat && whyUnsaid(known, facts, chat);
  if (reason) return fail(t('Send chat to {platform}: {reason}', { platform: platformLabel(chat), reason }));
};

const discord: Judge = (step, { facts, webhooks, t }) => {
  const all = facts.settings.actions.discord.webhooks;
  if (all.length === 0) return fail(t('A Discord step needs a Discord webhook, and none is set up'));
  const id = toText(step.webhookId);
  // A step without an id uses the first webhook, while an id that is no longer found is a problem
  // and doesn't fall back to it.
  const webhook = id ? all.find(one => one.id === id) : all[0];
  if (!webhook) return fail(t("This step's webhook was deleted. Pick another one."));
  const words = { name: webhook.name || t('(unnamed)') };
  // "ok" and a webhook that gave no answer match no case, so neither is a problem.
  switch (webhooks.get(webhook.id)) {
    case 'nourl':
      return fail(t('Discord webhook "{name}" has no link set', words));
    case 'deleted':
      return fail(t('Discord webhook "{name}" was deleted on Discord', words));
    case 'error':
      return fail(t('Discord webhook "{name}" isn\'t accepting messages', words));
  }
};

const http: Judge = (step, { t }) => {
  const headers = toText(step.headers).trim();
  const url = toText(step.url).trim();
  // Text that can't be parsed becomes null, so headers that are literally "null" are turned down
  // too. Empty headers are fine.
  return [
    headers && orElse(null, () => JSON.parse(headers)) === null
      ? fail(t("A web request step has extra header text that isn't valid"))
      : null,
    !holdsToken(url) && !URL.canParse(url)
      ? fail(t('A web request step has a link that doesn\'t work: "{url}"', { url }))
      : null,
  ];
};

/** By the step's type. */
const JUDGES: Partial<Record<StepTypeId, Judge>> = {
  speak,
  send_chat: sendChat,
  twitch_reward_update(step, { facts, t }) {
    const { rewards } = facts.twitch;
    const name = named(step, 'rewardTitle');
    // `rewards.own` holds the rewards that can be changed. Without a list, or without a fixed
    // title, there is nothing to compare.
    if (!rewards || !name || rewards.own.some(({ title }) => isSameName(title, name))) return null;
    return fail(
      t('Reward "{name}" can\'t be changed (Sendaro can only change rewards it made itself)', { name }),
    );
  },
  discord_webhook: discord,
  discord_embed: discord,
  vrchat_status: (_, { vrchatOff, t }) =>
    vrchatOff ? fail(t('VRChat: {reason}', { reason: vrchatOff })) : null,
  hue_light: (_, { facts, t }) =>
    facts.settings.integrations.hue.username
      ? null
      : fail(t('A Hue light step needs your Hue bridge paired first')),
  custom_scene_play(step, { facts, t }) {
    const wanted = named(step, 'sceneId');
    if (!wanted || facts.settings.customScenes.scenes.some(({ id }) => id === wanted)) return null;
    return fail(t('A step plays a custom scene that was deleted'));
  },
  goal_adjust(step, { facts, t }) {
    const wanted = named(step, 'goalId');
    const { items } = facts.settings.goals;
    // A goal may be given by its id or by its title, so either match is enough.
    if (!wanted || items.some(({ id, title }) => id === wanted || isSameName(title, wanted))) return null;
    return fail(t('A step changes a goal that was deleted'));
  },
  run_action(step, { facts, t }) {
    const wanted = named(step, 'actionId');
    if (!wanted || facts.actions.some(({ id }) => id === wanted)) return null;
    return fail(t('A step runs another action that was deleted'));
  },
  play_sound: (_, { t }) => warn(t('"Play sound" steps don\'t play audio in this version')),
  http,
};

/** Where a step may go on: other steps of its action, by their ids. */
function targetsOf({ thenJumpToId, elseJumpToId, untilId, targetId, branches }: ActionStep) {
  // Branches come as a list or as JSON text of one. Text that can't be parsed counts as no
  // branches.
  const ways = itemsOf(isText(branches) ? orElse([], () => JSON.parse(branches)) : branches);
  const targets = [thenJumpToId, elseJumpToId, untilId, targetId, ...ways.map(way => own(way, 'jumpToId'))];
  // The end of the action is a valid place to go, but no step carries its id, so it would look
  // deleted if it stayed in.
  return targets.map(toText).filter(id => id && id !== END_OF_ACTION);
}

/** What a step can't do as things stand. */
export function stepProblems(step: ActionStep, { events }: Action, known: Known): Problem[] {
  // The many OBS types share one judge and are told by their prefix. A type without a judge still
  // has its jumps checked.
  const judge = step.type.startsWith('obs_') ? obs : JUDGES[step.type as StepTypeId];
  const isLost = targetsOf(step).some(target => !events.some(({ id }) => id === target));
  const lost = isLost && fail(known.t('A step jumps to another step that was deleted'));
  // `lost` is false when no jump is lost, and false would pass the test against null, so it is
  // turned into null first.
  return [judge?.(step, known), lost || null].flat().filter(found => found != null);
}
