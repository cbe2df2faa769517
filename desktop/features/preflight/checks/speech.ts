import { verbatim } from '#shared/msg.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { sentences } from '#shared/sentences.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import {
  audienceWord,
  effectiveAudience,
  READ_ALOUD_PLATFORMS,
  SPEECH_SERVICES,
  ttsEngineOf,
} from '#shared/speechCatalog.ts';
import { inARow } from '#shared/written.ts';
import { inTime } from '../../../lib/inTime.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import { kindLabel } from '../facts/ownSources.ts';
import { hasVoice, unheardBecause } from './speechEngines.ts';

const TEST_LINE = verbatim('Pre-stream check. Text to speech is working.');
const SPOKEN_MS = 8000;
const VOICES_SHOWN = 10;

export interface SpeechDeps {
  /** Through the engine in use. False when it can't. */
  sayAloud: (text: string) => Promise<boolean>;
  /** Whether the last try made no sound. */
  wasSilent: () => boolean;
  /** At this moment. */
  isOnAir: () => boolean;
  t: Translate;
  tp: TranslateCount;
}

/** Whether chat is read aloud, to whom, and whether anybody hears it. */
export async function checkSpeech(deps: SpeechDeps, facts: Facts & { audible: boolean }, add: Add) {
  const { sayAloud, wasSilent, isOnAir, t, tp } = deps;
  const { settings, speakerBotVoices: voices, audible } = facts;
  const { voice } = settings.speakerBot;
  const engineFix = openPage('engine', t);
  const id = ttsEngineOf(settings);
  const engine = t(SPEECH_SERVICES[id]);

  /** True when what is said now would be heard. */
  function checkEngine(isWanted: boolean): boolean {
    const unheard = unheardBecause(facts, id, t);
    if (unheard) {
      const { reason, lacksSource, causedBy } = unheard;
      const label = lacksSource
        ? t("{engine} won't be heard on stream", { engine })
        : t("{engine} won't speak", { engine });
      const fix = lacksSource ? openPage('sources', t, kindLabel('ttsaudio')) : engineFix;
      add(isWanted ? 'fail' : 'info', label, { detail: reason, fix, ...(causedBy && { causedBy }) });
      return false;
    }
    const isSpeakerBot = id === 'speakerbot';
    if (isSpeakerBot && voice && !hasVoice(facts, voice)) {
      const known = voices?.slice(0, VOICES_SHOWN).map(({ name }) => name) ?? [];
      const detail = t('Available: {value}', { value: inARow(known) });
      const label = t('Speaker.bot voice "{voice}" doesn\'t exist', { voice });
      add(isWanted ? 'fail' : 'info', label, { detail, fix: engineFix });
      return false;
    }
    const found = t('Connected. Voices found: {count}.', { count: voices?.length ?? 0 });
    const using = voice && t('Using "{voice}".', { voice });
    const detail = isSpeakerBot ? sentences([found, using]) : '';
    add('pass', t('{engine} is ready', { engine }), { detail });
    return true;
  }

  function checkAudience(
    platform: string,
    { cheerSpeakBits: bits = 0, readAutomatedMessages }: ReadAloudRules,
  ) {
    const audience = effectiveAudience(settings.tts, platform);
    const words = { platform: platformLabel(platform), aud: t(audienceWord(audience)) };
    const notes = [
      platform === 'twitch' &&
        bits > 0 &&
        tp(bits, 'cheers of 1 bit or more are always read', 'cheers of {bits} bits or more are always read', {
          bits,
        }),
      readAutomatedMessages && t('reads automated messages'),
    ];
    const label =
      audience === 'everyone'
        ? t('{platform} TTS reads everyone', words)
        : t('{platform} TTS reads {aud} and up', words);
    add('pass', label, { detail: notes.filter(Boolean).join(' · ') });
  }

  function addSilence() {
    const detail = t("The engine didn't answer. Check that it's running and that its volume is up.");
    add('fail', t('Test line failed to speak'), { detail, fix: engineFix });
  }
  async function speakTestLine() {
    if (isOnAir()) return add('info', t("Skipped the spoken test because you're live"));
    if (await inTime(SPOKEN_MS, sayAloud(TEST_LINE), 'late').catch(() => false)) {
      const detail = t(
        "You should have heard: “Pre-stream check. Text to speech is working.” If you didn't, check the engine's output device.",
      );
      return add('pass', t('Spoke a test line'), { detail });
    }
    addSilence();
  }

  const read = READ_ALOUD_PLATFORMS.flatMap(platform => {
    const rules = settings.tts[platform];
    return rules?.enabled ? [{ platform, rules }] : [];
  });
  if (read.length === 0) {
    add('info', t('Chat TTS is off on every platform'), { fix: openPage('audience', t) });
  }
  const isHeard = checkEngine(read.length > 0);
  const { lostVoices: lost } = facts;
  if (lost.length > 0) {
    const names = inARow(lost.map(({ name }) => name || t('(unnamed)')));
    const detail = t('Their service no longer has them: {names}. Pick other voices in TTS, Voices.', {
      names,
    });
    add('warn', t("Some of your voices can't speak any more"), { detail, fix: openPage('voices', t) });
  }
  for (const { platform, rules } of read) checkAudience(platform, rules);
  if (isHeard && audible) await speakTestLine();
  // A check that stays quiet doesn't take away what a spoken one has found.
  else if (isHeard && wasSilent()) addSilence();
}
