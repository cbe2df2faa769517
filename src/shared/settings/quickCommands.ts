/** The quick-command tiles of the chat windows. */
import { asText, isObject, type Kept, list, oneOf, record, text, truthy } from './rules.ts';

/** The layout that new installs start with. A page adds any newer action to a saved layout by itself. */
export const QUICK_COMMAND_DEFAULT_GROUPS = [
  {
    id: 'tts',
    name: 'TTS',
    actions: ['aud-everyone', 'aud-followers', 'aud-subs', 'tts-toggle', 'censor-toggle'],
  },
  { id: 'music', name: 'Music', actions: ['songs-toggle', 'skip-track'] },
  { id: 'stream', name: 'Stream', actions: ['prod-toggle', 'test'] },
  {
    id: 'twitchChat',
    name: 'Twitch chat',
    actions: ['tw-clear', 'tw-slow', 'tw-emote', 'tw-follower', 'tw-sub'],
  },
  { id: 'connections', name: 'Connections', actions: ['tt-recon', 'kick-recon', 'tt-reset'] },
  { id: 'windows', name: 'Windows', actions: ['vr-win', 'vr-dash', 'docks'] },
  { id: 'cleanup', name: 'Cleanup', actions: ['clear-chat'] },
];

export const QUICK_COMMAND_KNOWN_ACTIONS: ReadonlySet<string> = new Set(
  QUICK_COMMAND_DEFAULT_GROUPS.flatMap(group => group.actions),
);

/** Larger pictures would make every settings frame heavy. */
const QUICK_COMMAND_IMAGE_MAX = 256 * 1024;

const LABEL_PLACEMENTS = ['bottom', 'hidden'] as const;
type LabelPlacement = (typeof LABEL_PLACEMENTS)[number];

const tile = record(
  {
    actionId: asText(64),
    hidden: truthy,
    label: value => text(40)(value) || null,
    icon: value => text(16)(value) || null,
    image: value => {
      const image = text(QUICK_COMMAND_IMAGE_MAX + 1)(value);
      return image.startsWith('data:') && image.length <= QUICK_COMMAND_IMAGE_MAX ? image : null;
    },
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

export function sanitizeQuickCommands(value: unknown): QuickLayout | undefined {
  if (!isObject(value)) return undefined;
  // An action stands once in a layout, at its first place.
  const placed = new Set<string>();
  const first = ({ actionId }: QuickTile) => !placed.has(actionId) && Boolean(placed.add(actionId));

  return {
    labelPlacement: oneOf(LABEL_PLACEMENTS)(value.labelPlacement),
    categories: list(24, category =>
      isObject(category)
        ? {
            id: asText(64, 'group')(category.id || category.name),
            name: asText(40, 'Group')(category.name || category.id),
            tiles: list(48, tile)(category.tiles).filter(first),
          }
        : undefined,
    )(value.categories),
  };
}
