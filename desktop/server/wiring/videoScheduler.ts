/*
 * Wires the video scheduler: an account over a database and a storage, uploads into that storage,
 * and advice from the language model. The routes share these objects. At the start, uploads left
 * unfinished in an earlier run are taken back from the storage, if one is set up.
 */
import type { CreateMessage } from '../../connectors/languageModel.ts';
import { createR2 } from '../../connectors/r2.ts';
import { createSupabase } from '../../connectors/supabase.ts';
import {
  createAccount,
  createAdvice,
  createUnfinishedUploads,
  createUploads,
} from '../../features/videoScheduler/index.ts';
import { mountAdviceRoutes } from '../routes/videoScheduler/advice.ts';
import { mountVideoSchedulerRoutes } from '../routes/videoScheduler/index.ts';
import { mountSchedulerSetUpRoutes } from '../routes/videoScheduler/setUp.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireYoutube } from './youtube.ts';

interface Others {
  youtube: ReturnType<typeof wireYoutube>;
  moderation: { createMessage: CreateMessage };
}

/** Posts for social platforms, which a service outside this system publishes at their time. */
export function wireVideoScheduler(ground: Ground, { youtube, moderation }: Others): Wired {
  const { keeper, shell, store, services, saveSettings, t } = ground;
  const unfinished = createUnfinishedUploads({ keeper });
  const account = createAccount({
    store,
    // Saves through `saveSettings` under the one key `videoScheduler`, rather than writing to the
    // store directly.
    save: videoScheduler => saveSettings({ videoScheduler }),
    connect: {
      database: createSupabase,
      // Each storage gets a log made for its own details. That log belongs to `unfinished`, which
      // is how `start` can later find what was not completed.
      storage: details => createR2(services, details, { log: unfinished.logFor(details) }),
    },
  });
  const uploads = createUploads({ t });
  const advisor = createAdvice({
    keeper,
    createMessage: moderation.createMessage,
    t,
  });
  return {
    routes({ route }) {
      mountVideoSchedulerRoutes(route, { store, account, uploads, t });
      mountSchedulerSetUpRoutes(route, { shell, account, uploads, t });
      // The function is passed on, not a token, so the advice routes ask for one when they need
      // it.
      const youtubeToken = youtube.signIn.getAccessToken;
      mountAdviceRoutes(route, { store, account, advisor, services, youtubeToken, t });
    },
    async start() {
      // `hasStorage` is checked first because the two arguments read the storage's account and the
      // storage itself; without one, the start does nothing.
      if (account.hasStorage()) await unfinished.takeBack(account.storageAccount(), account.storage());
    },
  };
}
