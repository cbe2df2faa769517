interface AlertVideo {
  name: string;
  /** As the settings hold it: `/alert-media/<name>`. */
  url: string;
  bytes: number;
  addedAt: number;
  /** An alert plays it, so it can't be deleted. */
  inUse: boolean;
}

export type AlertSpeechEngine = 'native' | 'speakerbot' | 'ttsmonster' | 'talkmodachi';

export interface AlertBoxRoutes {
  'GET /api/alert-media': { answer: { ok: true; maxBytes: number; files: AlertVideo[] } };
  /** The body is the file itself. */
  'POST /api/alert-media': {
    answer: { ok: true; name: string; url: string; bytes: number; kind: 'webm' | 'mp4' };
  };
  'DELETE /api/alert-media/:name': { answer: { ok: true } };
  /** Which engine would speak an alert, and what keeps it from it. */
  'GET /api/alertbox/tts': {
    answer: {
      ok: true;
      engine: AlertSpeechEngine;
      label: string;
      ready: boolean;
      reason: string;
      productionMode: boolean;
    };
  };
  /** Several pages show the same alert: those that send the same `key` within a minute speak it once. */
  'POST /api/alertbox/speak': {
    body: {
      text: string;
      key?: string;
      platform?: string;
      user?: string;
      /** Whoever is banned isn't read out any more. */
      userId?: string;
      /** Nor is what a moderator removes. */
      messageId?: string;
      delayMs?: number;
      test?: boolean;
    };
    answer: { ok: true; engine?: AlertSpeechEngine; duplicate?: true; queued?: true };
  };
}
