const SETTLE_MS = 4000;
export const PER_MIN = 40;

/** What `flatten` gives. */
type Leaves = ReadonlyMap<string, unknown>;

interface Change {
  path: string;
  from: unknown;
  to: unknown;
}

/** Under these keys a text is the streamer's own words, or names something of theirs. */
const PERSONAL =
  /name|title|text|message|msg|prompt|label|channel|user|login|handle|url|path|folder|file|email|template|command|phrase|word|description|note|reply|response|greeting|font|color|colour|image|sound|voice|host|room|allowed|instruction|replacement|trigger/i;
const AN_ID = /(?:Id|ID|Ids|IDs)$/;
const CAPITALS = /^(?:tts|vr|obs|url|id|ui|ai|irl|rtmp|srt|fps|hud)$/i;

const isChoice = (value: unknown) => typeof value === 'string' && /^[a-z][\w-]{0,23}$/.test(value);

const listLength = (value: unknown) => {
  const [, length] = /^\[list (\d+)\]$/.exec(typeof value === 'string' ? value : '') ?? [];
  return length === undefined ? null : Number(length);
};

function changes(before: Leaves, after: Leaves): Change[] {
  const changed = [...after]
    .filter(([path, to]) => !before.has(path) || before.get(path) !== to)
    .map(([path, to]) => ({ path, from: before.get(path), to }));
  // A list or switch that went away says nothing.
  const gone = [...before]
    .filter(([path, from]) => !after.has(path) && typeof from !== 'boolean' && listLength(from) === null)
    .map(([path, from]) => ({ path, from, to: undefined }));
  return [...changed, ...gone];
}

function describeList(before: number | null, now: number) {
  if (before === null) return now === 1 ? '1 item' : `${now} items`;
  if (before === now) return 'list changed';
  return before < now ? `added ${now - before} (now ${now})` : `removed ${before - now} (now ${now})`;
}

/** How a setting changed: a switch, a number, a choice from a short list; never what was typed. */
function describe(path: string, from: unknown, to: unknown): string {
  if (typeof to === 'boolean') return to ? 'turned on' : 'turned off';
  const length = listLength(to);
  if (length !== null) return describeList(listLength(from), length);
  if (typeof to === 'number') return typeof from === 'number' ? `${from} → ${to}` : String(to);
  if (to === undefined || to === null || to === '') return 'cleared';
  const key = path.split('.').at(-1) ?? '';
  const open = !PERSONAL.test(key) && !AN_ID.test(key);
  if (open && isChoice(to) && (!from || isChoice(from))) return from ? `${from} → ${to}` : String(to);
  return 'changed';
}

const wordsOf = (key: string) =>
  key
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .split(/[ _-]+/)
    .filter(Boolean)
    .map((word, i) => {
      if (CAPITALS.test(word)) return word.toUpperCase();
      return i === 0 ? word.charAt(0).toUpperCase() + word.slice(1) : word.toLowerCase();
    })
    .join(' ');

/** "chatOverlay.fontSize" reads "Chat overlay › Font size". */
const labelOf = (path: string) => path.split('.').map(wordsOf).join(' › ');

interface Deps {
  send: (event: { path: string; label: string; detail: string }) => void;
}

/**
 * Settings pages save at every keystroke and slider step. A change is told once the setting has been left
 * alone, as one step from where it started to where it ended.
 */
export function createSettingsReporter({ send }: Deps) {
  const pending = new Map<string, { from: unknown; to: unknown; at: number }>();
  let timer: NodeJS.Timeout | null = null;
  let minute = 0;
  let sent = 0;
  let held = 0;

  function tell(label: string, detail: string) {
    try {
      send({ path: 'settings', label, detail });
    } catch {}
  }

  function tellWithinLimit(label: string, detail: string) {
    const now = Math.floor(Date.now() / 60_000);
    if (now !== minute) {
      if (held > 0) tell('More settings changed', `${held} more`);
      minute = now;
      sent = 0;
      held = 0;
    }
    if (sent < PER_MIN) {
      sent++;
      tell(label, detail);
    } else held++;
  }

  function settle(quietMs: number) {
    if (timer) clearTimeout(timer);
    timer = null;
    const now = Date.now();
    for (const [path, { from, to, at }] of [...pending]) {
      if (now - at < quietMs) continue;
      pending.delete(path);
      if (from !== to) tellWithinLimit(labelOf(path), describe(path, from, to));
    }
    if (pending.size > 0) timer = setTimeout(settle, SETTLE_MS, SETTLE_MS).unref();
  }

  return {
    saved(before: Leaves, after: Leaves) {
      const at = Date.now();
      for (const { path, from, to } of changes(before, after)) {
        const started = pending.get(path);
        pending.set(path, { from: started ? started.from : from, to, at });
      }
      settle(SETTLE_MS);
    },
    /** Tells everything that waits: the app is about to quit. */
    flush: () => settle(0),
    pending: () => new Map(pending),
  };
}
