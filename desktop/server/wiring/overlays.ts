/*
 * Gives overlays what they need from the rest of the app: alert speech, the app state that
 * conditions judge, reward titles and Twitch pictures. The app state draws on live states,
 * connection statuses and the current song, and is refreshed when values change or settings are
 * saved. Moderation messages go to alert speech, and stop ends both the app state and the speech.
 */
import { removalOf } from '#shared/removal.ts';
import { createAlertSpeech } from '../../features/widgets/alertSpeech.ts';
import { createAppState } from '../../features/widgets/conditions/appState.ts';
import { createConditions } from '../../features/widgets/conditions/index.ts';
import { createRewardTitles } from '../../features/widgets/rewardTitles.ts';
import { createTwitchAvatars } from '../../features/widgets/twitchAvatars.ts';
import { listProcesses } from '../../lib/listProcesses.ts';
import { twitchChannelName } from '../../platforms/index.ts';
import { mountAlertBoxRoutes } from '../routes/alertbox.ts';
import { mountCustomSceneRoutes } from '../routes/customScenes.ts';
import type { wireActions } from './actions.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireMusic } from './music.ts';
import type { wireObs } from './obs.ts';
import type { wireSpeech } from './speech.ts';
import type { wireTwitch } from './twitch.ts';
import type { wireWidgets } from './widgets.ts';

/**
 * These types come from what the other wirings return, so a key renamed there fails to compile
 * here. The imports are type-only and load nothing at run time.
 */
interface Others {
  twitch: ReturnType<typeof wireTwitch>;
  widgets: ReturnType<typeof wireWidgets>;
  speech: ReturnType<typeof wireSpeech>;
  music: ReturnType<typeof wireMusic>['music'];
  obs: ReturnType<typeof wireObs>;
  actions: ReturnType<typeof wireActions>;
}

/** What overlays need of the app beyond the chat: videos and speech, pictures of viewers, and when a tip may show. */
export function wireOverlays(
  ground: Ground,
  { twitch, widgets, speech, music, obs, actions }: Others,
): Wired {
  const { switches, store, hub, t } = ground;
  const { broadcast, broadcastSettings, connections, live, pages } = hub;
  const settings = () => store.settings;
  const alertSpeech = createAlertSpeech({
    settings,
    speakNow: actions.actions.speakNow,
    sayAloud: speech.sayAloud,
    aloud: speech.speech.forActions.aloud,
    isSpeakerBotConnected: speech.speakerBot.isConnected,
    t,
  });
  const conditions = createConditions({ settings, listProcesses });
  const appState = createAppState({
    conditions,
    broadcast,
    // The entry for OBS is set after the spread, so the link's own status wins over an obs key
    // that the hub's statuses might hold.
    judged: () => ({
      liveStates: live.platformLiveStates(),
      connStatus: { ...connections.statuses(), obs: obs.link.status() },
    }),
    // The song is asked for only while a 'carrousel' page is open and the conditions name a song;
    // otherwise nowPlaying is null and music.song() isn't called.
    named: async () => ({
      stream: live.running(),
      channel: twitchChannelName(store),
      viewerCount: live.payload().viewers.total,
      nowPlaying: pages.isOpen('carrousel') && conditions.nameSong() ? await music.song() : null,
    }),
  });
  const { clientId } = twitch.twitch;
  const twitchAvatars = createTwitchAvatars({ store, clientId, helix: twitch.auth.helix });

  return {
    chatSteps: {
      'redeem-discovery': createRewardTitles({ store, broadcastSettings, verbose: switches.speechDebug }),
    },
    on: {
      valuesChanged: appState.refresh,
      // Other kinds of message pass by here without effect.
      shown(message) {
        if (message.kind === 'moderation') alertSpeech.noteRemoval(removalOf(message));
      },
    },
    hello: { appState: appState.forHello },
    routes({ route, app }) {
      mountAlertBoxRoutes(route, app, { ...ground, speech: alertSpeech });
      mountCustomSceneRoutes(route, { ...ground, scenes: widgets.customScenes, twitchAvatars });
    },
    start: appState.start,
    settingsSaved: appState.refresh,
    stop() {
      appState.stop();
      alertSpeech.stop();
    },
  };
}
