import { type SpeechEngine, ttsEngines } from '#shared/speechCatalog.ts';
import { t } from '../../i18n/index.ts';
import { usePanel } from '../../live/panel.ts';
import { apiRequest } from '../../services/api.ts';
import { isMac } from '../../services/system.ts';

const ALL = ttsEngines(isMac);

export const engineOf = (id: string) => ALL.find(engine => engine.id === id);
/** An engine that this build lacks may still stand in older settings. */
export const engineName = (id: string) => engineOf(id)?.name ?? id;

/** What speaks while no voice is chosen: the streamer's own services have none then. */
export function voicelessText(engine: string, none: string) {
  if (engine === 'sapi') return t("Your computer's voice");
  return engineOf(engine)?.needsCreds ? none : t('Its usual voice');
}

/** The app's own engines that can speak on this computer. Null until the app has told. */
export function useEngines(): readonly SpeechEngine[] | null {
  const { value } = usePanel(() => apiRequest('GET /api/native-tts/engines'), {});
  if (!value) return null;
  const available = new Set(value.engines.filter(engine => engine.available).map(({ id }) => id));
  return ALL.filter(({ id }) => available.has(id));
}
