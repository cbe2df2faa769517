import type { PlatformEvent } from '#shared/records.ts';
import { follow } from './events.ts';
import type { KickSite } from './site.ts';

/** The most follows that one look sends: a raid's worth of them would bury the chat. */
const BURST = 5;

interface Deps {
  site: Pick<KickSite, 'fetchChannel' | 'fetchRecentFollowers'>;
  slug: string;
  /** The last known count, if there is one. */
  followers: number | null;
  /** Each follow already arrives with its name by another road. */
  areNamed: () => boolean;
  onFollow: (event: PlatformEvent) => void;
  everyMs: number;
}

/**
 * Kick's chat tells of no follows, so the channel's count is watched. Whoever follows is named where Kick gives the
 * newest names. Answers what ends the watch.
 */
export function watchFollowers({ site, slug, followers, areNamed, onFollow, everyMs }: Deps) {
  let known = followers;
  let looking = false;
  let stopped = false;

  async function look() {
    const now = (await site.fetchChannel(slug)).followers;
    if (stopped || now === null) return;
    const rise = known === null ? 0 : Math.min(now - known, BURST);
    if (rise > 0 && !areNamed()) {
      const names = await site.fetchRecentFollowers(slug, rise).catch(() => []);
      if (stopped) return;
      for (let slot = 0; slot < rise; slot++) onFollow(follow(names[slot]));
    }
    known = now;
  }

  const timer = setInterval(() => {
    if (looking) return;
    looking = true;
    look()
      // Kick's site often refuses for a while: the next look tries again.
      .catch(() => {})
      .finally(() => {
        looking = false;
      });
  }, everyMs);

  return () => {
    stopped = true;
    clearInterval(timer);
  };
}
