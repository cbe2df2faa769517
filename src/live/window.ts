import { isObject } from '#shared/settings/rules.ts';
import { firstConfig } from '../services/api.ts';
import { sampleChat } from './chat/samples.ts';
import { createEditingPage } from './editing.ts';

/** Where the streamer is connected, which pages ask as soon as they are drawn. */
const PLATFORM_FACTS = [
  ...(['connections', 'twitchAuth', 'youtubeAuth', 'instagramAuth', 'kickAuth', 'spotifyAuth'] as const),
];

/** A window of the app. It is drawn also when nobody answers, and is never on stream: examples stand in for chat. */
export function createWindow(options: Parameters<typeof createEditingPage>[0] = {}) {
  const page = createEditingPage(options);
  const { live } = page;
  live.samples.set(sampleChat(page.nextId));

  firstConfig().then(config => {
    // What the live connection has brought meanwhile is newer.
    if (live.loaded.now()) return;
    if (isObject(config?.settings)) page.takeSettings(config.settings);
    for (const name of PLATFORM_FACTS) if (config?.[name]) live[name].change(() => config[name] as never);
    // Without an answer the defaults stay, and the live connection brings the rest.
    live.loaded.change(() => true);
  });
  return page;
}
