/*
 * Lets pages and other callers start custom scenes, steer their window and look up viewers'
 * pictures. A trigger becomes a play with its own id, which goes to the pages through the hub and
 * back to the caller. TikTok pictures come from the viewers that the hub already knows, Twitch
 * pictures from an asynchronous lookup.
 */
import { isObject, toText } from '#shared/settings/rules.ts';
import type { TwitchAvatars } from '../features/widgets/twitchAvatars.ts';
import { scenePlay } from '../hub/index.ts';
import { type Route, reply } from './router.ts';
import type { Ground } from './wiring/ground.ts';

interface Deps extends Pick<Ground, 'windows' | 'hub'> {
  twitchAvatars: TwitchAvatars;
}

/** Whether a scene exists and may play is for the pages that play it to say. */
export function mountCustomSceneRoutes(route: Route, { windows, hub, twitchAvatars }: Deps) {
  const done = { ok: true } as const;

  route('POST /api/customscenes/trigger', ({ body }) => {
    const sceneId = toText(body.sceneId);
    if (!sceneId) return reply(400, { error: 'sceneId required' });
    // Anything but an object counts as no context, so pages get either an object or null.
    const play = scenePlay(sceneId, isObject(body.eventContext) ? body.eventContext : null);
    hub.broadcast('customScenePlay', play);
    return { ok: true, playId: play.playId };
  });

  route('POST /api/customscenes/open', () => {
    // Without such a window function, nothing happens and the answer is still ok.
    windows.openCustomScenesWindow?.({});
    return done;
  });
  route('POST /api/customscenes/close', () => {
    windows.closeCustomScenesWindow?.();
    return done;
  });
  route('POST /api/customscenes/size', ({ body }) => {
    windows.setCustomScenesWindowSize?.(body.width, body.height);
    return done;
  });

  const tiktokAvatar = (name: string) => {
    const { viewer } = hub.audience.supporters;
    // The name as it was given goes first, then in small letters: "Bob" also finds "bob".
    return (viewer(name) ?? viewer(name.toLowerCase()))?.avatarUrl ?? null;
  };
  route('GET /api/customscenes/avatar', async ({ query: { platform, username = '' } }) => {
    if (username && platform === 'tiktok') return { url: tiktokAvatar(username) };
    if (username && platform === 'twitch') return { url: await twitchAvatars(username) };
    return { url: null };
  });
}
