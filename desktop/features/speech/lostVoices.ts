/*
 * Looks up the voice of each alias at its service and keeps the aliases whose voice is missing. A
 * check broadcasts and adds or resolves the notice only when its result differs from the last one.
 * `start` checks at once, while `follow` asks for a delayed check if the settings differ from
 * those that the last check began with.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { EngineVoice } from '#shared/contract/speech.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { ttsEngines } from '#shared/speechCatalog.ts';
import { inARow } from '#shared/written.ts';
import { coalesce } from '../../lib/coalesce.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import { isSwitchedOff } from './alias.ts';

const KEY = 'speech:lost-voices';
/** Once: whoever dismisses it knows. */
const AGAIN_MS = 365 * 24 * 3600 * 1000;
/** A key or a region is typed letter by letter. */
const TYPED_MS = 3000;
const PAID = new Set(ttsEngines(false).flatMap(({ id, needsCreds }) => (needsCreds ? [id] : [])));

interface Deps {
  store: Pick<Store, 'settings'>;
  listVoices: (engine: string, refresh: boolean) => Promise<readonly EngineVoice[]>;
  broadcast: Broadcast;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  t: Translate;
}

/** The streamer's voices that their service no longer has. What it doesn't tell is no loss. */
export function createLostVoices({ store, listVoices, broadcast, notifications, t }: Deps) {
  let lost: readonly VoiceAlias[] = [];
  // An alias counts here by engine and voice only, so a new name alone makes `follow` ask for
  // nothing. The engines' settings count whole: a corrected key leads to a new check.
  const wanted = () => {
    const { aliases, engines } = store.settings.nativeTts;
    return JSON.stringify([aliases.map(({ engine, voice }) => [engine, voice]), engines]);
  };
  let seen = '';

  async function isLost({ engine, voice }: VoiceAlias) {
    if (!voice || !PAID.has(engine) || isSwitchedOff(store.settings.nativeTts, engine)) return false;
    // A failed request becomes an empty list, and the next line takes an empty list as "unknown",
    // not as "all gone".
    const voices = await listVoices(engine, false).catch(() => []);
    return voices.length > 0 && !voices.some(({ id }) => id === voice);
  }

  async function check(): Promise<readonly VoiceAlias[]> {
    // Noted before the first await, so settings that change while the services answer still differ
    // from it, and `follow` asks again.
    seen = wanted();
    const before = JSON.stringify(lost);
    const { aliases } = store.settings.nativeTts;
    const found: VoiceAlias[] = [];
    for (const alias of aliases) if (await isLost(alias)) found.push(alias);
    lost = found;
    // A first check without losses ends here, since "[]" equals "[]".
    if (JSON.stringify(lost) === before) return lost;
    broadcast('lostVoices', { aliasIds: lost.map(({ id }) => id) });
    if (lost.length === 0) notifications.resolveByKey(KEY);
    else {
      notifications.add({
        type: 'warning',
        category: 'alert',
        title: t("Some of your voices can't speak any more"),
        body: t('Their service no longer has them: {names}. Pick other voices in TTS, Voices.', {
          names: inARow(lost.map(({ name }) => name || t('(unnamed)'))),
        }),
        link: { tab: 'ttsVoices' },
        dedupKey: KEY,
        cooldownMs: AGAIN_MS,
      });
    }
    return lost;
  }
  const soon = coalesce(() => void check(), TYPED_MS);

  return {
    check,
    ids: () => lost.map(({ id }) => id),
    start: () => void check(),
    follow() {
      if (wanted() !== seen) soon.request();
    },
    stop: soon.cancel,
  };
}
