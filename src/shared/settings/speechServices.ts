/** Speech programs and services beside the app's own speech. */
import { cut, isList, isText, own, strict, toText } from './rules.ts';
import { section } from './schema.ts';

export const speakerBot = section({
  enabled: false,
  host: '127.0.0.1',
  port: 7580,
  password: '',
  /** Empty: the program's own default. */
  voice: '',
});

export interface CharacterVoice {
  voiceId: string;
  voiceName: string;
}

function characterVoices(value: unknown): CharacterVoice[] | undefined {
  if (!isList(value)) return undefined;
  const voices = new Map<string, CharacterVoice>();
  for (const item of value.slice(0, 50)) {
    const id = own(item, 'voiceId');
    if (!isText(id) || !id.trim() || voices.has(id)) continue;
    voices.set(id, { voiceId: cut(id.trim(), 128), voiceName: cut(toText(own(item, 'voiceName')), 80) });
  }
  return [...voices.values()];
}

export const ttsmonster = section({
  apiKey: '',
  /** Empty: the service's own address. */
  host: '',
  voiceId: '',
  voiceName: '',
  /** Leaves out mentions of other viewers. */
  filterUsernames: false,
  volume: 100,
  previewInApp: false,
  /** Reads "Name: text" in the voice of that name. */
  multiVoiceEnabled: false,
  multiVoiceVoices: strict(characterVoices, []),
});

export const talkmodachi = section({
  /** Empty: the public server. */
  url: '',
  lang: 'useng',
  pitch: 50,
  speed: 50,
  quality: 50,
  tone: 50,
  accent: 50,
  intonation: 2,
  volume: 100,
  previewInApp: false,
});
