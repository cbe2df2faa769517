/*
 * Builds the starting list of keys from what is set up, in a fixed order with scenes first and
 * actions last. `useDeckList` computes it anew until the streamer has an own list, so it changes
 * along with these facts.
 */
import { isBreakScene } from '#shared/breakScene.ts';
import type { DeckCatalog } from '#shared/contract/deck.ts';
import { deckKeyId } from './keyIds.ts';

/**
 * Limits scenes and actions separately.
 */
const FIRST = 3;

interface Facts {
  catalog: Pick<DeckCatalog, 'scenes' | 'actions'>;
  hasTwitch: boolean;
  hasMusic: boolean;
  /** A phone's picture has no overlay. */
  hasOverlay: boolean;
  /** The app speaks itself. */
  hasOwnVoice: boolean;
}

/** The keys that most streams need, of what the streamer has. */
export function defaultDeckKeys({ catalog, hasTwitch, hasMusic, hasOverlay, hasOwnVoice }: Facts): string[] {
  const { scenes, actions } = catalog;
  // Only the first match is replaced by "brb"; a second break scene stays among the ordinary ones.
  const breakScene = scenes.find(isBreakScene);
  // Gives nothing without Twitch, so each group can keep its place in the list.
  const twitch = (...keys: string[]) => (hasTwitch ? keys : []);
  return [
    ...scenes
      .filter(scene => scene !== breakScene)
      .slice(0, FIRST)
      .map(scene => deckKeyId('scene', { scene })),
    ...(breakScene ? ['brb'] : []),
    ...(scenes.length > 0 ? ['mic'] : []),
    ...twitch('slow', 'emoteonly', 'followersonly', 'subonly', 'shield', 'cleartwitch'),
    ...(hasOverlay && !hasTwitch ? ['clearoverlay'] : []),
    ...(hasOverlay ? ['censor'] : []),
    ...twitch('clip', 'marker'),
    'ttstoggle',
    ...(hasOwnVoice ? ['ttsskip'] : []),
    ...(hasMusic ? ['songskip'] : []),
    ...twitch('poll', 'prediction'),
    ...actions.slice(0, FIRST).map(({ id }) => deckKeyId('action', { action: id })),
  ];
}
