import { whyInsecure } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import { createSparingWarn } from '../../lib/sparingWarn.ts';

export const TIMEOUT_MS = 20_000;

interface Deps {
  /** The service's own address. */
  usual: string;
  t: Translate;
}

/** What the link asks the service before there is a sign-in. A failure's message is for the streamer. */
export function createService({ usual, t }: Deps) {
  // While the PC is offline, every page that is open keeps asking.
  const warn = createSparingWarn();

  /** `typed`: the streamer wrote the address, which may be wrong. */
  function unreachable(origin: string, error: unknown, typed = false) {
    warn(`[cloud] ${origin} gave no answer:`, (error as Error).message);
    const insecure = whyInsecure(error, URL.parse(origin)?.host ?? origin);
    if (insecure) return new Error(insecure);
    if (!typed || origin === usual) {
      return new Error(t("Couldn't reach Sendaro Cloud. Check that this PC is online, then try again."));
    }
    return new Error(
      t(
        "Couldn't reach {address}. Check the cloud address is typed right and this PC is online, then try again.",
        { address: origin },
      ),
    );
  }

  return {
    unreachable,

    /** The origin of what the streamer typed. */
    originOf(typed: unknown): string {
      const address = String(typed ?? '')
        .trim()
        .replace(/\/+$/, '');
      const parsed = address && URL.parse(/^https?:\/\//i.test(address) ? address : `https://${address}`);
      if (!parsed) throw new Error(t("That isn't a web address."));
      if (parsed.pathname !== '/' || parsed.search || parsed.hash || parsed.username) {
        throw new Error(t("Use just the site's address, like {address}.", { address: usual }));
      }
      return parsed.origin;
    },

    async post(origin: string, path: string, body: object, { typed = false } = {}) {
      const request = { method: 'POST', json: body, timeoutMs: TIMEOUT_MS };
      const answer = await askOutside(origin + path, request).catch(error => {
        throw unreachable(origin, error, typed);
      });
      return { ok: answer.ok, status: answer.status, body: membersOf(answer.body) };
    },
  };
}
export type Service = ReturnType<typeof createService>;
