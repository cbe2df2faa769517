/*
 * Carries out single changes in OBS and answers each with a sentence for the streamer. Each
 * function gets the same Change, works out its target from the check's wish or from what OBS has
 * now, and writes it. Most writes go over the link as requests; the encoder of the Advanced mode
 * is changed through its profile by changeEncoder. Where a function finds nothing to change, it
 * throws a Refusal before it writes.
 */
import type { ObsCheckItem, ObsFix } from '#shared/contract/obsCheck.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';
import { amount } from '#shared/written.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { type ObsLink, type ObsLook, profileValue, TIMEOUT_MS } from './look.ts';
import { changeEncoder } from './profile.ts';

/** Those that don't care for a bitrate. */
const NO_BITRATE = ['cqp', 'crf', 'icq', 'qvbr', 'cqvbr', 'lossless', 'cq'];

interface Change {
  obs: ObsLink;
  look: ObsLook;
  /** What the check asks for. */
  fix: ObsFix | undefined;
  /** The lowest bitrate that a platform takes at most; null when none minds. */
  ceiling: number | null;
  t: Translate;
}

/** A sentence for the streamer, as opposed to OBS's own words. */
export class Refusal extends Error {}

/**
 * A missing or unreadable number becomes 0, so that callers can go on to their own fallback with
 * ||.
 */
const wished = (fix: ObsFix | undefined, name: string) => Number(own(fix, name)) || 0;

function setProfileValue({ obs }: Change, parameterCategory: string, parameterName: string, value: string) {
  const data = { parameterCategory, parameterName, parameterValue: value };
  return obs.request('SetProfileParameter', data, TIMEOUT_MS);
}
const nextStart = (t: Translate) => t('It takes effect the next time you press Start Streaming in OBS.');

async function bitrate(change: Change) {
  const { look, fix, ceiling, t } = change;
  // The check's number wins over the platforms' ceiling. Without either, there is no target to
  // write.
  const target = wished(fix, 'bitrate') || ceiling;
  if (!target) {
    throw new Refusal(t("Your platforms take this bitrate, so there's nothing to change in OBS."));
  }
  if (look.isAdvanced) {
    // Spreading the encoder first keeps its other settings. A rate control that ignores the
    // bitrate has to go too, or the new number would do nothing: CQP becomes CBR, while VBR or a
    // missing one stays.
    await changeEncoder(look.profile, encoder => ({
      ...encoder,
      bitrate: target,
      ...(NO_BITRATE.includes(String(encoder.rate_control).toLowerCase()) && { rate_control: 'CBR' }),
    }));
  } else await setProfileValue(change, 'SimpleOutput', 'VBitrate', String(target));
  return `${t('Bitrate set to {kbps} kbps.', { kbps: amount(target) })} ${nextStart(t)}`;
}

async function keyint({ look, t }: Change) {
  // The interval is fixed here; a number in the check's fix isn't read.
  await changeEncoder(look.profile, encoder => ({ ...encoder, keyint_sec: 2 }));
  return `${t('Keyframes set to every 2 seconds.')} ${nextStart(t)}`;
}

export const busyText = (t: Translate) =>
  t(
    "OBS can't change the frame rate while it's streaming, recording or using the virtual camera. Stop those in OBS, then click Fix in OBS again.",
  );

async function frameRate({ obs, look, fix, t }: Change) {
  const now = Math.round(look.fps);
  // Without a wish, it goes one step down: 120 fps becomes 60, and 60 or 59.94 becomes 30. Below
  // 50 there is no step, and the 0 ends in the refusal.
  const usual = look.fps > 61 ? 60 : look.fps >= 50 ? 30 : 0;
  const target = wished(fix, 'fps') || usual;
  if (!target || target === now) {
    throw new Refusal(
      t(
        "OBS is already at {fps} fps, so there's nothing to change. If frames still drop, lower the resolution in OBS: Settings, then Video.",
        { fps: now },
      ),
    );
  }
  try {
    await obs.request('SetVideoSettings', { fpsNumerator: target, fpsDenominator: 1 }, TIMEOUT_MS);
  } catch (error) {
    // OBS's own words tell that an output is in the way. This also catches one that started after
    // the look, or that the look doesn't cover.
    if (/active|running|output/i.test(messageOf(error))) throw new Refusal(busyText(t));
    throw error;
  }
  return t('Frame rate set to {fps} fps.', { fps: target });
}

async function audio(change: Change) {
  const { obs, t } = change;
  const [rate, setup] = await Promise.all([
    profileValue(obs, 'Audio', 'SampleRate'),
    profileValue(obs, 'Audio', 'ChannelSetup'),
  ]);
  // A sample rate that is missing or no number counts as another one and gets written. Only Mono
  // is replaced, so a surround setup stays as it is.
  const [isOtherRate, isMono] = [Number(rate) !== 48_000, setup === 'Mono'];
  if (!isOtherRate && !isMono) {
    throw new Refusal(
      t(
        "OBS's sound is already stereo at 48 kHz, so there's nothing to change. If there's no sound, check your Desktop Audio and Mic in OBS: Settings, then Audio.",
      ),
    );
  }
  // One after the other, and only what differs. If the second write fails, the first one stays in
  // OBS.
  if (isOtherRate) await setProfileValue(change, 'Audio', 'SampleRate', '48000');
  if (isMono) await setProfileValue(change, 'Audio', 'ChannelSetup', 'Stereo');
  const said = isMono
    ? isOtherRate
      ? t('Sound set to stereo, 48 kHz.')
      : t('Sound set to stereo.')
    : t('Sound set to 48 kHz.');
  return `${said} ${t('It takes effect after you close OBS and open it again.')}`;
}

/** Each answers what it did. */
export const CHANGES = { bitrate, keyint, fps: frameRate, audio } satisfies Partial<
  Record<ObsCheckItem['id'], (change: Change) => Promise<string>>
>;
/**
 * Taken from the table's keys, so a new change there also demands its entry in POSSIBLE.
 */
export type ChangeId = keyof typeof CHANGES;
