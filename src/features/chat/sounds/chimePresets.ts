import { msg } from '#shared/msg.ts';

interface Tone {
  hz: number;
  wave: OscillatorType;
  /** The pitch that it glides to, and when it gets there. Times are seconds from the start of the sound. */
  glide?: { hz: number; at: number };
  /** Without them it sounds all the time. */
  from?: number;
  to?: number;
}

interface ChimePreset {
  id: string;
  label: string;
  /** Seconds until it is loudest, until it has faded, and until it ends. */
  attack: number;
  decay: number;
  stop: number;
  tones: readonly Tone[];
}

/** Made of plain tones, so that nothing is fetched or decoded for them. The first stands in for an unknown one. */
export const CHIME_PRESETS: readonly [ChimePreset, ...ChimePreset[]] = [
  {
    id: 'tick',
    label: msg('Tick'),
    attack: 0.005,
    decay: 0.18,
    stop: 0.22,
    tones: [{ wave: 'sine', hz: 520, glide: { hz: 620, at: 0.15 } }],
  },
  {
    id: 'ding',
    label: msg('Ding'),
    attack: 0.005,
    decay: 0.4,
    stop: 0.45,
    tones: [{ wave: 'sine', hz: 880 }],
  },
  {
    id: 'bell',
    label: msg('Bell'),
    attack: 0.01,
    decay: 0.55,
    stop: 0.6,
    tones: [
      { wave: 'sine', hz: 783.99 },
      { wave: 'sine', hz: 987.77 },
    ],
  },
  {
    id: 'pop',
    label: msg('Pop [sound]'),
    attack: 0.005,
    decay: 0.1,
    stop: 0.12,
    tones: [{ wave: 'triangle', hz: 720, glide: { hz: 280, at: 0.1 } }],
  },
  {
    id: 'click',
    label: msg('Click'),
    attack: 0.001,
    decay: 0.04,
    stop: 0.05,
    tones: [{ wave: 'square', hz: 280 }],
  },
  {
    id: 'chord',
    label: msg('Chord'),
    attack: 0.01,
    decay: 0.5,
    stop: 0.55,
    tones: [
      { wave: 'triangle', hz: 523.25 },
      { wave: 'triangle', hz: 659.25 },
      { wave: 'triangle', hz: 783.99 },
    ],
  },
  {
    id: 'coin',
    label: msg('Coin'),
    attack: 0.005,
    decay: 0.3,
    stop: 0.3,
    tones: [
      { wave: 'square', hz: 987.77, to: 0.1 },
      { wave: 'square', hz: 1318.51, from: 0.1 },
    ],
  },
  {
    id: 'soft',
    label: msg('Soft'),
    attack: 0.02,
    decay: 0.55,
    stop: 0.6,
    tones: [{ wave: 'triangle', hz: 330 }],
  },
];

/** Played by a window for itself: nobody chooses it. */
const OWN_CHIMES: readonly Omit<ChimePreset, 'label'>[] = [
  {
    id: 'join',
    attack: 0.01,
    decay: 0.4,
    stop: 0.45,
    tones: [{ wave: 'sine', hz: 587, glide: { hz: 880, at: 0.22 } }],
  },
];

/** An exponential ramp can't begin or end at nothing. */
const SILENCE = 0.0001;

export function playPreset(context: BaseAudioContext, id: string, volume: number) {
  const { attack, decay, stop, tones } =
    [...CHIME_PRESETS, ...OWN_CHIMES].find(preset => preset.id === id) ?? CHIME_PRESETS[0];
  const start = context.currentTime;
  const loudness = context.createGain();
  loudness.connect(context.destination);
  loudness.gain.setValueAtTime(SILENCE, start);
  loudness.gain.exponentialRampToValueAtTime(volume, start + attack);
  loudness.gain.exponentialRampToValueAtTime(SILENCE, start + decay);
  for (const { wave, hz, glide, from = 0, to = stop } of tones) {
    const tone = context.createOscillator();
    tone.type = wave;
    tone.frequency.setValueAtTime(hz, start);
    if (glide) tone.frequency.exponentialRampToValueAtTime(glide.hz, start + glide.at);
    tone.connect(loudness);
    tone.start(start + from);
    tone.stop(start + to);
  }
}
