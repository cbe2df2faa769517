/*
 * Turns label templates into the text shown on stream. `LABEL_KINDS` is the one source: the key
 * type, default templates, counter set and lower-case index are all derived from it when the
 * module loads. `fillLabelTemplate` finds tokens through that index and hands timer tokens to
 * `timerText`, which chooses a timer and formats what is left of it. `suggestLabelKeys` applies
 * the same matching rules to report tokens that stay as typed, so a change to the token syntax has
 * to be made in both.
 */
import { countdownTime } from './clockTime.ts';
import { msg } from './msg.ts';

interface LabelKind {
  key: string;
  name: string;
  template: string;
  /** The same with a note for translators, where two kinds read alike in English. */
  noted?: string;
  /** Shown until the streamer hides it. */
  shown?: boolean;
  /** Reads 0 while nothing was counted. */
  counter?: boolean;
}

/**
 * `as const` keeps each key as a literal type for `LabelKey`, while `satisfies` still checks the
 * rows. Their order carries over to `LABEL_KEYS`, where it settles ties between suggestions.
 */
export const LABEL_KINDS = [
  { key: 'latestFollow', name: msg('Latest follow'), template: msg('Latest follow: {value}'), shown: true },
  { key: 'latestSub', name: msg('Latest sub'), template: msg('Latest sub: {value}'), shown: true },
  {
    key: 'latestGift',
    name: msg('Latest gift subs'),
    template: 'Latest gift: {value}',
    noted: msg('Latest gift: {value} [subs]'),
    shown: true,
  },
  { key: 'latestCheer', name: msg('Latest cheer'), template: msg('Latest cheer: {value}'), shown: true },
  { key: 'latestRaid', name: msg('Latest raid'), template: msg('Latest raid: {value}'), shown: true },
  { key: 'latestDonation', name: msg('Latest tip'), template: msg('Latest tip: {value}'), shown: true },
  {
    key: 'sessionTopCheer',
    name: msg('Top cheer (session)'),
    template: msg('Top cheer: {value}'),
    shown: true,
  },
  {
    key: 'latestTiktokGift',
    name: msg('Latest TikTok or YouTube gift'),
    template: msg('Latest gift: {value}'),
  },
  {
    key: 'sessionFollows',
    name: msg('Follows this stream'),
    template: msg('Follows today: {value}'),
    counter: true,
  },
  { key: 'sessionSubs', name: msg('Subs this stream'), template: msg('Subs today: {value}'), counter: true },
  { key: 'sessionBits', name: msg('Bits this stream'), template: msg('Bits today: {value}'), counter: true },
  {
    key: 'sessionGiftCoins',
    name: msg('TikTok coins this stream'),
    template: msg('Coins today: {value}'),
    counter: true,
  },
  { key: 'sessionTopDonation', name: msg('Top tip (session)'), template: msg('Top tip: {value}') },
  { key: 'latestMember', name: msg('Latest YouTube member'), template: msg('Latest member: {value}') },
  { key: 'latestSuperchat', name: msg('Latest Super Chat'), template: msg('Latest Super Chat: {value}') },
  {
    key: 'sessionTipCount',
    name: msg('Tips this stream'),
    template: msg('Tips today: {value}'),
    counter: true,
  },
  { key: 'timer', name: msg('Countdown timer'), template: msg('Timer: {value}') },
] as const satisfies readonly LabelKind[];

export type LabelKey = (typeof LABEL_KINDS)[number]['key'];

/**
 * The literal row types lack optional fields such as `counter` where a row leaves them out; this
 * wider view makes them readable on every row.
 */
const kinds: readonly (LabelKind & { key: LabelKey })[] = LABEL_KINDS;
const table = <Value>(read: (kind: LabelKind) => Value) =>
  Object.fromEntries(kinds.map(kind => [kind.key, read(kind)])) as Record<LabelKey, Value>;

/** The usual words of a label, as their translation is looked up. */
export const usualLabel = ({ noted, template }: LabelKind) => noted ?? template;

export const LABEL_KEYS: readonly LabelKey[] = kinds.map(({ key }) => key);
export const LABEL_TEMPLATES = table(({ template }) => template);
export const LABEL_SHOWN = table(({ shown = false }) => shown);
export const COUNTER_LABELS: ReadonlySet<string> = new Set(
  kinds.filter(({ counter }) => counter).map(({ key }) => key),
);

export const MAX_CUSTOM_LABELS = 20;
export const MAX_LABEL_TEXT = 200;
export const CUSTOM_LABEL_PREFIX = 'custom-';

interface LabelTimer {
  name?: string;
  state: string;
  /** Read while it runs. */
  endsAt?: number | null;
  /** Read while it doesn't. */
  remainingMs?: number | null;
}

/**
 * Lets `{LATESTSUB}` find `latestSub`. Being a Map, it has no inherited members for a token such
 * as `{constructor}` to hit.
 */
const keyByLowerCase = new Map<string, LabelKey>(LABEL_KEYS.map(key => [key.toLowerCase(), key]));
const asText = (value: unknown) => (value === null || value === undefined ? '' : String(value));

export function labelWithPrefix(prefix: string, value: unknown): string {
  // Blanks at the end go first, so that "Goal! " is seen to end in a mark and gets no colon. A
  // prefix of blanks alone leaves just the value.
  const start = prefix.trimEnd();
  if (!start) return asText(value);
  return `${start}${/[:!?-]$/.test(start) ? '' : ':'} ${asText(value)}`;
}

/** The timer of that name; without a name the first that runs, else the first that was paused, else the first. */
function chooseTimer(timers: unknown, name: string): LabelTimer | undefined {
  const list: LabelTimer[] = Array.isArray(timers) ? timers : [];
  const plain = (text: unknown) => asText(text).trim().toLowerCase();
  const wanted = plain(name);
  // A name that matches no timer gives undefined instead of falling back to another timer, so a
  // label never shows the wrong countdown.
  if (wanted) return list.find(timer => plain(timer.name) === wanted);
  const first = (wanted: string) => list.find(({ state }) => state === wanted);
  return first('running') ?? first('paused') ?? list[0];
}

/** `clockOffset` is the server's clock minus the page's. */
export function timerText(timers: unknown, name = '', clockOffset = 0, now = Date.now()): string {
  const timer = chooseTimer(timers, name);
  if (!timer) return '';
  // A running timer is measured from its end against the server's time: with `endsAt` 300,000 ms
  // past `now` and an offset of 60,000, 240,000 are left. Any other state reads the stored
  // remainder.
  const left =
    timer.state === 'running' ? Number(timer.endsAt) - (now + clockOffset) : Number(timer.remainingMs);
  return countdownTime(left);
}

export const hasTimerToken = (template: string) => /\{timer(:[^}]*)?\}/i.test(template);

/** What is no label stays as the streamer typed it. */
export function fillLabelTemplate(
  template: string,
  values: Readonly<Record<string, unknown>> = {},
  timers: unknown = [],
  clockOffset = 0,
  now = Date.now(),
): string {
  // Values come in through a callback, so "$&" in a viewer's name stays text, and one pass means
  // that a name like "{timer}" isn't filled in turn. Blanks are tidied last, because an empty
  // value leaves some behind: "Latest follow: " loses its end.
  return template
    .replace(/\{([a-z]+)(?::([^}]*))?\}/gi, (typed, word: string, argument?: string) => {
      // Has to come before the key lookup, since `timer` is a key of the table too but takes its
      // text from the timers, not from `values`.
      if (word.toLowerCase() === 'timer') return timerText(timers, argument, clockOffset, now);
      const key = keyByLowerCase.get(word.toLowerCase());
      // Only timers take an argument, so `{latestSub:x}` stays visible as typed, which shows the
      // streamer the mistake.
      if (!key || argument !== undefined) return typed;
      return asText(values[key] ?? (COUNTER_LABELS.has(key) ? 0 : '')).trim();
    })
    .replace(/\s{2,}/g, ' ')
    .trim();
}

/** How many letters must be added, dropped or changed to make one word of the other. */
function distance(a: string, b: string) {
  // Only the previous row of the edit table is kept. The first one says that an empty word needs
  // `column` added letters to become the first `column` letters of `b`.
  let row = Array.from({ length: b.length + 1 }, (_, column) => column);
  for (let line = 1; line <= a.length; line++) {
    const next = [line];
    for (let column = 1; column <= b.length; column++) {
      const same = a[line - 1] === b[column - 1];
      // The cheapest of dropping a letter of `a`, adding one of `b`, or going on from both shorter
      // words, which is free where the letters agree. "latest_follow" reaches "latestfollow" at a
      // cost of 1, for the dropped underscore.
      next[column] = Math.min(row[column]! + 1, next[column - 1]! + 1, row[column - 1]! + (same ? 0 : 1));
    }
    row = next;
  }
  return row[b.length]!;
}

function nearestKey(word: string) {
  let nearest = '';
  // At most three edits count as near. The strict comparison below keeps the earlier key when two
  // are equally far.
  let least = 4;
  for (const key of LABEL_KEYS) {
    const far = distance(word, key.toLowerCase());
    if (far < least) [nearest, least] = [key, far];
  }
  return nearest;
}

/** The tokens that `fillLabelTemplate` would leave as typed, each with the label that was probably meant. */
export function suggestLabelKeys(template: string): { typed: string; suggest: string }[] {
  const found = new Map<string, string>();
  for (const [typed, inner = ''] of template.matchAll(/\{([^{}]*)\}/g)) {
    // Splits at the first colon only: "latestCheer:x" gives "latestCheer" and "x". Without a colon
    // `argument` is undefined, while "latestCheer:" gives an empty one, which still counts as an
    // argument.
    const [written = '', argument] = inner.split(/:(.*)/s);
    const word = written.trim().toLowerCase();
    // Blanks inside the braces prevent filling, so `{ latestSub }` is reported although its
    // trimmed word is a key; a difference in case alone isn't.
    const filled = argument === undefined && written === written.trim() && keyByLowerCase.has(word);
    if (word === 'timer' || filled || found.has(typed)) continue;
    const key = nearestKey(word);
    found.set(typed, key && `{${key}}`);
  }
  return [...found].map(([typed, suggest]) => ({ typed, suggest }));
}
