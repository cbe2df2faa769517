import type { AlertSpeechEngine } from '#shared/contract/alertBox.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isGiftRemoved, type Removal } from '#shared/removal.ts';
import { SPEECH_SERVICES, ttsEngineOf } from '#shared/speechCatalog.ts';
import { inTime } from '../../lib/inTime.ts';
import { createTimers } from '../../lib/timers.ts';
import { withoutLinks } from '../../platforms/botRules/index.ts';
import type { Settings } from '../../store/index.ts';
import type { SpeakNow } from '../actions/speakNow.ts';

const KEY_MS = 60_000;
/** A voice from the internet may take a while. */
const SOUND_MS = 10_000;

interface Deps {
  settings: () => Settings;
  speakNow: SpeakNow;
  /** Waits for the sound. False when there is none. */
  sayAloud: (text: string) => Promise<boolean>;
  /** What is heard of a text. */
  aloud: (text: string) => string;
  isSpeakerBotConnected: () => boolean;
  t: Translate;
}

interface Alert {
  text: string;
  platform: string;
  user: string;
  userId?: string;
  messageId?: string;
}
type Spoken = { ok: true; queued?: true } | { ok: false; error: string };

/** Alerts that are read aloud. */
export function createAlertSpeech(deps: Deps) {
  const { settings, speakNow, sayAloud, aloud, isSpeakerBotConnected, t } = deps;
  const timers = createTimers();
  /** By key, when it was first asked for. */
  const spoken = new Map<string, number>();
  /** Those that leave room for the alert's own sound, with what ends their wait. */
  const delayed = new Map<Alert, () => void>();

  /** Why this engine can't speak right now; empty when it can. */
  function problemOf(engine: AlertSpeechEngine): string {
    if (engine === 'speakerbot' && !isSpeakerBotConnected()) return t('Speaker.bot is not connected');
    const { apiKey, voiceId } = settings().ttsmonster;
    if (engine === 'ttsmonster' && !(apiKey && voiceId)) {
      return t('TTS Monster needs its API key and a voice');
    }
    return '';
  }

  return {
    state() {
      const engine = ttsEngineOf(settings());
      const reason = problemOf(engine);
      return { engine, label: t(SPEECH_SERVICES[engine]), ready: !reason, reason };
    },

    /** Several pages show one alert at once. True for the first of them; a refusal afterwards doesn't undo it. */
    isNew(key: string) {
      const now = Date.now();
      for (const [known, at] of spoken) if (now - at > KEY_MS) spoken.delete(known);
      if (spoken.has(key)) return false;
      spoken.set(key, now);
      return true;
    },

    /** At once it ends with the speech; after a delay, which leaves room for the alert's own sound, right away. */
    async speak(alert: Alert, delayMs: number): Promise<Spoken> {
      const { text: said, ...msg } = alert;
      const text = withoutLinks(said, msg.user);
      const run = () =>
        speakNow({ text, msg, label: 'Alert' }).catch((error: Error) => ({
          ok: false,
          detail: error.message,
        }));
      if (delayMs === 0) {
        const { ok, detail } = await run();
        return ok ? { ok } : { ok, error: detail };
      }
      const cancel = timers.after(delayMs, async () => {
        delayed.delete(alert);
        const { ok, detail } = await run();
        if (!ok) console.warn('[alertbox] spoken alert not spoken:', detail);
      });
      delayed.set(alert, cancel);
      return { ok: true, queued: true };
    },
    /** What speaks already, the speech queue takes out. */
    noteRemoval(removal: Removal) {
      for (const [alert, cancel] of delayed) {
        if (!isGiftRemoved({ ...alert }, removal)) continue;
        cancel();
        delayed.delete(alert);
      }
    },

    /** For the streamer, who waits for a sound or for the reason why there is none. */
    async tryOut(text: string): Promise<Spoken> {
      const silence = t("The engine didn't answer. Check that it's running and that its volume is up.");
      try {
        const isHeard = await inTime(SOUND_MS, sayAloud(aloud(text)), silence);
        return isHeard ? { ok: true } : { ok: false, error: silence };
      } catch (error) {
        return { ok: false, error: (error as Error).message };
      }
    },
    stop: timers.stop,
  };
}
export type AlertSpeech = ReturnType<typeof createAlertSpeech>;
