import { clamp } from '#shared/settings/rules.ts';
import { ownFileAddress } from '../../../services/fileAddresses.ts';
import { playPreset } from './chimePresets.ts';

/** The preset of a sound file of the streamer's own. */
export const OWN_FILE = 'custom';

const MOST_DECODED = 8;
/** A page that nobody has clicked yet may not sound. What it missed must not burst out later. */
const LATE_MS = 1000;

/** Plays short sounds. One that can't be played is none: chat and alerts go on without it. */
export function createChimeSink() {
  let context: AudioContext | undefined;
  const decoded = new Map<string, Promise<AudioBuffer>>();

  function decode(audio: AudioContext, file: string) {
    const known = decoded.get(file);
    if (known) return known;
    if (decoded.size > MOST_DECODED) decoded.clear();
    const buffer = fetch(ownFileAddress(file))
      .then(answer => answer.arrayBuffer())
      .then(bytes => audio.decodeAudioData(bytes));
    decoded.set(file, buffer);
    buffer.catch(() => decoded.delete(file));
    return buffer;
  }

  async function playFile(audio: AudioContext, file: string, volume: number, rate: number) {
    const sound = audio.createBufferSource();
    sound.buffer = await decode(audio, file);
    sound.playbackRate.value = rate;
    const loudness = audio.createGain();
    loudness.gain.value = volume;
    sound.connect(loudness).connect(audio.destination);
    sound.start();
  }

  async function play(preset: string, volume: number, file = '', rate = 1) {
    if (volume === 0 || (preset === OWN_FILE && !file)) return;
    try {
      context ??= new AudioContext();
      if (context.state === 'suspended') {
        const asked = performance.now();
        await context.resume();
        if (performance.now() - asked > LATE_MS) return;
      }
      const loudness = clamp(volume, 0.001, 1);
      if (preset === OWN_FILE) await playFile(context, file, loudness, rate);
      else playPreset(context, preset, loudness);
    } catch (error) {
      console.warn(`[sounds] ${(error as Error).message}`);
    }
  }

  return Object.assign(play, {
    /** Makes a file ready, which takes longer than a frame. */
    async prepare(file: string) {
      context ??= new AudioContext();
      await decode(context, file);
    },
  });
}

/** For whoever tries a sound out: always on this PC. */
export const playChime = createChimeSink();
