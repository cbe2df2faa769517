import type { GiveawayRules } from '#shared/contract/bot.ts';
import {
  asNumber,
  group,
  type Kept,
  list,
  membersOf,
  oneOf,
  own,
  record,
  type Switches,
  text,
  toNumber,
  trimmed,
  truthy,
} from '#shared/settings/rules.ts';

export const MAX_ENTRIES = 50_000;

const PLATFORM = /^[a-z][a-z0-9_]{0,31}$/;

/** Null when every platform may enter. */
function platforms(value: unknown): Switches | null {
  const named = Object.entries(membersOf(value)).filter(([platform]) => PLATFORM.test(platform));
  return named.some(([, on]) => on === false)
    ? Object.fromEntries(named.map(([platform, on]) => [platform, on !== false]))
    : null;
}
export const readRules = group({ who: oneOf(['everyone', 'subs']), platforms }) as (
  value: unknown,
) => GiveawayRules;

/** How many chances a subscriber has. */
export const readSubLuck = asNumber(1, 10, 1);
export const readKeyword = trimmed(60);

const entry = record(
  { login: text(200), platform: text(200), name: text(200), sub: truthy },
  ({ login, platform }) => login !== '' && platform !== '',
);
/** An entrant, or a winner. */
export type GiveawayEntry = Kept<typeof entry>;

/** The same name on two platforms is two people. */
export const keyOf = ({ platform, login }: Pick<GiveawayEntry, 'platform' | 'login'>) =>
  `${platform}:${login}`;

const entries = list(MAX_ENTRIES, entry);
const named = (value: unknown) =>
  (entries(value) ?? []).map(one => ({ ...one, name: one.name || one.login }));

export interface Giveaway {
  open: boolean;
  /** As the streamer typed it. */
  keyword: string;
  subLuck: number;
  rules: GiveawayRules;
  openedAt: number;
  /** By their key, in the order of their first entry. */
  entries: Map<string, GiveawayEntry>;
  winners: GiveawayEntry[];
  /** Who typed the keyword and may not enter. */
  notEligible: Set<string>;
  /** It was there before the app was restarted. */
  restored: boolean;
}

/** One that was saved, or a new one. */
export function readGiveaway(saved: unknown): Giveaway {
  const open = own(saved, 'open') === true;
  const entrants = named(own(saved, 'entries'));
  return {
    open,
    keyword: readKeyword(own(saved, 'keyword')),
    subLuck: readSubLuck(own(saved, 'subLuck')),
    rules: readRules(own(saved, 'rules')),
    openedAt: toNumber(own(saved, 'openedAt')) || 0,
    entries: new Map(entrants.map(one => [keyOf(one), one])),
    winners: named(own(saved, 'winners')),
    notEligible: new Set(),
    restored: open || entrants.length > 0,
  };
}
