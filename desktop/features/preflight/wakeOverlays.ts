import type { ObsWs } from '../../connectors/obsWs/index.ts';
import type { Hub } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { type AskedObs, readObs } from './facts/obsSnapshot.ts';
import { ownSources } from './facts/ownSources.ts';

/** Those that have lost their connection are back by then. */
const RETURN_MS = 30_000;

interface Deps {
  obs: AskedObs & Pick<ObsWs, 'elsewhere' | 'refreshBrowserSource'>;
  hub: { pages: Pick<Hub['pages'], 'open'> };
  /** The local server's. */
  port: number;
}

/** An OBS that was open before the app found none of its pages, and some don't look again: viewers would miss them. */
export function createOverlayWaker({ obs, hub, port }: Deps) {
  let timer: NodeJS.Timeout | undefined;

  async function wake() {
    if (!obs.isConnected() || obs.elsewhere()) return;
    const { own } = ownSources(await readObs(obs), port);
    const loaded = new Set(hub.pages.open().flatMap(page => (page.obs ? page.kind : [])));
    for (const { name, kind } of own) {
      if (loaded.has(kind)) continue;
      console.log(`[obs] "${name}" shows nothing: loading its page anew`);
      await obs.refreshBrowserSource(name);
    }
  }

  return {
    /** One that is opened later finds them by itself. */
    noteObs() {
      timer ??= setTimeout(() => guard('obs', 'a look at its overlays', wake), RETURN_MS);
    },
    stop: () => clearTimeout(timer),
  };
}
