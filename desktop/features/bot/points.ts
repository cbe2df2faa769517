import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { own } from '#shared/settings/rules.ts';
import { viewerOf } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { BotData } from './data/index.ts';

const MINUTE_MS = 60_000;

interface Deps {
  store: Pick<Store, 'settings'>;
  data: Pick<BotData, 'addPoints' | 'addWatch' | 'personOf'>;
}

interface ActiveChatter {
  ts: number;
  /** A VIP too. */
  isSub: boolean;
}

function isSupporter(message: ShownMessage) {
  const { subscriber, vip } = rolesOf(message);
  return subscriber || vip;
}

/** Pays whoever chatted lately, and counts how long they have watched. */
export function createPoints({ store, data }: Deps) {
  /** By person. */
  const chatters = new Map<string, ActiveChatter>();
  let ticker: NodeJS.Timeout | undefined;
  /** How long the running ticker waits. */
  let every = 0;
  const points = () => store.settings.sendaroBot.points;
  const minutes = () => Math.max(1, points().intervalMin || 5);

  function payout() {
    const { enabled, activeWindowMin, amountPerInterval, subMultiplier } = points();
    const now = Date.now();
    const amount = Math.max(0, amountPerInterval || 0);
    let paid = 0;
    for (const [viewer, { ts, isSub }] of chatters) {
      const quiet = now - ts;
      // Below 0 the PC's clock was put back: they would count as active until it has caught up.
      if (quiet < 0 || quiet > Math.max(1, activeWindowMin || 15) * MINUTE_MS) {
        chatters.delete(viewer);
        continue;
      }
      data.addWatch(viewer, minutes() * 60);
      const share = Math.round(isSub ? amount * Math.max(1, subMultiplier || 1) : amount);
      if (!enabled || share === 0) continue;
      data.addPoints(viewer, share);
      paid++;
    }
    if (paid > 0)
      console.log(`[bot/points] paid ${amount} (sub x${subMultiplier}) to ${paid} active viewers`);
  }

  function stop() {
    clearInterval(ticker);
    every = 0;
  }

  return {
    noteChat(message: ShownMessage) {
      const { kind, platform, automatedEcho, sentTo } = message;
      // Bots chat all day: they would lead every list.
      if (kind === 'event' || automatedEcho || sentTo || !own(points().platforms, platform)) return;
      const viewer = data.personOf(viewerOf(message));
      if (viewer) chatters.set(viewer, { ts: Date.now(), isSub: isSupporter(message) });
    },
    payout,
    apply() {
      // Any save comes by here: starting anew at each would pay nobody while the streamer is at the settings.
      if (every === minutes()) return;
      stop();
      every = minutes();
      ticker = setInterval(payout, every * MINUTE_MS);
    },
    stop,
  };
}
