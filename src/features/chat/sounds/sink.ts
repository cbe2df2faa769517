import { clamp } from '#shared/settings/rules.ts';
import { fetchFile, ownFileAddress } from '../../../services/fileAddresses.ts';
import { createSoundDevice } from '../../../services/soundDevice.ts';
import { playPreset } from './chimePresets.ts';

/** The preset of a sound file of the streamer's own. */
export const OWN_FILE = 'custom';

const MOST_DECODED = 8;
/** None of the presets is longer. */
const PRESET_SECONDS = 1;
const FADE_SECONDS = 0.2;

/** Plays short sounds. One that can't be played is none: chat and alerts go on without it. */
export function createChimeSink() {
  const device = createSoundDevice();
  const decoded = new Map<string, Promise<AudioBuffer>>();

  /** Makes a file ready, which takes longer than a frame. */
  async function prepare(file: string) {
    const known = decoded.get(file);
    if (known) return known;
    if (decoded.size > MOST_DECODED) decoded.clear();
    const buffer = fetchFile(ownFileAddress(file), 'audio')
      .then(answer => answer.arrayBuffer())
      .then(bytes => new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes));
    decoded.set(file, buffer);
    buffer.catch(() => decoded.delete(file));
    return buffer;
  }

  async function playFile(file: string, volume: number, rate: number) {
    const buffer = await prepare(file);
    const audio = await device.open(buffer.duration / rate);
    if (!audio) return;
    const sound = audio.createBufferSource();
    sound.buffer = buffer;
    sound.playbackRate.value = rate;
    const loudness = audio.createGain();
    loudness.gain.value = volume;
    sound.connect(loudness).connect(audio.destination);
    sound.start();
    return () => {
      // Cut off at once, it would crackle.
      loudness.gain.setTargetAtTime(0, audio.currentTime, FADE_SECONDS / 4);
      sound.stop(audio.currentTime + FADE_SECONDS);
    };
  }

  /** Answers what ends the sound of a file. */
  async function play(
    preset: string,
    volume: number,
    file = '',
    rate = 1,
  ): Promise<(() => void) | undefined> {
    if (volume === 0 || (preset === OWN_FILE && !file)) return;
    const loudness = clamp(volume, 0.001, 1);
    try {
      if (preset === OWN_FILE) return await playFile(file, loudness, rate);
      const audio = await device.open(PRESET_SECONDS);
      if (audio) playPreset(audio, preset, loudness);
    } catch (error) {
      console.warn(`[sounds] ${(error as Error).message}`);
    }
  }

  return Object.assign(play, { prepare });
}

/** For whoever tries a sound out: always on this PC. */
export const playChime = createChimeSink();
