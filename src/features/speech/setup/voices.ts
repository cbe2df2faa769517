import { useEffect, useState } from 'react';
import type { EngineVoice } from '#shared/contract/speech.ts';
import {
  DEFAULT_SETUP_VOICE,
  newAliasId,
  prettyVoiceName,
  stripVoiceNote,
  voicesForLanguage,
} from '#shared/speechCatalog.ts';
import { getLanguage } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { voicelessText } from '../engines.ts';
import { type Speech, useSpeech } from '../useSpeech.ts';

/** Those that need no key. Microsoft's sound best, but not every build can reach them. */
const FREE = ['edge', 'sapi'];

async function findEngine() {
  const { engines } = await apiRequest('GET /api/native-tts/engines');
  return FREE.find(id => engines.some(one => one.id === id && one.available)) ?? 'edge';
}

const defaultAlias = ({ aliases, defaultAliasId }: Pick<Speech, 'aliases' | 'defaultAliasId'>) =>
  aliases.find(({ id }) => id === defaultAliasId) ?? aliases[0];

/** The streamer's default voice becomes this one; it is made where there is none. */
function withDefaultVoice(cfg: Speech, engine: string, voice: string, name: string): Partial<Speech> {
  const current = defaultAlias(cfg);
  if (current) {
    return { aliases: cfg.aliases.map(alias => (alias === current ? { ...alias, engine, voice } : alias)) };
  }
  const made = { id: newAliasId(), name, engine, voice, rate: 0, pitch: 0, volume: 100 };
  return { aliases: [made], defaultAliasId: made.id };
}

function optionsOf(engine: string, voices: readonly EngineVoice[]) {
  const options = voicesForLanguage(voices, getLanguage()).map(({ id, name, culture }) => ({
    value: id,
    name: stripVoiceNote(name),
    label: `${stripVoiceNote(name)} (${culture})`,
  }));
  // What the streamer's system speaks with when nobody names a voice.
  if (engine === 'sapi')
    return [{ value: '', name: 'Voice 1', label: voicelessText(engine, '') }, ...options];
  const usual = prettyVoiceName(DEFAULT_SETUP_VOICE);
  return options.length > 0
    ? options
    : [{ value: DEFAULT_SETUP_VOICE, name: stripVoiceNote(usual), label: usual }];
}

/** The voice that the setup ends with. */
export function useVoiceChoice() {
  const { cfg, writeCfg } = useSpeech();
  const [picked, setPicked] = useState<string | null>(null);
  /** Known long before its voices, which a new streamer may not wait for. */
  const [engine, setEngine] = useState('edge');
  const { value, error, ask } = useAnswer(async () => {
    const found = await findEngine();
    setEngine(found);
    return apiRequest('GET /api/native-tts/voices/:engine', { params: { engine: found } });
  });
  useEffect(() => void ask(), [ask]);

  const options = optionsOf(engine, value?.voices ?? []);
  const alias = defaultAlias(cfg);
  const own = alias?.engine === engine && alias.voice;
  // One in another language stays what it is.
  if (own && !options.some(option => option.value === own)) {
    options.unshift({ value: own, name: own, label: prettyVoiceName(own) });
  }
  const usual = options.find(option => option.value === DEFAULT_SETUP_VOICE) ?? options[0]!;
  const chosen = options.find(option => option.value === (picked ?? (own || usual.value))) ?? usual;

  return {
    engine,
    options,
    chosen,
    choose: setPicked,
    isLoading: !value && !error,
    /** What a sample is spoken with before anything is saved. */
    sample: {
      aliasId: alias?.id,
      overrides: { engine, voice: chosen.value, rate: 0, pitch: 0, volume: 100 },
    },
    save: () => writeCfg(withDefaultVoice(cfg, engine, chosen.value, chosen.name)),
  };
}
export type VoiceChoice = ReturnType<typeof useVoiceChoice>;
