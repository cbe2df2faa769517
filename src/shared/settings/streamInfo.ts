import { asText, everyPlatform, isObject, type Kept, list, mapOf, record } from './rules.ts';
import { section } from './schema.ts';

/** A platform's own title and category. */
type OwnInfo = { title: string; category: string };

function sanitizeStreamInfoOverrides(value: unknown): Partial<Record<string, OwnInfo>> {
  if (!isObject(value)) return {};
  const own = ['twitch', 'youtube', 'kick'].map(platform => [platform, ownInfo(value[platform])] as const);
  return Object.fromEntries(own.filter(([, info]) => info));
}

const ownInfo = record({ title: asText(140), category: asText(100) }, ({ title, category }) =>
  Boolean(title || category),
);

const preset = record(
  {
    id: asText(64),
    name: asText(80, 'Preset'),
    title: asText(140),
    category: asText(100),
    /** Left out, they stay as they are on each platform. */
    tags: value => list(Number.POSITIVE_INFINITY, asText(25))(value)?.filter(Boolean).slice(0, 10),
    overrides: sanitizeStreamInfoOverrides,
  },
  ({ id }) => id !== '',
);
export type StreamInfoPreset = Kept<typeof preset>;

export const sanitizeStreamInfoPresets = list(50, preset);

export const streamInfo = section({
  presets: sanitizeStreamInfoPresets,
  /** Platforms whose title and category the editor changes. */
  applyTo: { ...everyPlatform(false), twitch: true },
  /** Platforms with a title and category of their own. */
  custom: everyPlatform(false),
  /** Which category; empty while such a platform follows the shared one. Those of older versions aren't known. */
  ownCategory: mapOf(10, asText(100)),
});
