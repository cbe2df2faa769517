/*
 * Decides whether speech from a given TTS engine would be heard on stream, and if not, why.
 * unheardBecause first looks for what keeps the engine itself from speaking, and only then, for an
 * engine heard through OBS, whether a page is loaded to play it. Everything is judged from the
 * Facts passed in, so no service is asked again here.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';
import { anyTtsAudienceEnabled, type ttsEngineOf, ttsEngines } from '#shared/speechCatalog.ts';
import type { Facts } from '../facts/index.ts';
import { isSameName } from '../sameName.ts';

export type Engine = ReturnType<typeof ttsEngineOf>;

/** Why an engine won't be heard. */
export interface Unheard {
  reason: string;
  /** It speaks, and nothing plays it on stream. */
  lacksSource?: true;
  /** The check that has to be mended first. */
  causedBy?: string;
}

/** Whether anything is ever spoken on stream. */
export const isSpeechUsed = ({ settings, actions }: Pick<Facts, 'settings' | 'actions'>) =>
  anyTtsAudienceEnabled(settings) ||
  settings.alertBoxOverlay.ttsEnabled ||
  actions.some(
    ({ enabled, events }) =>
      enabled !== false && events.some(step => step.type === 'speak' && step.enabled !== false),
  );

/** Speaker.bot plays by itself; all others are heard through our own page in OBS. */
export const playsInObs = (engine: Engine) => engine !== 'speakerbot';

const ENGINES = ttsEngines(process.platform === 'darwin');
/**
 * An id that isn't in the list is shown as it is, so a message can still name the engine.
 */
const engineName = (id: string) => ENGINES.find(engine => engine.id === id)?.name ?? id;

/** Whether Speaker.bot has this voice, or doesn't tell which ones it has. */
export const hasVoice = ({ speakerBotVoices: voices }: Pick<Facts, 'speakerBotVoices'>, voice: string) =>
  !voices?.length ||
  voices.some(({ id, alias, name }) => [id, alias, name].some(known => isSameName(known, voice)));

/**
 * Null when nothing stands in the way. A reason from whyMute is returned alone, without
 * lacksSource, because checkSpeech picks its wording and its fix by that flag.
 */
export function unheardBecause(facts: Facts, engine: Engine, t: Translate): Unheard | null {
  const { settings, obs, pages } = facts;
  const { speakerBot, ttsmonster, nativeTts, talkmodachi } = settings;

  function whyMute(): string {
    if (engine === 'speakerbot') {
      if (!speakerBot.enabled) return t('Speaker.bot is turned off. Turn it on in TTS engine.');
      // An empty voice list still counts as reached: only null stands for no connection.
      if (facts.speakerBotVoices) return '';
      return t(
        "Sendaro can't reach Speaker.bot. Open Speaker.bot and make sure it's allowed to connect to other apps, then check the address in TTS engine.",
      );
    }
    if (engine === 'ttsmonster') {
      if (!ttsmonster.apiKey) return t('TTS Monster needs your key. Paste it in TTS engine.');
      return ttsmonster.voiceId ? '' : t('Pick a TTS Monster voice in TTS engine.');
    }
    if (engine === 'talkmodachi') {
      return talkmodachi.volume === 0 ? t('Talkmodachi volume is at 0. Turn it up in TTS engine.') : '';
    }
    const { aliases, defaultAliasId, engines, masterVolume } = nativeTts;
    // When defaultAliasId matches no alias the first one is judged instead, so only an empty list
    // leaves no voice.
    const voice = aliases.find(({ id }) => id === defaultAliasId) ?? aliases[0];
    if (!voice) return t('Built-in TTS has no voice yet. Add one in TTS engine.');
    // Only an explicit false counts as turned off.
    if (own(own(engines, voice.engine), 'enabled') === false) {
      return t(
        'Your default Built-in TTS voice needs {engine}, which is turned off. Turn it on or pick another voice in TTS engine.',
        { engine: t(engineName(voice.engine)) },
      );
    }
    // Only the voice picked above matters here; other lost voices don't keep the engine from
    // speaking, and checkSpeech lists them separately.
    if (facts.lostVoices.some(({ id }) => id === voice.id)) {
      return t('{engine} no longer has your default voice "{name}". Pick another voice in TTS engine.', {
        engine: t(engineName(voice.engine)),
        name: voice.name || t('(unnamed)'),
      });
    }
    return masterVolume === 0 ? t('Built-in TTS volume is at 0. Turn it up in TTS engine.') : '';
  }

  /** Which check says what keeps our page from playing. */
  function whatIsMissing() {
    // The order goes from the broadest cause to the narrowest, and the first match wins. For
    // example, an OBS on this PC that can be read but has no 'ttsaudio' source gives 'ttssink';
    // with that source present, no other check is named.
    if (obs.isOpen === false) return 'obs';
    if (obs.has && obs.elsewhere) return 'obselsewhere';
    if (obs.has) return obs.ownSources.some(({ kind }) => kind === 'ttsaudio') ? undefined : 'ttssink';
    if (obs.isUnused) return undefined;
    return settings.actions.obs.enabled ? 'obsws' : 'obslink';
  }

  const reason = whyMute();
  if (reason) return { reason };
  // The pages are those that answered the ping, so one of kind 'ttsaudio' is enough, even where
  // OBS itself can't be read.
  if (!playsInObs(engine) || pages.some(({ kind }) => kind === 'ttsaudio')) return null;
  const causedBy = whatIsMissing();
  return {
    reason: t(
      'It plays through the "TTS audio" source in OBS, which isn\'t loaded, so viewers won\'t hear it.',
    ),
    lacksSource: true,
    ...(causedBy && { causedBy }),
  };
}
