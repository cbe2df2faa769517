import { createSoundDevice } from '../../../services/soundDevice.ts';

const SILENCE = 0.0001;
const SECONDS = 0.26;

/** A soft tone for each viewer who comes. A page that has no audio stays silent. */
export function createBlip() {
  const device = createSoundDevice();

  async function play() {
    const audio = await device.open(SECONDS);
    if (!audio) return;
    const start = audio.currentTime;
    const tone = audio.createOscillator();
    const gain = audio.createGain();
    tone.frequency.value = 880;
    gain.gain.setValueAtTime(SILENCE, start);
    gain.gain.exponentialRampToValueAtTime(0.15, start + 0.02);
    gain.gain.exponentialRampToValueAtTime(SILENCE, start + 0.25);
    tone.connect(gain).connect(audio.destination);
    tone.start(start);
    tone.stop(start + SECONDS);
  }

  return {
    /** The card says it too. */
    play: () => void play().catch(() => {}),
    stop: device.close,
  };
}
