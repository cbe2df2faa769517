/*
 * Adds the title of a redeemed reward to a sorted list in the settings, as long as it is new and
 * fewer than 200 are known. The settings are updated before the broadcast, so that what goes out
 * can include the new title.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Store } from '../../store/index.ts';

const TITLES_MAX = 200;

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings'>;
  broadcastSettings: () => void;
  verbose: boolean;
}

/** Collects the channel-point rewards that were ever redeemed, which the editors suggest. */
export function createRewardTitles({ store, broadcastSettings, verbose }: Deps) {
  return function noteRewardTitle({ rewardTitle, kind, type, platform, ...rest }: ShownMessage) {
    const title = typeof rewardTitle === 'string' ? rewardTitle.trim() : '';
    if (!title) {
      if (kind === 'event' && type === 'reward') {
        // Logs the names of the members that did come, not their values.
        const fields = Object.keys(rest).join(' ');
        console.log('[redeem-discovery] reward event arrived with no rewardTitle', platform, fields);
      }
      return;
    }
    const known = store.settings.redeemTitlesSeen;
    // Compared without case or outer blanks: " HYDRATE " is the known "Hydrate", and the first
    // spelling stays.
    const isKnown = known.some(other => other.trim().toLowerCase() === title.toLowerCase());
    if (isKnown && verbose) console.log('[redeem-discovery] known title:', title);
    if (isKnown || known.length >= TITLES_MAX) return;
    const redeemTitlesSeen = [...known, title].sort((a, b) => a.localeCompare(b));
    console.log('[redeem-discovery] new title:', title, redeemTitlesSeen.length);
    store.updateSettings({ redeemTitlesSeen });
    broadcastSettings();
  };
}
