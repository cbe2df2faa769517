import { readVoiceAlias } from '#shared/settings/nativeTts.ts';
import { cut, isText, membersOf, toText } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';
import { getDefault, resolve } from './alias.ts';
import type { AppVoices, Spoken } from './appVoices.ts';
import { onlyVoice } from './speechApi.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  native: AppVoices;
}

interface Asked {
  aliasId?: unknown;
  aliasName?: unknown;
  text?: unknown;
  overrides?: unknown;
  local?: unknown;
}

/**
 * Lets the streamer hear a voice, also one that isn't saved yet, whatever the rules for viewers say. Null when there is
 * none to hear.
 */
export const createVoiceTest =
  ({ store, native }: Deps) =>
  ({ aliasId, aliasName, text, overrides, local }: Asked): Spoken | null => {
    const speech = store.settings.nativeTts;
    const key = toText(aliasId) || toText(aliasName);
    const changes = membersOf(overrides);
    // A voice without a name is the one that the engine speaks with by itself.
    const isWhole = Boolean(changes.engine) && isText(changes.voice);
    const unsaved = speech.aliases.length === 0 && isWhole ? { id: 'preview', name: 'preview' } : undefined;
    const alias = (key ? resolve(speech.aliases, key) : getDefault(speech)) ?? unsaved;
    const voice = alias && readVoiceAlias({ ...alias, ...changes, id: alias.id });
    if (!voice) return null;
    const words = cut(toText(text) || 'Sendaro native TTS test', 400);
    const heard = { isPaid: true, bypassGate: true } as const;
    const request = { text: words, user: 'test', platform: 'test', readUsername: false, ...heard };
    const { speaking, ...rest } = onlyVoice(speech, voice);
    const unlimited = { ...rest, speaking: { ...speaking, maxCharsPerClip: 0 } };
    return native.speak(request, unlimited, { local: local === true });
  };
