/*
 * Offers reward events to a list with room for one more title, and checks that one is added and
 * one broadcast made.
 */
import { expect, it, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event } from '../../../test/hub.ts';
import { createRewardTitles } from './rewardTitles.ts';

it('collects the titles of redeemed rewards, each once and never too many', () => {
  const settings = structuredClone(DEFAULTS.settings);
  // Together with "Hydrate" these are 199 of at most 200, so "Ask me" fills the list and the last
  // title is left out.
  settings.redeemTitlesSeen = ['Hydrate', ...Array.from({ length: 198 }, (_, index) => `z${index}`)];
  const broadcastSettings = vi.fn();
  const note = createRewardTitles({
    store: { settings, updateSettings: patch => void Object.assign(settings, patch) },
    broadcastSettings,
    verbose: false,
  });
  for (const rewardTitle of [' HYDRATE ', '  ', ' Ask me ', 'One too many']) {
    note(event('reward', { rewardTitle }));
  }
  expect(settings.redeemTitlesSeen.slice(0, 3)).toEqual(['Ask me', 'Hydrate', 'z0']);
  expect(broadcastSettings).toHaveBeenCalledTimes(1);
});
