import { removeById } from '#shared/byId.ts';
import { MOST_VIEWERS, type VoiceAlias } from '#shared/settings/nativeTts.ts';
import { DEFAULT_SETUP_VOICE, newAliasId, type SpeechEngine } from '#shared/speechCatalog.ts';
import type { Speech } from '../useSpeech.ts';

/** A name that no voice has yet. Viewers type it, in any language. */
function freeName(aliases: readonly VoiceAlias[]) {
  const names = new Set(aliases.map(({ name }) => name));
  let number = aliases.length + 1;
  while (names.has(`Voice ${number}`)) number += 1;
  return `Voice ${number}`;
}

/** Speaks at once: in a free voice, or as the computer does by itself. */
export function newAlias(aliases: readonly VoiceAlias[], engines: readonly SpeechEngine[]): VoiceAlias {
  const hasMicrosoft = engines.some(({ id }) => id === 'edge') || engines.length === 0;
  return {
    id: newAliasId(),
    name: freeName(aliases),
    engine: hasMicrosoft ? 'edge' : engines[0]!.id,
    voice: hasMicrosoft ? DEFAULT_SETUP_VOICE : '',
    rate: 0,
    pitch: 0,
    volume: 100,
  };
}

/** Nothing points at a voice that is gone. */
export function withoutAlias(cfg: Speech, id: string): Partial<Speech> {
  const unlessGone = (chosen: string) => (chosen === id ? '' : chosen);
  return {
    aliases: removeById(cfg.aliases, id),
    defaultAliasId: unlessGone(cfg.defaultAliasId),
    highlightAliasId: unlessGone(cfg.highlightAliasId),
    ignoredAliasIds: cfg.ignoredAliasIds.filter(one => one !== id),
  };
}

type Locks = Pick<Speech, 'userVoices' | 'lockedVoices'>;

/** The streamer's choice for a viewer, which the viewer can't change. */
export function withLock({ userVoices, lockedVoices }: Locks, viewer: string, aliasId: string): Locks {
  const others = Object.entries(userVoices).filter(([name]) => name !== viewer);
  // Once there is no room, the viewer who chose first uses the default voice again.
  if (others.length >= MOST_VIEWERS) {
    others.splice(
      others.findIndex(([name]) => !lockedVoices.includes(name)),
      1,
    );
  }
  return {
    userVoices: Object.fromEntries([...others, [viewer, aliasId]]),
    lockedVoices: lockedVoices.includes(viewer) ? lockedVoices : [...lockedVoices, viewer],
  };
}

export const withoutLock = ({ userVoices, lockedVoices }: Locks, viewer: string): Locks => ({
  userVoices: Object.fromEntries(Object.entries(userVoices).filter(([name]) => name !== viewer)),
  lockedVoices: lockedVoices.filter(name => name !== viewer),
});
