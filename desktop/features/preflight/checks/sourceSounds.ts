import type { Translate } from '#shared/platforms/capabilities.ts';
import { type Add, openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import type { AskedObs } from '../facts/obsSnapshot.ts';
import { isStreamSilent, readSound } from '../facts/obsSounds.ts';

/** From 0 to 1: below it nobody hears anything. */
export const SILENT = 0.05;

/** Null for an unknown volume, which is -1. */
export const percent = (volume: number) => (volume < 0 ? null : `${Math.round(volume * 100)}%`);
/** An unknown volume is below nothing. */
export const isBelow = ({ volume }: { volume: number }, limit: number) => volume >= 0 && volume < limit;

/** Our pages that make sounds. */
const SOUNDING = ['alertbox', 'alerts', 'ttsaudio', 'giftalert', 'chat'];

interface Deps {
  obs: AskedObs;
  t: Translate;
}

/** Our pages in OBS, and the PC's own sound there. */
export async function checkSourceSounds({ obs, t }: Deps, facts: Facts, add: Add) {
  const { ownSources, sounds } = facts.obs;
  const fix = openPage('sources', t);
  const sources = ownSources.filter(({ kind }) => SOUNDING.includes(kind));
  // One that doesn't play through OBS has no entry in its mixer.
  const found = await Promise.all(sources.map(({ name }) => readSound(obs, name).catch(() => null)));
  for (const [index, sound] of found.entries()) {
    const { name } = sources[index]!;
    if (!sound) continue;
    if (sound.muted) {
      const detail = facts.live
        ? t("Its sounds won't be on stream. Unmute it in OBS's Audio Mixer.")
        : t("Its sounds won't be on stream when you go live. Unmute it in OBS's Audio Mixer.");
      add('fail', t('OBS source "{name}" is muted', { name }), { detail, fix });
    } else if (isBelow(sound, SILENT)) {
      const words = { name, volume: percent(sound.volume)! };
      const detail = t("Raise it in OBS's Audio Mixer.");
      add('warn', t('OBS source "{name}" is turned down to {volume}', words), { detail, fix });
    } else add('pass', t('OBS source "{name}" isn\'t muted', { name }));
  }

  // What this PC plays is no sound of another one.
  if (facts.obs.elsewhere) return;
  const causedBy = isStreamSilent(sounds ?? []) ? { causedBy: 'obsnosound' } : {};
  for (const { name, kind, muted, everywhere } of sounds ?? []) {
    if (!muted || !everywhere || kind !== 'desktop') continue;
    const detail = t(
      "Sounds that reach OBS through desktop audio (chimes, TTS without a browser source) won't be on stream.",
    );
    add('warn', t('OBS "{name}" is muted', { name }), { detail, fix, ...causedBy });
  }
}
