/** The quick-command tiles of the chat windows. */
import { msg } from '../msg.ts';
import { asText, group, isObject, isText, type Kept, list, oneOf, record, text, truthy } from './rules.ts';

/** The layout that new installs start with. A page adds any newer action to a saved layout by itself. */
export const QUICK_COMMAND_DEFAULT_GROUPS = [
  {
    id: 'tts',
    name: msg('TTS'),
    actions: ['aud-everyone', 'aud-followers', 'aud-subs', 'tts-toggle', 'censor-toggle'],
  },
  { id: 'music', name: msg('Music'), actions: ['songs-toggle', 'skip-track'] },
  { id: 'stream', name: msg('Stream'), actions: ['prod-toggle', 'test'] },
  {
    id: 'twitchChat',
    name: msg('Twitch chat'),
    actions: ['tw-clear', 'tw-slow', 'tw-emote', 'tw-follower', 'tw-sub'],
  },
  { id: 'connections', name: msg('Connections'), actions: ['tt-recon', 'kick-recon', 'tt-reset'] },
  { id: 'windows', name: msg('Windows'), actions: ['vr-win', 'vr-dash', 'docks'] },
  { id: 'cleanup', name: msg('Cleanup'), actions: ['clear-chat'] },
];

/**
 * Taken from the default groups, so a new action has to join one of them before `tile` accepts it.
 * An action removed there also drops out of saved layouts when they are next cleaned.
 */
export const QUICK_COMMAND_KNOWN_ACTIONS: ReadonlySet<string> = new Set(
  QUICK_COMMAND_DEFAULT_GROUPS.flatMap(group => group.actions),
);

/** They are kept inside the settings, one for each tile. */
export const QUICK_COMMAND_IMAGE_MAX = 256 * 1024;

const LABEL_PLACEMENTS = ['bottom', 'hidden'] as const;
type LabelPlacement = (typeof LABEL_PLACEMENTS)[number];

/**
 * An unknown action refuses the whole tile; a bad value in another member only falls back.
 */
const tile = record(
  {
    actionId: asText(64),
    hidden: truthy,
    // Empty text becomes null, so "nothing of its own" has a single form.
    label: value => text(40)(value) || null,
    icon: value => text(16)(value) || null,
    // A picture over the limit becomes null instead of being cut, since half a data address shows
    // nothing. The limit counts characters of the address, not bytes of the picture.
    image: value =>
      isText(value) && value.startsWith('data:') && value.length <= QUICK_COMMAND_IMAGE_MAX ? value : null,
    /** None: the layout's own placement. */
    labelPlacement: (value): LabelPlacement | null => LABEL_PLACEMENTS.find(known => known === value) ?? null,
  },
  ({ actionId }) => QUICK_COMMAND_KNOWN_ACTIONS.has(actionId),
);
export type QuickTile = Kept<typeof tile>;

export interface QuickLayout {
  labelPlacement: LabelPlacement;
  categories: { id: string; name: string; tiles: QuickTile[] }[];
}

/**
 * Builds new objects on each call, so a caller may change its layout without touching another's.
 */
export const makeDefaultQuickCommands = (): QuickLayout => ({
  labelPlacement: 'bottom',
  categories: QUICK_COMMAND_DEFAULT_GROUPS.map(({ id, name, actions }) => ({
    id,
    name,
    tiles: actions.map(actionId => ({
      actionId,
      hidden: false,
      label: null,
      icon: null,
      image: null,
      labelPlacement: null,
    })),
  })),
});

/**
 * Refuses what is no object. An object without a list of categories gives a layout with none, not
 * the default groups.
 */
export function sanitizeQuickCommands(value: unknown): QuickLayout | undefined {
  // `group` would read a non-object as an empty one and answer an empty layout, so the refusal has
  // to happen here.
  if (!isObject(value)) return undefined;
  // An action stands once in a layout, at its first place.
  const placed = new Set<string>();
  // `add` answers the set itself, which is truthy, so one expression both tests and marks. The set
  // is shared by all categories of this call: with "skip-track" in the first and third category,
  // only the first keeps it.
  const first = ({ actionId }: QuickTile) => !placed.has(actionId) && Boolean(placed.add(actionId));

  const category = group({ tiles: list(48, tile) });
  // Id and name stand in for each other before the fixed words apply. Repeats are filtered after
  // the cut to 48 tiles, so they count towards it.
  const categories = list(24, sent =>
    isObject(sent)
      ? {
          id: asText(64, 'group')(sent.id || sent.name),
          name: asText(40, 'Group')(sent.name || sent.id),
          tiles: category(sent).tiles.filter(first),
        }
      : undefined,
  );
  return group({ labelPlacement: oneOf(LABEL_PLACEMENTS), categories })(value);
}
