import { CHAT_SETTING_GROUPS } from '#shared/chatSettingGroups.ts';
import type { ShareType } from '#shared/contract/share.ts';
import type { Action } from '#shared/settings/actions.ts';
import {
  isObject,
  isTooDeep,
  itemsOf,
  list,
  type Members,
  membersOf,
  own,
  type Rule,
  toText,
  whole,
} from '#shared/settings/rules.ts';
import { section } from '#shared/settings/schema.ts';
import { backup } from '../../store/index.ts';

const PREFIX = 'SND1:';

/** What a theme carries: the look of the chat overlay, and nothing that switches or connects. */
const { look, layout, type, animation } = CHAT_SETTING_GROUPS;
const THEME_KEYS = [...new Set([...look, ...layout, ...type, ...animation])];

/** A code survives every chat program: it has no blanks and nothing that would be formatted. */
export const writeCode = (type: ShareType, name: string, data: object) =>
  PREFIX + Buffer.from(JSON.stringify({ v: 1, type, name, data })).toString('base64url');

/** Throws what is wrong with it. */
export function readCode(code: string) {
  const text = code.trim();
  if (!text.startsWith(PREFIX)) throw new Error('not a Sendaro share code');
  const shared: unknown = JSON.parse(Buffer.from(text.slice(PREFIX.length), 'base64url').toString());
  const type = toText(own(shared, 'type'));
  const data = own(shared, 'data');
  if (own(shared, 'v') !== 1 || !type || !isObject(data) || isTooDeep(data)) {
    throw new Error('malformed share code');
  }
  return { type, name: toText(own(shared, 'name')), data };
}

export const themeOf = (settings: unknown): Members =>
  Object.fromEntries(
    THEME_KEYS.map(key => [key, own(settings, key)]).filter(([, value]) => value !== undefined),
  );

/** Codes are made for posting: whoever reads one must not be able to start the action on this PC, or ask as its owner. */
export function sharedAction({ id: _, ...action }: Action) {
  return backup.stripSecrets({ ...action, events: itemsOf(action.events).filter(isObject) });
}

const MOST = 1000;
const duration = whole(0, Number.MAX_SAFE_INTEGER, 0);
const readTrigger = section({
  id: '',
  type: '',
  params: membersOf,
  user: '',
  permission: '',
  cooldownMs: duration,
  userCooldownMs: duration,
  onCooldown: '',
  cooldownReplyText: '',
});
const readStep: Rule<Members | undefined> = step => (isObject(step) ? step : undefined);
const readAction = section({
  description: '',
  triggers: list(MOST, readTrigger),
  events: list(MOST, readStep),
  queue: '',
  cooldownMs: duration,
  userCooldownMs: duration,
  group: '',
  tags: [''],
});

/**
 * Only what an action may hold, in the form that the engine and the editor rely on. Whoever shared it can't start it
 * here: until the editor makes a secret for its links, nobody can.
 */
export function actionOf(data: Members) {
  const { triggers = [], events = [], ...action } = { ...readAction(backup.stripSecrets(data)) };
  return { ...action, triggers, events, enabled: data.enabled !== false };
}
