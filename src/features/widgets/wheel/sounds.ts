/*
 * Plays a spin's clicks and its closing fanfare through Web Audio. Both first go through output,
 * which opens the device and puts one fresh volume node before the speakers; every sound is then
 * scheduled ahead on the audio clock. Because that node is shared, disconnecting it silences
 * whatever is still scheduled.
 */
import { clamp } from '#shared/settings/rules.ts';
import { createSoundDevice } from '../../../services/soundDevice.ts';

const CLICK_SECONDS = 0.025;
const FIRST_GAP = 0.05;
const SLOWER = 1.09;
const LONGEST_GAP = 0.46;
const FANFARE = [
  [523.25, 0],
  [659.25, 0.1],
  [783.99, 0.2],
  [1046.5, 0.32],
] as const;
const FANFARE_SECONDS = 1;

/** When the pegs pass the pointer, in seconds from the start: ever more slowly. */
function clickTimes(seconds: number) {
  const times: number[] = [];
  // Gaps grow by 9% up to 0.46 s, so clicks fall at 0, 0.05, 0.1045 and so on. None starts in the
  // last hundredth: a 6 s spin has its last one before 5.94 s.
  for (let at = 0, gap = FIRST_GAP; at < seconds * 0.99; at += gap, gap = Math.min(LONGEST_GAP, gap * SLOWER))
    times.push(at);
  return times;
}

/** A dry knock: noise that dies away at once. */
function clickSample(audio: AudioContext) {
  const length = Math.round(audio.sampleRate * CLICK_SECONDS);
  const buffer = audio.createBuffer(1, length, audio.sampleRate);
  const sample = buffer.getChannelData(0);
  for (let at = 0; at < length; at++) {
    const tone = Math.sin((2 * Math.PI * 1900 * at) / audio.sampleRate);
    // The shares 0.6 and 0.4 keep the sum within -1 to 1, and the decay ends near 0.0001, so the
    // buffer stops without a crack.
    sample[at] = (0.6 * tone + 0.4 * (2 * Math.random() - 1)) * Math.exp((-9 * at) / length);
  }
  return buffer;
}

/** What a spin sounds like. A page that has no audio stays silent. */
export function createWheelSounds() {
  const device = createSoundDevice();
  let click: AudioBuffer | undefined;
  let playing: GainNode | null = null;

  async function output(volume: number, seconds: number) {
    const audio = await device.open(seconds).catch(() => null);
    if (!audio) return null;
    // Cuts off the sound before, including clicks not yet due.
    playing?.disconnect();
    playing = audio.createGain();
    playing.gain.value = clamp(volume, 0.05, 1);
    playing.connect(audio.destination);
    return { audio, into: playing, start: audio.currentTime };
  }

  return {
    async ratchet(volume: number, seconds: number) {
      const out = await output(volume, seconds);
      if (!out) return;
      click ??= clickSample(out.audio);
      for (const at of clickTimes(seconds)) {
        // A source node can start only once, so each click gets its own, while all share one
        // buffer.
        const source = out.audio.createBufferSource();
        const gain = out.audio.createGain();
        source.buffer = click;
        source.playbackRate.value = 0.94 + Math.random() * 0.12;
        gain.gain.value = 0.6 + 0.4 * (1 - at / seconds);
        source.connect(gain).connect(out.into);
        source.start(out.start + at);
      }
    },
    async fanfare(volume: number) {
      const out = await output(volume, FANFARE_SECONDS);
      if (!out) return;
      for (const [frequency, after] of FANFARE) {
        const start = out.start + after;
        const note = out.audio.createOscillator();
        const gain = out.audio.createGain();
        note.type = 'triangle';
        note.frequency.value = frequency;
        // An exponential ramp can't touch zero, hence 0.0001 at both ends.
        gain.gain.setValueAtTime(0.0001, start);
        gain.gain.exponentialRampToValueAtTime(1, start + 0.01);
        gain.gain.exponentialRampToValueAtTime(0.0001, start + 0.45);
        note.connect(gain).connect(out.into);
        note.start(start);
        note.stop(start + 0.5);
      }
    },
    stop() {
      playing?.disconnect();
      device.close();
    },
  };
}
