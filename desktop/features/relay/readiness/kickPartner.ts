import type { KickSiteChannel } from '../../../connectors/kick/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';

const KNOWN_MS = 12 * 60 * 60_000;
const UNKNOWN_MS = 10 * 60_000;
const PATIENCE_MS = 3000;

const SLUG = /^[a-z0-9_-]{2,40}$/;

interface Answer {
  canEarn: boolean | null;
  /** Until then nobody asks again. */
  until: number;
}

/** Whether Kick pays the streamer. Whoever earns nothing there needs no reminder of its rules for Partners. */
export function createKickPartner(fetchChannel: (name: string) => Promise<Pick<KickSiteChannel, 'canEarn'>>) {
  const known = new Map<string, Answer>();
  const asking = new Map<string, Promise<void>>();

  async function ask(slug: string) {
    let canEarn: Answer['canEarn'] = null;
    try {
      ({ canEarn } = await fetchChannel(slug));
      if (canEarn === null) throw new Error("Kick's reply has no subscription_enabled");
    } catch (error) {
      console.warn(`[kickPartner] lookup failed for ${slug}:`, messageOf(error).slice(0, 80));
    }
    known.set(slug, { canEarn, until: Date.now() + (canEarn === null ? UNKNOWN_MS : KNOWN_MS) });
  }

  /** Two that ask at once share one look. */
  function look(slug: string) {
    if ((known.get(slug)?.until ?? 0) > Date.now()) return;
    const answer = asking.get(slug) ?? ask(slug).finally(() => asking.delete(slug));
    asking.set(slug, answer);
    return answer;
  }

  return {
    /** Of these channels. Whatever isn't sure counts as a Partner; a Kick that takes long is answered for later. */
    async noneEarns(names: readonly string[]) {
      const slugs = [...new Set(names.map(name => name.trim().toLowerCase()))].filter(name =>
        SLUG.test(name),
      );
      if (slugs.length === 0) return false;
      let timer: NodeJS.Timeout | undefined;
      const enough = new Promise(resolve => {
        timer = setTimeout(resolve, PATIENCE_MS);
      });
      await Promise.race([Promise.all(slugs.map(look)), enough]);
      clearTimeout(timer);
      return slugs.every(slug => known.get(slug)?.canEarn === false);
    },
  };
}
