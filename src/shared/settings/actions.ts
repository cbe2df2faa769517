/** The action engine's records. What a step holds depends on its type, so steps are checked when they run. */
import {
  isObject,
  isText,
  itemsOf,
  type Members,
  notFalse,
  type Rule,
  strict,
  toText,
  truthy,
} from './rules.ts';
import { section } from './schema.ts';

export interface ActionTrigger {
  id: string;
  type: string;
  params: Members;
  /** Only these viewers; empty or "any" means everybody. */
  user?: string;
  permission?: string;
  cooldownMs?: number;
  userCooldownMs?: number;
  onCooldown?: string;
  cooldownReplyText?: string;
}

/** A step's own fields stand beside its type. */
export interface ActionStep {
  id: string;
  type: string;
  /** Stands for a step that only another PC of the streamer has. */
  pcOnly?: boolean;
  [field: string]: unknown;
}

export interface Action {
  id: string;
  name: string;
  description?: string;
  enabled?: boolean;
  triggers: ActionTrigger[];
  events: ActionStep[];
  /** Actions of one queue run one after the other; empty or "concurrent" runs at once. */
  queue?: string;
  cooldownMs?: number;
  userCooldownMs?: number;
  group?: string;
  tags?: string[];
}

export interface DiscordWebhook {
  id: string;
  name: string;
  /** A secret: whoever has it may post. */
  url: string;
}

/** What comes from a backup without secrets, or from another PC, has a name and no link. */
export const readWebhooks = (webhooks: unknown): DiscordWebhook[] =>
  itemsOf(webhooks)
    .filter(isObject)
    .map(webhook => ({
      ...webhook,
      id: toText(webhook.id),
      name: toText(webhook.name),
      url: toText(webhook.url),
    }));
const map =
  <T>(): Rule<Record<string, T>> =>
  value =>
    isObject(value) ? (value as Record<string, T>) : {};
/** A program or service that actions talk to. */
const link = <T extends object>(defaults: T) =>
  strict<Partial<T>, T>(value => (isObject(value) ? { ...value } : {}) as Partial<T>, defaults);

/** Whatever reads an action goes by the types of its parts: one without would hold up all actions. */
const typed = (parts: unknown) => itemsOf(parts).filter(part => isObject(part) && isText(part.type));
export const readActions: Rule<Action[]> = value =>
  itemsOf(value)
    .filter(isObject)
    .map(item => ({ ...item, triggers: typed(item.triggers), events: typed(item.events) }) as Action);

export const actions = section({
  enabled: notFalse,
  items: readActions,
  variables: map<unknown>(),
  /** By viewer, then by name. */
  userVariables: map<Members>(),
  queues: map<unknown>(),
  groupMeta: map<{ icon?: string; color?: string }>(),
  obs: link({ enabled: false, host: '127.0.0.1', port: 4455, password: '' }),
  discord: (value: unknown): { webhooks: DiscordWebhook[] } => ({
    webhooks: readWebhooks(isObject(value) ? value.webhooks : undefined),
  }),
  vrchat: link({
    username: '',
    password: '',
    contactEmail: '',
    authCookie: '',
    twoFactorAuthCookie: '',
    userId: '',
    displayName: '',
  }),
  /** The older webhook triggers have become actions. */
  migratedFromLegacyTriggers: truthy,
});
