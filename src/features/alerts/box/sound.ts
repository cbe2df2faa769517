import type { AlertLook } from '#shared/alertRules.ts';
import { clamp } from '#shared/settings/rules.ts';
import { createChimeSink, OWN_FILE } from '../../chat/sounds/index.ts';
import { ALERT_SOUNDS, synthChime } from './chimes.ts';

/** The preset of a sound of the streamer's own. */
export const OWN_SOUND = 'custom';

const chimes = new Map<string, string>();
const streams = new Map<string, HTMLAudioElement>();
const playFile = createChimeSink();

function chimeOf(preset: string) {
  if (!Object.hasOwn(ALERT_SOUNDS, preset)) return '';
  if (!chimes.has(preset)) chimes.set(preset, synthChime(ALERT_SOUNDS[preset]!.notes));
  return chimes.get(preset)!;
}

/** Empty for none, as for the preset "none". */
function alertSoundUrl({ soundEnabled, soundPreset, soundUrl }: AlertLook) {
  if (!soundEnabled) return '';
  return soundPreset === OWN_SOUND ? soundUrl : chimeOf(soundPreset || 'chime');
}

/** A sound of another website may be played, but not read. */
const isStream = (address: string) => /^(https?|blob):/i.test(address);

async function playStream(address: string, volume: number, rate: number) {
  const kept = streams.get(address) ?? new Audio(address);
  streams.set(address, kept);
  // The last alert may still sound.
  const player = kept.paused ? kept : (kept.cloneNode() as HTMLAudioElement);
  player.volume = volume;
  player.playbackRate = rate;
  await player.play();
  return () => {
    player.pause();
    // The next alert begins with its start.
    player.currentTime = 0;
  };
}

/** One that can't be had is told where somebody waits for it. */
async function playOwnFile(address: string, volume: number, rate: number) {
  await playFile.prepare(address);
  return playFile(OWN_FILE, volume, address, rate);
}

/** Called while nothing is on screen: the first alert would come late, and its sound later. */
export function prepareAlertSound(look: AlertLook) {
  // Safari can't say when it is idle.
  (window.requestIdleCallback ?? setTimeout)(() => {
    const address = alertSoundUrl(look);
    // One that can't be had says so when it is played.
    if (address && !isStream(address)) playFile.prepare(address).catch(() => {});
  });
}

/** Ends the sound of the last alert, which may be a whole song. */
let endLast = () => {};

/** Answers whether it sounds. One that fails is none: the alert shows all the same. */
export async function playAlertSound(look: AlertLook): Promise<boolean> {
  const address = alertSoundUrl(look);
  if (!address) return false;
  const play = isStream(address) ? playStream : playOwnFile;
  // Alerts that replace each other come fast, and each is to be heard.
  if (look.whenBusy !== 'replace') endLast();
  let isOver = false;
  let end: (() => void) | undefined;
  endLast = () => {
    isOver = true;
    end?.();
  };
  try {
    end = await play(address, clamp(look.soundVolume, 0, 1), clamp(look.soundRate, 0.5, 2));
    if (isOver) end?.();
    return true;
  } catch (error) {
    console.warn(`[alerts] a sound could not be played: ${(error as Error).message}`);
    return false;
  }
}
