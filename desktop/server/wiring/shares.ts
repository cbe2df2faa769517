/*
 * Wires the shares that keep the bot, the commands page, the stream info and the overlays in step
 * with the account. The bot and overlay shares are given the same first meeting and the same
 * allowEdits check. Stream info set on this PC goes out when the hub tells of it, and the routes
 * get all the shares. A settings listener syncs the bot and the overlays once edits become
 * allowed.
 */
import { basename } from 'node:path';
import { SITE_HOST } from '#shared/site.ts';
import { createBotShare } from '../../features/account/shares/bot/index.ts';
import { createCommandsPageShare } from '../../features/account/shares/commandsPage.ts';
import { createFirstMeeting } from '../../features/account/shares/firstMeeting.ts';
import { createOverlayShare } from '../../features/account/shares/overlays/index.ts';
import { createTake } from '../../features/account/shares/overlays/take.ts';
import { createStreamInfoShare } from '../../features/account/shares/streamInfo.ts';
import { keepSettings, stamp } from '../../store/index.ts';
import { mountAccountShareRoutes } from '../routes/accountShares.ts';
import type { wireBot } from './bot.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireStreamInfo } from './streamInfo.ts';
import type { wireWidgets } from './widgets.ts';

const TOO_BIG = 'overlay:too-big';

interface Others {
  bot: ReturnType<typeof wireBot>;
  streamInfo: ReturnType<typeof wireStreamInfo>;
  widgets: ReturnType<typeof wireWidgets>;
}

/** What the streamer's account keeps in step between the website and every PC. */
export function wireShares(ground: Ground, { bot, streamInfo, widgets }: Others) {
  const { cloud, keeper, store, saveSettings, hub, notifications, t } = ground;
  const { broadcast, broadcastSettings } = hub;
  // Anything but an explicit false allows edits, so a missing setting counts as allowed.
  const allowEdits = () => store.settings.cloudRemote.allowEdits !== false;

  const meeting = createFirstMeeting({
    account: cloud.account,
    // The call inside reaches the imported keepSettings, not this method, so it doesn't call
    // itself. It returns the path of the copy, from which the notice shows just the file name.
    keepSettings() {
      const copy = keepSettings(store, `before-account-${stamp()}.json`);
      console.log(`[account] the settings from before the account's: ${copy}`);
      notifications.add({
        category: 'system',
        title: t("This PC has taken over your account's settings"),
        body: t(
          'The bot and the overlays are now as on your other PCs, and those have got what only this one had. How it was before is kept in the backups folder, as {file}.',
          { file: basename(copy) },
        ),
        link: { tab: 'dataManager' },
      });
    },
  });

  const shares = {
    bot: createBotShare({
      cloud,
      store,
      keeper,
      meeting,
      data: bot.bot.data,
      onWatchedElsewhere: bot.bot.noteElsewhere,
      allowEdits,
      saveSettings,
    }),
    commandsPage: createCommandsPageShare({
      cloud,
      store,
      keeper,
      t,
      onStatus: status => broadcast('commandsPage', { status }),
    }),
    streamInfo: createStreamInfoShare({
      cloud,
      store,
      keeper,
      streamInfo: streamInfo.streamInfo,
      broadcast,
    }),
    overlays: createOverlayShare({
      cloud,
      store,
      keeper,
      meeting,
      allowEdits,
      take: createTake({ store, saveSettings, broadcast, broadcastSettings, timers: widgets.timers.list }),
      // An empty list clears the notice that carries the same key; a list with keys puts the
      // notice up. Both must use TOO_BIG, or the notice would stay after the settings fit again.
      onTooBig(keys) {
        if (keys.length === 0) return notifications.resolveByKey(TOO_BIG);
        return notifications.add({
          kind: 'overlayTooBig',
          type: 'relay',
          category: 'alert',
          title: t("Some overlay settings aren't reaching your account"),
          body: t(
            "They're too big to keep there. Your overlays still work on this PC, but {site} won't show your latest changes. Use smaller pictures, or remove some censored words or keywords.",
            { site: SITE_HOST },
          ),
          dedupKey: TOO_BIG,
        });
      },
    }),
  };

  // What was changed elsewhere while it was off waits in the account.
  let didAllow = allowEdits();
  // Only the step from not allowed to allowed syncs: false then true does, true then true doesn't.
  // didAllow is updated before the early return, so that switching edits off is remembered and the
  // next switching on counts as new.
  const stopListening = store.onSettingsChange(() => {
    const isNew = allowEdits() && !didAllow;
    didAllow = allowEdits();
    if (!isNew) return;
    void shares.bot.onSync({ what: 'bot' });
    void shares.overlays.onSync({ what: 'overlay' });
  });

  const wired: Wired = {
    on: { streamInfoSet: info => void shares.streamInfo.pushLocal(info) },
    routes: ({ route }) => mountAccountShareRoutes(route, shares),
    stop() {
      stopListening();
      for (const share of [shares.bot, shares.commandsPage, shares.overlays]) share.stop();
    },
  };
  return { ...wired, shares };
}
