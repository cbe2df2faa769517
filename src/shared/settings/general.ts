/** The app itself: languages, live mode, news, Home, notices. */
import { defaults } from '../notifyKinds.ts';
import { isText, list, mapOf } from './rules.ts';

/** Grows with every version. An id that finds no room would be news again at each start. */
const newsIds = list<string | undefined>(5000, value => (isText(value) ? value : undefined));

export const general = {
  /** "auto" follows the computer. */
  language: 'auto',
  /** "app" is the same as the app; a language code follows the viewers instead. */
  overlayLanguage: 'app',
  /** When private details are hidden in the app: "live", "always" or "off". */
  streamerMode: 'live',
  customSwatches: [] as string[],
  /** Live mode: every test that would reach the stream is refused. */
  productionMode: true,
  /** Still set at the next start when the app closed in the middle of the setup's one test message. */
  setupTestUnlock: false,
  newsOpened: newsIds,
  newsDismissed: newsIds,
  /** "entry id@time" per entry that was shown. */
  newsSeen: newsIds,
  /** Counts every entry there is as seen at the first load. */
  newsFresh: true,
  shareUsageReports: true,
};

export const homeDashboard = {
  /** By panel; a panel that isn't named is shown. */
  panels: mapOf(100, Boolean),
  order: [] as string[],
  deck: [] as string[],
  deckCustom: false,
  /** Stream Deck keys by catalog id, their settings after a "?". */
  keys: [] as string[],
  keysCustom: false,
};

export const streamDeck = { theme: 'prism' };

/** Which notices reach this PC: as a pop-up of the system, and in the bell. */
export const notify = defaults();
