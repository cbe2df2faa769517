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
  /** When they last wrote, and since when they have been here. */
  ts: number;
  since: number;
  /** A VIP too. */
  isSub: boolean;
  /** How many seconds of theirs another PC of the streamer has counted, which count here no more. */
  elsewhere: number;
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
  /** Below 0 the PC's clock was put back: they would count as active until it has caught up. */
  function isActive({ ts }: ActiveChatter, now: number) {
    const quiet = now - ts;
    return quiet >= 0 && quiet <= Math.max(1, points().activeWindowMin || 15) * MINUTE_MS;
  }

  function payout() {
    const { enabled, amountPerInterval, subMultiplier } = points();
    const now = Date.now();
    const amount = Math.max(0, amountPerInterval || 0);
    const interval = minutes() * 60;
    let paid = 0;
    for (const [viewer, chatter] of chatters) {
      if (!isActive(chatter, now)) {
        chatters.delete(viewer);
        continue;
      }
      const seconds = Math.max(0, interval - chatter.elsewhere);
      chatter.elsewhere -= interval - seconds;
      if (seconds === 0) continue;
      data.addWatch(viewer, seconds);
      const factor = chatter.isSub ? Math.max(1, subMultiplier || 1) : 1;
      const share = Math.round((amount * factor * seconds) / interval);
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
      if (!viewer) return;
      const now = Date.now();
      const known = chatters.get(viewer);
      const { since, elsewhere } = known && isActive(known, now) ? known : { since: now, elsewhere: 0 };
      chatters.set(viewer, { ts: now, since, isSub: isSupporter(message), elsewhere });
    },
    /** Another PC has counted so many seconds for this viewer. */
    noteElsewhere(viewer: string, seconds: number) {
      const now = Date.now();
      const chatter = chatters.get(viewer);
      if (!chatter || !isActive(chatter, now)) return;
      // What it counted before they were here costs them nothing: this PC may have been closed, or asleep.
      const interval = minutes() * 60;
      const most = Math.ceil((now - chatter.since) / 1000 / interval) * interval;
      chatter.elsewhere = Math.max(chatter.elsewhere, Math.min(chatter.elsewhere + seconds, most));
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
