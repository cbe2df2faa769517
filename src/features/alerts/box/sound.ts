import { clamp } from '#shared/settings/rules.ts';
import { ownFileAddress } from '../../../services/fileAddresses.ts';
import { ALERT_SOUNDS, synthChime } from './chimes.ts';
import type { AlertLook } from './rules.ts';

/** The preset of a sound of the streamer's own, and the one without any. */
export const OWN_SOUND = 'custom';
export const NO_SOUND = 'none';

const chimes = new Map<string, string>();
const players = new Map<string, HTMLAudioElement>();

function chimeOf(preset: string) {
  if (!Object.hasOwn(ALERT_SOUNDS, preset)) return '';
  if (!chimes.has(preset)) chimes.set(preset, synthChime(ALERT_SOUNDS[preset]!.notes));
  return chimes.get(preset)!;
}

/** Empty for none. */
function alertSoundUrl({ soundEnabled, soundPreset, soundUrl }: AlertLook) {
  if (!soundEnabled || soundPreset === NO_SOUND) return '';
  return soundPreset === OWN_SOUND ? ownFileAddress(soundUrl) : chimeOf(soundPreset || 'chime');
}

function playerOf(address: string) {
  let player = players.get(address);
  if (!player) {
    player = new Audio(address);
    player.preload = 'auto';
    players.set(address, player);
  }
  // The last alert may still sound.
  return player.paused ? player : (player.cloneNode() as HTMLAudioElement);
}

/** Loads it ahead of the first alert, which would sound late otherwise. */
export function prepareAlertSound(look: AlertLook) {
  const address = alertSoundUrl(look);
  if (address) playerOf(address);
}

/** False when there is nothing to play. A sound that fails later is none: the alert shows all the same. */
export function playAlertSound(look: AlertLook): boolean {
  const address = alertSoundUrl(look);
  if (!address) return false;
  const player = playerOf(address);
  player.volume = clamp(look.soundVolume, 0, 1);
  player.playbackRate = clamp(look.soundRate, 0.5, 2);
  // Slower is deeper, as with a record. Browsers would stretch it instead, and a chime rattles then.
  player.preservesPitch = false;
  player
    .play()
    .catch((error: Error) => console.warn(`[alerts] a sound could not be played: ${error.message}`));
  return true;
}
