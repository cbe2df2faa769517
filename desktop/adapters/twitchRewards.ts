import type { RewardFields } from '#shared/contract/twitch.ts';
import { clamp, cut, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Helix } from '../connectors/twitchAuth.ts';
import type { Store } from '../store/index.ts';
import { REWARDS, TwitchRefusal } from './twitchActions/index.ts';

const TITLE_MAX = 45;
const PROMPT_MAX = 200;
const COST_MAX = 1_000_000;

interface Deps {
  store: Pick<Store, 'twitchAuth'>;
  /** Of the key in use. */
  clientId: () => string;
  helix: Helix;
}

/** Where Twitch keeps the rewards of a channel, or one of them. */
export const rewardPath = (userId: string, query: Record<string, string> = {}) =>
  `${REWARDS}?${new URLSearchParams({ broadcaster_id: userId, ...query })}`;

/** Makes and changes channel-point rewards as the streamer. Whatever isn't a success throws. */
export const createHelixReward =
  ({ store, clientId, helix }: Deps) =>
  async (method: string, path: string, json?: object): Promise<unknown> => {
    const { tokens, user } = store.twitchAuth;
    if (!tokens?.access_token || !user?.user_id) throw new Error('Twitch not connected');
    const { status, body } = await helix(clientId(), tokens.access_token, path, { method, json });
    if (status < 200 || status > 299) {
      const why = toText(own(body, 'message')) || toText(own(body, 'error')) || JSON.stringify(body ?? {});
      throw new TwitchRefusal(`Twitch ${method} ${path} failed: ${status} ${why}`, status, body);
    }
    return body;
  };
export type HelixReward = ReturnType<typeof createHelixReward>;

/** "#RRGGBB" in upper case, the only form that Twitch takes. Null for a blank or anything else. */
export function normalizeHex(value: unknown): string | null {
  const digits = toText(value).trim().replace(/^#/, '');
  const wide = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const plain = wide.length === 8 ? wide.slice(0, 6) : wide;
  return /^[0-9a-f]{6}$/i.test(plain) ? `#${plain.toUpperCase()}` : null;
}

/** Twitch wants a switch and a value for each limit, and refuses an "on" without a value of at least 1. */
function limit(value: unknown, onOff: string, name: string) {
  if (value === undefined || value === null || value === '') return {};
  const most = Math.floor(toNumber(value));
  return most >= 0 ? { [onOff]: most > 0, [name]: Math.max(1, most) } : {};
}

const limits = (sent: Sent) => ({
  ...limit(sent.maxPerStream, 'is_max_per_stream_enabled', 'max_per_stream'),
  ...limit(sent.maxPerUserPerStream, 'is_max_per_user_per_stream_enabled', 'max_per_user_per_stream'),
  ...limit(sent.globalCooldownSec, 'is_global_cooldown_enabled', 'global_cooldown_seconds'),
});

type Sent = { [Field in keyof RewardFields]?: unknown } & { isEnabled?: unknown; isPaused?: unknown };

const titleOf = (value: unknown) => cut(toText(value).trim(), TITLE_MAX);
const costOf = (value: unknown, otherwise: number) =>
  Math.floor(clamp(toNumber(value) || otherwise, 1, COST_MAX));

/** A new reward as Twitch wants it. */
export function newReward(sent: Sent) {
  const color = normalizeHex(sent.backgroundColor);
  return {
    title: titleOf(sent.title || 'Untitled reward'),
    cost: costOf(sent.cost, 100),
    prompt: cut(toText(sent.prompt), PROMPT_MAX),
    ...(color && { background_color: color }),
    is_user_input_required: Boolean(sent.requireInput),
    // Only what waits in the queue can be refunded.
    should_redemptions_skip_request_queue: Boolean(sent.skipQueue),
    is_enabled: true,
    ...limits(sent),
  };
}

/** Only what was sent. */
export function rewardChange(sent: Sent) {
  const color = normalizeHex(sent.backgroundColor);
  const readers: [field: keyof Sent, read: (value: unknown) => object][] = [
    ['title', value => ({ title: titleOf(value) })],
    ['cost', value => ({ cost: costOf(value, 1) })],
    ['prompt', value => ({ prompt: cut(toText(value), PROMPT_MAX) })],
    ['requireInput', value => ({ is_user_input_required: Boolean(value) })],
    ['skipQueue', value => ({ should_redemptions_skip_request_queue: Boolean(value) })],
    ['isEnabled', value => ({ is_enabled: Boolean(value) })],
    ['isPaused', value => ({ is_paused: Boolean(value) })],
  ];
  return Object.assign(
    {},
    ...readers.filter(([field]) => Object.hasOwn(sent, field)).map(([field, read]) => read(sent[field])),
    color && { background_color: color },
    limits(sent),
  ) as object;
}
