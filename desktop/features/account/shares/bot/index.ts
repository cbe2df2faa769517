/*
 * Joins the three parts of the bot's share, which are settings, quotes and points, and passes the
 * link's events on to them. All three get the same job list and the same agreement, so what they
 * last settled with the account lies in one file. Opening the link brings all of them up to date,
 * a change told by the account only the part it names.
 */
import type { SettingsPatch } from '#shared/settings/index.ts';
import { membersOf, own } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../../connectors/cloudLink/index.ts';
import { createJobs } from '../../../../lib/inTurn.ts';
import type { Keeper } from '../../../../lib/keeper.ts';
import type { Store } from '../../../../store/index.ts';
import { createAgreement } from '../agreement.ts';
import type { FirstMeeting } from '../firstMeeting.ts';
import { createBotPoints, type PointBook } from './points.ts';
import { createBotQuotes, type QuoteBook } from './quotes.ts';
import { createBotSettings } from './settings.ts';
import { START } from './state.ts';

interface Deps {
  cloud: CloudLink;
  store: Store;
  keeper: Keeper;
  meeting: FirstMeeting;
  /** The bot's own data. */
  data: QuoteBook & PointBook;
  onWatchedElsewhere: (login: string, seconds: number) => void;
  allowEdits: () => boolean;
  saveSettings: (patch: SettingsPatch) => void;
}

/** Keeps the chat bot in step with the one copy that the streamer's account has of it. */
export function createBotShare({
  cloud,
  store,
  keeper,
  meeting,
  data,
  onWatchedElsewhere,
  allowEdits,
  saveSettings,
}: Deps) {
  const jobs = createJobs('botShare');
  const agreement = createAgreement({
    keeper,
    name: 'bot-share.json',
    area: 'botShare',
    // The same object each time. The agreement replaces its state by a spread copy and doesn't
    // write into this one.
    start: () => START,
    account: cloud.account,
  });
  const settings = createBotSettings({
    cloud,
    store,
    agreement,
    meeting,
    jobs,
    allowEdits,
    saveSettings,
  });
  // Sets itself as the remote of the quote book right here, so quotes added before the link opens
  // already pass through it and are remembered for the next merge.
  const quotes = createBotQuotes({ cloud, quotes: data, agreement, jobs });
  const points = createBotPoints({
    cloud,
    points: data,
    // A function, so that the platform is chosen from the settings as they are at each exchange.
    settings: () => store.settings.sendaroBot,
    onWatchedElsewhere,
    older: { read: () => membersOf(agreement.now()), keep: agreement.change },
    jobs,
  });

  return {
    /** The link to the account is open. */
    async onOpen() {
      // Quotes are merged and not just pulled, which also settles a first meeting. If one part
      // fails, onOpen rejects at once, but the others run on.
      await Promise.all([settings.pull(), quotes.merge(), points.sync()]);
    },
    // A change that names none of the three does nothing.
    async onSync(change: unknown) {
      const what = own(change, 'what');
      if (what === 'bot') await settings.pull();
      else if (what === 'quotes') await quotes.pull();
      else if (what === 'points') await points.sync();
    },
    stop() {
      settings.stop();
      quotes.stop();
      points.stop();
    },
  };
}
