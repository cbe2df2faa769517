import { type CompiledCensor, compileCensor } from '#shared/censor/index.ts';
import type { Censor } from '#shared/settings/censor.ts';

const compiled = new WeakMap<Censor, CompiledCensor>();

/** Censors texts as the streamer chose; null shows them as they are. Every line asks, so it is made once. */
export function chatCensor(settings: Censor) {
  if (!settings.enabled || !settings.affectChat) return null;
  const censor = compiled.get(settings) ?? compileCensor(settings);
  compiled.set(settings, censor);
  return censor.apply;
}

/** A name, which may be any words, as viewers may read it. Most platforms have "_" where others have a blank. */
export function nameForViewers(settings: Censor, name: string) {
  const censor = chatCensor(settings);
  return censor ? name.split('_').map(censor).join('_') : name;
}
