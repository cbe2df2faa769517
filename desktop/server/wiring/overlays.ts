import { createAlertSpeech } from '../../features/widgets/alertSpeech.ts';
import { createConditions } from '../../features/widgets/conditions/index.ts';
import { createTwitchAvatars } from '../../features/widgets/twitchAvatars.ts';
import { listProcesses } from '../../lib/listProcesses.ts';
import { mountAlertBoxRoutes } from '../routes/alertbox.ts';
import { mountCustomSceneRoutes } from '../routes/customScenes.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTwitch } from './twitch.ts';

/** What overlays need of the app beyond the chat: videos and speech, pictures of viewers, and when a tip may show. */
export function wireOverlays(ground: Ground, { twitch, auth }: ReturnType<typeof wireTwitch>): Wired {
  const { store, hub, t } = ground;
  const settings = () => store.settings;
  const { speakNow, isSpeakerBotConnected } = hub;
  const speech = createAlertSpeech({ settings, speakNow, isSpeakerBotConnected, t });
  const twitchAvatars = createTwitchAvatars({ store, clientId: twitch.clientId, helix: auth.helix });
  hub.use({ conditions: createConditions({ settings, listProcesses }) });

  return {
    routes({ route, app }) {
      mountAlertBoxRoutes(route, app, { ...ground, speech });
      mountCustomSceneRoutes(route, { ...ground, twitchAvatars });
    },
    stop: speech.stop,
  };
}
