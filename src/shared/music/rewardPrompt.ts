import type { Words } from '../amountWords.ts';
import type { Settings } from '../settings/index.ts';
import { cut } from '../settings/rules.ts';

/** Twitch takes no longer one. */
export const REWARD_PROMPT_MAX = 200;

type ViewerWords = Pick<Words, 't'>;
type Lists = Pick<Settings['music'], 'blockedGenres' | 'blockedArtists' | 'blockedTitleKeywords'>;

/** What stands for a block list in the reward's text. */
const LISTS = {
  '{BlockedGenres}': 'blockedGenres',
  '{BlockedArtists}': 'blockedArtists',
  '{BlockedTitleKeywords}': 'blockedTitleKeywords',
} as const satisfies Record<string, keyof Lists>;

const written = (list: readonly string[], { t }: ViewerWords) =>
  list
    .map(entry => entry.trim())
    .filter(Boolean)
    .join(', ') || t('(none)');

/** The text that viewers read on Twitch: with the block lists as they are now. */
export const expandRewardPrompt = (template: string, lists: Lists, viewerWords: ViewerWords) =>
  cut(
    template.replace(/\{Blocked(?:Genres|Artists|TitleKeywords)\}/g, name =>
      written(lists[LISTS[name as keyof typeof LISTS]], viewerWords),
    ),
    REWARD_PROMPT_MAX,
  );
