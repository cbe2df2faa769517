/** A settings value as reports may see it: a text is only ever compared, and lists are only counted. */
type Leaf = string | number | boolean | null;
/** From a path ("tts.enabled") to its value. */
export type Leaves = Map<string, Leaf>;

const MAX_LEAVES = 20_000;
const MAX_LEVEL = 7;
/** Larger numbers are times in milliseconds. */
const MAX_NUMBER = 1e12;

const SECRET =
  /token|secret|password|passwd|apikey|api_key|cookie|credential|auth|session|oauth|refresh|privatekey|streamkey|accesskey|webhook|key$/i;
/** Keys that change by themselves: positions, times and counters of the app's own. */
const MOVING =
  /^(?:x|y|left|top|right|bottom|edgeX|edgeY|posX|posY|offsetX|offsetY|version)$|^last[A-Z_]|(?:At|Ts)$|^(?:updated|cache|seen)|Cursor$/;
/** Their members are named after viewers, or by the streamer. */
const NAMED_BY_PEOPLE = /^(?:userVoices|userVariables|variables|queues|groupMeta)$/;

/** The settings as one flat map. Secrets, names and what moves by itself are never even read. */
export function flatten(settings: object): Leaves {
  const leaves: Leaves = new Map();

  function walk(branch: object, path: string, level: number) {
    if (leaves.size >= MAX_LEAVES) return;
    for (const [key, value] of Object.entries(branch)) {
      if (SECRET.test(key) || MOVING.test(key) || NAMED_BY_PEOPLE.test(key)) continue;
      const place = path ? `${path}.${key}` : key;
      if (Array.isArray(value)) leaves.set(place, `[list ${value.length}]`);
      else if (typeof value === 'object' && value !== null) {
        if (level < MAX_LEVEL) walk(value, place, level + 1);
      } else if (!(typeof value === 'number' && value > MAX_NUMBER)) leaves.set(place, value ?? null);
    }
  }

  walk(settings, '', 0);
  return leaves;
}
