/** One clip for the page that plays speech aloud. */
export interface SpeechClip {
  engine: string;
  /** Null for a clip that nobody waits for. */
  id: string | null;
  /** The address of the sound. */
  src: string;
  /** 0 to 1. */
  volume?: number;
  /** The output device; without one the system's own. */
  sinkId?: string | null;
}

export interface SpeechRoutes {
  /** The page that plays speech tells how far it is. `reason` says why a clip ended. */
  'POST /api/native-tts/event': {
    body: { type: 'started' | 'ended'; id: string; reason?: string };
    answer: { ok: true };
  };
}

export interface SpeechFrames {
  ttsAudio: SpeechClip;
  /** "stop" ends the clip that plays and forgets those that wait, the others do one of the two. */
  'tts:control': { action: 'skip' | 'stop' | 'clearPending' };
}
