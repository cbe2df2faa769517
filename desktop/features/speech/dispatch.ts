import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { TtsRequest } from '#shared/contract/speech.ts';
import { type OutsideEngineId, ttsEngineOf } from '#shared/speechCatalog.ts';
import type { SpeechDispatch } from '../../hub/index.ts';
import type { Store } from '../../store/index.ts';
import type { AppVoices } from './appVoices.ts';
import type { EngineHealth } from './engineHealth.ts';
import type { HandedOver, SpeakOutside } from './outside/speak.ts';
import type { WithName } from './spokenName.ts';
import type { VoiceGate } from './voiceGate.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  broadcast: Broadcast;
  gate: Pick<VoiceGate, 'check' | 'noteSpoke'>;
  native: AppVoices;
  speakOutside: SpeakOutside;
  health: Pick<EngineHealth, 'recordSkip'>;
  record: (dispatch: SpeechDispatch) => void;
  withName: WithName;
  /** Logs what becomes of each line. */
  verbose: boolean;
}

/** Hands a chosen line to the engine that the streamer picked. No engine ever holds up chat. */
export function createDispatch(deps: Deps) {
  const { store, broadcast, gate, native, speakOutside, health, record, withName, verbose } = deps;

  /** The gate was asked already. */
  function speakNative(request: TtsRequest, sender: ShownMessage): HandedOver {
    const spoken = native.speak({ ...request, sender, bypassGate: true }, store.settings.nativeTts);
    return spoken.ok ? spoken : { ok: false, error: spoken.reason };
  }

  function speakElsewhere(engine: OutsideEngineId, text: string, request: TtsRequest, sender: ShownMessage) {
    const handed = speakOutside(engine, text, { ...request, sender });
    if (handed.down) health.recordSkip({ engine, reason: handed.down });
    if (handed.ok) gate.noteSpoke({ ...request, sender });
    return handed;
  }

  return function dispatch(request: TtsRequest, message: ShownMessage) {
    const { platform, user, isPaid } = request;
    const spoken = withName(request);
    const engine = ttsEngineOf(store.settings);
    const startedAt = Date.now();

    function speak(): HandedOver {
      // Ahead of everything else: whoever is muted is read by no engine, nor by a tool that listens to the frames.
      const verdict = gate.check({ platform, user, isPaid, sender: message }, store.settings.nativeTts);
      if (!verdict.allowed) return { ok: false, error: `gate: ${verdict.reason}` };
      broadcast('tts', { tts: request });
      return engine === 'native'
        ? speakNative(request, message)
        : speakElsewhere(engine, spoken, request, message);
    }

    let result: HandedOver;
    try {
      result = speak();
    } catch (error) {
      result = { ok: false, error: (error as Error).message };
      console.warn('[tts] dispatch failed:', result.error);
    }
    const { ok, error = '', alias } = result;
    if (verbose)
      console.log('[tts]', engine, ok ? `speaks as ${alias}:` : `skips (${error}):`, spoken.slice(0, 80));
    const completedAt = Date.now();
    record({ engine, platform, user, startedAt, completedAt, ok, error, textLen: spoken.length });
  };
}
