import { type ActionStep, readActions, readWebhooks } from '#shared/settings/actions.ts';
import { goal } from '#shared/settings/goals.ts';
import { DEFAULTS, type Settings, sanitizeSettingsPatch } from '#shared/settings/index.ts';
import { layered, sameRecords } from '#shared/settings/layers.ts';
import { isList, isObject, itemsOf, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { timer } from '#shared/settings/timers.ts';
import { inBraces } from './braceTokens.ts';
import { loadCensor } from './censor.ts';
import { mergeChatSounds } from './chatSounds.ts';
import { loadSendaroBot } from './sendaroBot.ts';

/** A list of records as a save would clean it. */
const cleanList = (section: string, list: string, value: unknown) =>
  itemsOf(own(own(sanitizeSettingsPatch({ [section]: { [list]: value } }), section), list));

/** Engines change their records in place: an older one gets the fields that were added since. */
const withRecords = (record: { defaults: object }) => (section: Members) => ({
  ...section,
  items: itemsOf(section.items)
    .filter(isObject)
    .map(item => layered(record.defaults, item)),
});

/** Sections with rules of their own, given what the layers made of them and the saved settings. */
const RULES: Record<string, (section: Members, saved: unknown) => Members> = {
  triggers: section => ({ ...section, actions: itemsOf(section.actions), events: itemsOf(section.events) }),
  tts: (_, saved) => sameRecords(DEFAULTS.settings.tts, own(saved, 'tts')),
  labels: (section, saved) => ({
    ...section,
    custom: cleanList('labels', 'custom', own(own(saved, 'labels'), 'custom')),
  }),
  goals: withRecords(goal),
  timers: withRecords(timer),
  alertBoxOverlay: section => ({
    ...section,
    variants: cleanList('alertBoxOverlay', 'variants', section.variants),
  }),
  vrChatOverlay: withChimes('vrChatOverlay'),
  desktopChatOverlay: withChimes('desktopChatOverlay'),
  chatSounds: (_, saved) => mergeChatSounds(saved),
  censor: (_, saved) => loadCensor(DEFAULTS.settings.censor, own(saved, 'censor')),
  sendaroBot: (_, saved) =>
    loadSendaroBot(DEFAULTS.settings.sendaroBot, own(saved, 'sendaroBot'), own(saved, 'chatEvents')),
  music: loadMusic,
  carrouselOverlay: loadTips,
  emoteWall: loadEmoteWall,
  actions: loadActions,
};

function withChimes(name: 'vrChatOverlay' | 'desktopChatOverlay') {
  return (section: Members, saved: unknown) => ({
    ...section,
    chimes: sameRecords(DEFAULTS.settings[name].chimes, own(own(saved, name), 'chimes')),
  });
}

/** The app's replies once named "!play", whatever the streamer called it. */
const withPlay = (reply: unknown) =>
  toText(reply).replace('{command}', '!play').replace('redeem on Twitch:', 'redeem:');

/** Words that nobody changed are today's: only those are known as the app's own, and translated. */
function loadReply(type: string, saved: Members): Members {
  const reply = inBraces(saved, 'template');
  const usual = DEFAULTS.settings.music.chatEvents.types[type]?.template;
  return usual && withPlay(reply.template) === withPlay(usual) ? { ...reply, template: usual } : reply;
}

function loadMusic(section: Members, saved: unknown): Members {
  const chatEvents = membersOf(section.chatEvents);
  const types = Object.entries(membersOf(chatEvents.types)).map(([type, reply]) => [
    type,
    isObject(reply) ? loadReply(type, reply) : reply,
  ]);
  // Requests once came from chat and from a reward, each with a switch of its own.
  const asked = own(own(saved, 'music'), 'requestSource');
  const byReward = asked === 'both' || own(own(saved, 'music'), 'redeemPlayEnabled') === true;
  const requestSource = asked && asked !== 'both' ? asked : byReward ? 'redeem' : 'chat';
  return {
    ...section,
    chatEvents: { ...chatEvents, types: Object.fromEntries(types) },
    requestSource,
    playEnabled: requestSource === 'chat',
    redeemPlayEnabled: requestSource === 'redeem',
  };
}

/** Tips once had one condition each, in two lists beside them. */
function loadTips(section: Members): Members {
  const rules = cleanList('carrouselOverlay', 'tipRules', section.tipRules);
  // A hidden tip may have no condition at all.
  const saysSomething = (rule: unknown) =>
    itemsOf(own(rule, 'terms')).length > 0 || own(rule, 'enabled') === false;
  if (rules.some(saysSomething)) return { ...section, tipRules: rules };
  const [types, args] = [itemsOf(section.tipConditions), itemsOf(section.tipConditionArgs)];
  const tipRules = itemsOf(section.tips).map((_, index) => ({
    op: 'and',
    terms: [{ type: types[index] || 'always', arg: args[index] || '' }],
    enabled: true,
  }));
  return { ...section, tipRules };
}

/** Older versions knew one motion for every mode. It counts where a mode has none of its own. */
function loadEmoteWall(section: Members, saved: unknown): Members {
  const wall = own(saved, 'emoteWall');
  return isObject(wall) ? { ...section, modes: membersOf(wall.modes) } : section;
}

/** A starter action once shipped with a condition that led nowhere, so it greeted a viewer at every message. */
function repairGreeting(step: ActionStep): ActionStep {
  const broken =
    step.type === 'if' &&
    step.left === '{user.var.greeted}' &&
    (step.op || 'eq') === 'eq' &&
    step.right === 'yes' &&
    !step.thenJumpToId &&
    !step.elseJumpToId;
  if (!broken) return step;
  const { thenJumpToId: _nowhere, ...rest } = step;
  return { ...rest, op: 'neq', elseJumpToId: '__end__' };
}

function loadActions(section: Members): Members {
  return {
    ...section,
    items: readActions(section.items).map(item => ({ ...item, events: item.events.map(repairGreeting) })),
    variables: membersOf(section.variables),
    userVariables: membersOf(section.userVariables),
    queues: membersOf(section.queues),
    groupMeta: membersOf(section.groupMeta),
    discord: { webhooks: readWebhooks(own(section.discord, 'webhooks')) },
  };
}

/** A switch that was added later must reach old installs. */
function fillUp(defaults: unknown, saved: unknown): unknown {
  if (isObject(defaults)) return layered(defaults, saved);
  const isMissing = isList(defaults) ? !isList(saved) : saved === undefined || saved === null;
  return isMissing ? structuredClone(defaults) : saved;
}

/** The `settings` of a file: its own values where it has them, and the defaults for the rest. */
export function loadSettings(saved: unknown): Settings {
  const sections = Object.entries(DEFAULTS.settings).map(([name, defaults]) => {
    const section = fillUp(defaults, own(saved, name));
    return [name, RULES[name]?.(section as Members, saved) ?? section];
  });
  // What the defaults don't know belongs to a newer version, which may run again tomorrow.
  return { ...membersOf(saved), ...Object.fromEntries(sections) };
}
