import type { SpeakerBotVoice } from '#shared/contract/speech.ts';
import type { Action } from '#shared/settings/actions.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import type { createSpeakerBot } from '../../../connectors/speakerbot/index.ts';
import type { Hub } from '../../../hub/index.ts';
import { inTime } from '../../../lib/inTime.ts';
import type { Store } from '../../../store/index.ts';
import { readActions } from '../actions/saved.ts';
import { countFrames, type FrameCount } from './obsFrames.ts';
import { type AskedObs, type ObsSnapshot, readObs } from './obsSnapshot.ts';
import { type ObsSound, readSounds } from './obsSounds.ts';
import { type OwnSource, ownSources } from './ownSources.ts';
import { askTwitch, type TwitchDeps, type TwitchFacts } from './twitchFacts.ts';

const PAGES_ANSWER_MS = 1500;
const VOICES_MS = 4000;
const PROGRAMS_MS = 5000;

export type Page = Awaited<ReturnType<Hub['pages']['ping']>>[number];

export interface FactsDeps extends TwitchDeps {
  store: Pick<Store, 'settings' | 'twitchAuth'>;
  hub: Pick<Hub, 'pages'>;
  obs: AskedObs & Pick<ObsWs, 'elsewhere'>;
  speakerBot: Pick<ReturnType<typeof createSpeakerBot>, 'isConnected' | 'getVoices' | 'refreshVoices'>;
  /** The streamer's own voices that their service no longer has. */
  lostVoices: () => Promise<readonly VoiceAlias[]>;
  /** The programs that run now, in small letters; none where the system doesn't tell. */
  listPrograms: (timeoutMs: number) => Promise<ReadonlySet<string>>;
  /** Null where it can't be told. */
  isObsInstalled: () => Promise<boolean | null>;
  /** Viewers have a stream, or will in a moment. */
  isLive: () => boolean;
  /** The local server's. */
  port: number;
}

/** What one run of the check goes by. */
export interface Facts {
  settings: Settings;
  actions: readonly Action[];
  /** On any platform. */
  live: boolean;
  twitch: TwitchFacts;
  obs: {
    isConnected: boolean;
    /** Where it is reached on another PC; empty for one on this PC. */
    elsewhere: string;
    /** Null where it can't be told. */
    isOpen: boolean | null;
    /** The stream comes from a phone or another program, or there is no OBS here, and nothing asks for it. */
    isUnused: boolean;
    /** Null where OBS can't be read. */
    has: ObsSnapshot | null;
    /** Null likewise. */
    sounds: readonly ObsSound[] | null;
    /** Counted before anything else is asked. Null likewise. */
    frames: FrameCount | null;
    /** The browser sources that show our pages. */
    ownSources: readonly OwnSource[];
    /** Those that look for our pages in another place. */
    misled: readonly OwnSource[];
  };
  /** Every page that answered. */
  pages: readonly Page[];
  /** Null where the system doesn't tell. */
  programs: ReadonlySet<string> | null;
  /** Null while Speaker.bot isn't connected. */
  speakerBotVoices: readonly SpeakerBotVoice[] | null;
  lostVoices: readonly VoiceAlias[];
}

const OBS_PROGRAMS = ['obs64.exe', 'obs32.exe', 'obs.exe', 'obs64', 'obs32', 'obs'];
export const isObsRunning = (programs: ReadonlySet<string>) => OBS_PROGRAMS.some(name => programs.has(name));

/** Who streams from a phone may never have said so. */
export function isObsUnused({ relay, actions }: Settings, isMissing: boolean) {
  const { ingestSource, ingestApp } = relay;
  return (ingestSource === 'phone' || ingestApp !== 'obs' || isMissing) && !actions.obs.enabled;
}

/** Asks everybody at once. Who doesn't answer in time is unknown, and costs the others nothing. */
export async function gatherFacts(deps: FactsDeps): Promise<Facts> {
  const { store, hub, obs, speakerBot, listPrograms, port } = deps;
  const { settings } = store;
  const live = deps.isLive();
  const isConnected = obs.isConnected();
  const elsewhere = obs.elsewhere();
  const nothing = () => null;

  async function voices() {
    if (!speakerBot.isConnected()) return null;
    return inTime(VOICES_MS, speakerBot.refreshVoices(), 'late').catch(speakerBot.getVoices);
  }
  const [frames, twitch, pages, has, sounds, running, speakerBotVoices, lostVoices, isInstalled] =
    await Promise.all([
      isConnected ? countFrames(obs) : null,
      askTwitch(deps),
      hub.pages.ping(PAGES_ANSWER_MS),
      isConnected ? readObs(obs).catch(nothing) : null,
      isConnected ? readSounds(obs).catch(nothing) : null,
      listPrograms(PROGRAMS_MS),
      voices(),
      inTime(VOICES_MS, deps.lostVoices(), 'late').catch(() => []),
      inTime(PROGRAMS_MS, deps.isObsInstalled(), 'late').catch(nothing),
    ]);

  const programs = running.size > 0 ? running : null;
  const isRunning = programs && isObsRunning(programs);
  const isUnused = isObsUnused(settings, isInstalled === false && !isRunning);
  const seen = isUnused || elsewhere ? null : isRunning;
  const { own, misled } = has ? ownSources(has, port) : { own: [], misled: [] };
  // Our pages sound for a moment now and then: with them alone, a stream is silent.
  const steady = sounds?.filter(({ name, kind }) => kind !== 'other' || own.every(one => one.name !== name));
  return {
    settings,
    actions: readActions(settings.actions.items),
    live,
    twitch,
    obs: {
      isConnected,
      elsewhere,
      isOpen: isConnected || seen,
      isUnused,
      has,
      sounds: steady ?? null,
      frames,
      // On another PC, what they name is that one.
      ...(elsewhere ? { ownSources: [], misled: [] } : { ownSources: own, misled }),
    },
    pages,
    programs,
    speakerBotVoices,
    lostVoices,
  };
}
