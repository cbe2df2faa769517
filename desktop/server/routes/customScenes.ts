/*
 * Has pages play custom scenes, steers the desktop window that shows them, and finds viewers'
 * pictures. Window calls do nothing where windows lacks the function, but still answer with ok. A
 * TikTok picture comes from the supporters that the hub knows, a Twitch picture from a lookup that
 * may have to wait.
 */
import { isObject, toText } from '#shared/settings/rules.ts';
import type { CustomScenes } from '../../features/widgets/customScenes.ts';
import type { TwitchAvatars } from '../../features/widgets/twitchAvatars.ts';
import { pause } from '../../lib/pause.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

const OPENS_WITHIN_MS = 3000;
const LOOK_EVERY_MS = 50;

interface Deps extends Pick<Ground, 'windows' | 'hub'> {
  scenes: Pick<CustomScenes, 'play'>;
  twitchAvatars: TwitchAvatars;
}

/** Whether a scene exists and may play is for the pages that play it to say. */
export function mountCustomSceneRoutes(route: Route, { windows, hub, scenes, twitchAvatars }: Deps) {
  const done = { ok: true } as const;

  route('POST /api/customscenes/trigger', ({ body }) => {
    const sceneId = toText(body.sceneId);
    if (!sceneId) return reply(400, { error: 'sceneId required' });
    const playId = scenes.play(sceneId, isObject(body.eventContext) ? body.eventContext : null);
    return { ok: true, playId };
  });

  // A page in OBS may show the same scenes, but only one inside the app proves that the window is
  // ready.
  const isListening = () => hub.pages.open().some(({ kind, inApp }) => kind === 'customscenes' && inApp);

  /** Answers once the window would show a scene: the caller may play one right away. */
  route('POST /api/customscenes/open', async () => {
    // Without such a window no page would come, and the caller would wait the full time for
    // nothing.
    if (!windows.openCustomScenesWindow) return done;
    windows.openCustomScenesWindow({});
    const late = AbortSignal.timeout(OPENS_WITHIN_MS);
    // Looks about 60 times at most, every 50 ms for 3 seconds. A page that already listens ends
    // this without a pause. The answer is ok even after the time is up, so it doesn't prove that a
    // page is there.
    while (!isListening() && !late.aborted) await pause(LOOK_EVERY_MS, late);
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
    // Tried as written first, then in lower case: 'Bob' finds a viewer who is kept as 'bob'.
    const { viewerNamed } = hub.audience.supporters;
    return (viewerNamed(name) ?? viewerNamed(name.toLowerCase()))?.avatarUrl ?? null;
  };
  route('GET /api/customscenes/avatar', async ({ query: { platform, username = '' } }) => {
    if (username && platform === 'tiktok') return { url: tiktokAvatar(username) };
    if (username && platform === 'twitch') return { url: await twitchAvatars(username) };
    // Reached without a name or for another platform.
    return { url: null };
  });
}
