/*
 * Assembles the preflight check from parts that other wirings have built, and beside it the
 * required apps and the overlay waker. Much of what the check gets is a function or a live object,
 * so it can read the present state when it runs instead of the state at wiring. The waker hears
 * when OBS connects and is stopped through the stop hook.
 */
import { basename } from 'node:path';
import {
  createAudioProbe,
  createOverlayWaker,
  createPreflight,
  createRequiredApps,
} from '../../features/preflight/index.ts';
import { listProcesses } from '../../lib/listProcesses.ts';
import { recentErrors } from '../../logs/recentErrors.ts';
import { mountPreflightRoutes } from '../routes/preflight.ts';
import type { wireChatLog } from './chatLog.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireIntegrations } from './integrations.ts';
import type { wireMusic } from './music.ts';
import type { wireObs } from './obs.ts';
import type { wireRelay } from './relay.ts';
import type { wireSpeech } from './speech.ts';
import type { wireTips } from './tips.ts';
import type { wireTwitch } from './twitch.ts';

interface Others {
  twitch: ReturnType<typeof wireTwitch>;
  chatLogFolder: ReturnType<typeof wireChatLog>['folder'];
  speech: ReturnType<typeof wireSpeech>;
  music: ReturnType<typeof wireMusic>;
  obs: ReturnType<typeof wireObs>;
  relay: ReturnType<typeof wireRelay>;
  integrations: ReturnType<typeof wireIntegrations>;
  tips: ReturnType<typeof wireTips>['tips'];
}

/** The check of all that a stream depends on. */
export function wirePreflight(ground: Ground, others: Others) {
  const { build, crashLogger } = ground;
  const { twitch, speech, music, obs, integrations, chatLogFolder, tips } = others;

  // The ground is spread first, so a key set below wins over one of the same name there. The app's
  // own process name loses its folder and a final .exe, in capitals or not: a file App.EXE gives
  // App.
  const preflight = createPreflight({
    ...ground,
    twitch: { signIn: twitch.twitch, helix: twitch.auth.helix, helixReward: twitch.helixReward },
    obs: obs.obs,
    speakerBot: speech.speakerBot,
    lostVoices: speech.lostVoices.check,
    spotify: music.spotify,
    vrchat: integrations.vrchat,
    lookAtWebhook: integrations.discord.look,
    engineFor: speech.speech.forActions.engineFor,
    audioDevices: createAudioProbe(ground),
    readiness: others.relay.simulcast.readiness,
    relayStatus: () => others.relay.simulcast.status(),
    appProcess: basename(process.execPath).replace(/\.exe$/i, ''),
    isMac: process.platform === 'darwin',
    listPrograms: timeoutMs => listProcesses({ timeoutMs }),
    isObsInstalled: obs.program.isInstalled,
    port: build.PORT,
    sayAloud: speech.sayAloud,
    wasSilent: speech.wasSilent,
    chatLogFolder,
    tips,
    // Without a crash log folder the answer is null and no log is read. The folder is asked for on
    // each call, not once at wiring.
    async recentErrors(ms) {
      const folder = crashLogger.dir();
      return folder ? recentErrors(folder, ms) : null;
    },
  });
  const requiredApps = createRequiredApps(ground);
  const overlays = createOverlayWaker({ ...ground, obs: obs.obs, port: build.PORT });

  return {
    on: { obsConnected: overlays.noteObs },
    stop: overlays.stop,
    routes: ({ route }) =>
      mountPreflightRoutes(route, { ...ground, preflight, requiredApps, obs: obs.obs, program: obs.program }),
  } satisfies Wired;
}
