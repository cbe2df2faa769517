import { type CompiledCensor, censorName, compileCensor } from '#shared/censor/index.ts';
import type { Censor } from '#shared/settings/censor.ts';

const compiled = new WeakMap<Censor, CompiledCensor>();

/** Censors texts as the streamer chose; null shows them as they are. Every line asks, so it is made once. */
export function chatCensor(settings: Censor) {
  if (!settings.enabled || !settings.affectChat) return null;
  const censor = compiled.get(settings) ?? compileCensor(settings);
  compiled.set(settings, censor);
  return censor.apply;
}

/** A name as viewers may read it. */
export function nameForViewers(settings: Censor, name: string) {
  const censor = chatCensor(settings);
  return censor ? censorName(censor, name) : name;
}
