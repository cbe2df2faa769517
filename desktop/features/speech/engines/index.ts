import type { EngineVoice } from '#shared/contract/speech.ts';

/** What an engine may be told: of the voice that the streamer made, and of its own settings. Each reads what it knows. */
export interface EngineOptions {
  voice?: unknown;
  /** -100 to 100, as is the pitch. */
  rate?: unknown;
  pitch?: unknown;
  modelId?: unknown;
  stability?: unknown;
  similarity?: unknown;
  style?: unknown;
  /** The mode that the voice works in. */
  engine?: unknown;
  sampleRate?: unknown;
  lang?: unknown;
  apiKey?: unknown;
  region?: unknown;
  accessKeyId?: unknown;
  secretAccessKey?: unknown;
}

export interface Sound {
  body: Buffer;
  contentType: string;
}

/** One way to make speech, always at full volume: whoever plays it turns it down. Failures are sentences for the streamer. */
export interface TtsEngine {
  /** Lower case: an alias names it, and its settings lie under it. */
  id: string;
  name: string;
  /** It can work on this computer, with this build. */
  available: boolean;
  /** Given the engine's own settings. `refresh`: not from memory. */
  listVoices(options: EngineOptions & { refresh?: boolean }): Promise<EngineVoice[]>;
  synthesize(text: string, options: EngineOptions): Promise<Sound>;
}

/** The app's own engines, in the order of every list. */
export function createEngines(all: readonly TtsEngine[]) {
  return {
    get: (id: string) => all.find(engine => engine.id === id.toLowerCase()),
    list: () => all.map(({ id, name, available }) => ({ id, name, available })),
  };
}
export type Engines = ReturnType<typeof createEngines>;
