import { type CompiledCensor, censorName, compileCensor } from '#shared/censor/index.ts';
import type { Censor } from '#shared/settings/censor.ts';
import { viewersLanguage } from '../i18n/index.ts';

const compiled = new WeakMap<Censor, { language: string; censor: CompiledCensor }>();

/** Censors texts as the streamer chose; null shows them as they are. Every line asks, so it is made once. */
export function chatCensor(settings: Censor) {
  if (!settings.enabled || !settings.affectChat) return null;
  const language = viewersLanguage();
  const known = compiled.get(settings);
  if (known?.language === language) return known.censor.apply;
  const censor = compileCensor(settings, language);
  compiled.set(settings, { language, censor });
  return censor.apply;
}

/** A name as viewers may read it. */
export function nameForViewers(settings: Censor, name: string) {
  const censor = chatCensor(settings);
  return censor ? censorName(censor, name) : name;
}
