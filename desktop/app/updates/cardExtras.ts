import type { AppRulesSnapshot } from '#shared/contract/appRules.ts';
import type { OldScript } from '#shared/contract/updates.ts';
import { isNewerVersion } from '#shared/isNewerVersion.ts';
import { orElse } from '../../lib/guard.ts';

interface ShippedScript {
  id: string;
  name: string;
  file: string;
  running: boolean;
  /** The version that OBS loaded. */
  loaded: string;
  /** The version that the app ships. */
  bundled: string;
}

export interface CardExtrasDeps {
  /** The OBS scripts that the app keeps current. */
  scripts: () => ShippedScript[];
  /** The service's address, without a slash at its end. */
  cloudUrl: () => string;
  isLive: () => boolean;
  rules: () => AppRulesSnapshot;
}

/** What the Update card shows beside the update itself. A neighbour that fails leaves its part empty. */
export function createCardExtras({ scripts, cloudUrl, isLive, rules }: CardExtrasDeps) {
  const changelog = () => `${cloudUrl()}/changelog`;
  const changelogUrl = (product: 'app' | 'obs-scripts', version = '') =>
    `${changelog()}#${product}${version && `-${version}`}`;

  /** OBS reads a script when it starts: after an update it runs the old one until then. */
  const oldScripts = (): OldScript[] =>
    scripts()
      .filter(
        ({ running, loaded, bundled }) => running && loaded && bundled && isNewerVersion(bundled, loaded),
      )
      .map(({ id, name, file, loaded, bundled }) => {
        return { id, name, file, loaded, version: bundled, notes: changelogUrl('obs-scripts', bundled) };
      });

  return {
    changelog,
    changelogUrl,
    isLive: () => orElse(false, isLive),
    oldScripts: () => orElse([], oldScripts),
    rules: () => orElse({ paused: [], waiting: [] }, rules),
  };
}
