import type { RelayStatus } from '#shared/contract/relay.ts';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import type { Settings } from '../../store/index.ts';
import type { Sending } from './youtubeLive/sending.ts';

/** What sends the stream to the platforms, on this PC or in the cloud. Whoever only acts on a stream needn't know where. */
export interface Simulcast {
  /** As it stood at most so long ago. Null where nobody answers, and nobody is signed in. */
  status(maxAgeMs?: number): Promise<Partial<RelayStatus> | null>;
  /** Those that it goes by; null while they aren't known. */
  settings(): Partial<Settings['relay']> | null;
  /** What it would have put right before a stream; null while nothing is sent through it. */
  readiness(): Promise<RelayCheckItem[] | null>;
  sendingToYoutube(): Promise<Sending>;

  /** One of the streamer's platforms, by its id. */
  enable(id: string, enabled: boolean): Promise<unknown>;
  /** The platforms get what a private test kept from them. */
  endTest(): Promise<unknown>;
  stopVideo(): Promise<unknown>;
  /** On every platform, where what sent the stream is gone or out of reach. */
  end(): Promise<unknown>;
}

/** The one that the streamer has chosen by then. `onEnd`: somebody ends the stream here. */
export const chosenSimulcast = (chosen: () => Simulcast, onEnd: () => void): Simulcast => ({
  status: maxAgeMs => chosen().status(maxAgeMs),
  settings: () => chosen().settings(),
  readiness: () => chosen().readiness(),
  sendingToYoutube: () => chosen().sendingToYoutube(),
  enable: (id, enabled) => chosen().enable(id, enabled),
  endTest: () => chosen().endTest(),
  stopVideo: () => chosen().stopVideo(),
  end() {
    onEnd();
    return chosen().end();
  },
});
