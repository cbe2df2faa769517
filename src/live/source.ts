import { keepSame } from '#shared/settings/edits.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { readAddress } from '../services/pageAddress.ts';
import { sampleChat } from './chat/samples.ts';
import { watchObs } from './obsState.ts';
import { createPage, type PageOptions } from './page.ts';
import { effectiveSettings } from './profileEdits.ts';
import { applyOverrides, onlyPlatforms, queryValue, urlOverrides } from './sourceAddress.ts';

type SourceOptions = Pick<PageOptions, 'onChat'> & Required<Pick<PageOptions, 'uses'>>;

/** A page that OBS shows. It draws the settings as they come, changed by its own address, and never saves any. */
export function createSource(options: SourceOptions, search = location.search) {
  const query = new URLSearchParams(search);
  const profile = queryValue(query, 'profile');
  const overrides = urlOverrides(query);
  const { isSource } = readAddress(search);

  const page = createPage({
    ...options,
    only: onlyPlatforms(query),
    follow: ({ settings, loaded }) => ({
      look: settings,
      takeSettings(sent) {
        // The address beats the profile, and the profile beats the global settings.
        const look = isSource ? applyOverrides(effectiveSettings(sent, profile), overrides) : sent;
        settings.change(old => keepSame(old, { ...DEFAULTS.settings, ...look }));
        loaded.change(() => true);
      },
    }),
  });

  /** Examples help while the streamer sets the source up. Nobody else may ever see them. */
  const samples = sampleChat(page.nextId);
  let hasAudience = false;
  const { live } = page;
  function showSamples() {
    const { productionMode } = live.settings.now();
    live.samples.set(live.loaded.now() && !productionMode && !hasAudience ? samples : []);
  }
  live.settings.subscribe(showSamples);
  live.loaded.subscribe(showSamples);
  watchObs(busy => {
    hasAudience = busy;
    showSamples();
  });
  return page;
}
