/*
 * Judges what OBS would send to viewers: its sound, its picture size and frame rate, and whether
 * frames are being lost. The sounds and the first frame count arrive with the facts, while the
 * video settings are requested here. The three parts run one after another, and each is skipped
 * when its data is missing. The frame check goes last because it needs a stretch of time since the
 * first count, and the earlier waits use up part of that stretch.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { RelayStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { type Members, toNumber } from '#shared/settings/rules.ts';
import { inARow } from '#shared/written.ts';
import { inTime } from '../../../lib/inTime.ts';
import type { Add } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import { countFrames, type FrameCount, lostShare } from '../facts/obsFrames.ts';
import type { AskedObs } from '../facts/obsSnapshot.ts';
import { isHeard, isStreamSilent, isTurnedDown, type ObsSound } from '../facts/obsSounds.ts';

/**
 * Limits both the relay's answer and the OBS request, so that neither can hold up the whole check.
 */
const ANSWER_MS = 3000;
/** So long the frames are counted, from the beginning of the check. */
const LAG_MS = 5000;
/**
 * A share of exactly 5 already warns, for drawing and encoding alike.
 */
const LAG_PERCENT = 5;

/** They take 1080p at most. */
const CAPPED = ['twitch', 'kick', 'facebook', 'tiktok', 'rumble'];
/**
 * Compared with the longer side, so an upright 1080x1920 picture fits as well as 1920x1080, while
 * 2560x1440 is too big.
 */
const LONGEST_SIDE = 1920;
/** 60, and what is written as a fraction. */
const MOST_FPS = 61;

export interface ObsStreamDeps {
  /** Of the place that sends the stream on. */
  relayStatus: () => Promise<Partial<RelayStatus> | null>;
  obs: AskedObs;
  t: Translate;
}

/**
 * Builds one item of the "turn sound on" button. A source that is only muted gives its name and
 * unmute true, with no volume, so its level isn't part of the request; volume 1 is added only for
 * one that is turned down.
 */
const louder = ({ name, ...sound }: ObsSound) => ({
  name,
  unmute: sound.muted,
  ...(isTurnedDown(sound) && { volume: 1 }),
});

/** What viewers would see and hear of OBS, and whether the PC keeps up. */
export async function checkObsStream(deps: ObsStreamDeps, facts: Facts & { lagMs?: number }, add: Add) {
  const { relayStatus, obs, t } = deps;
  const { live, lagMs = LAG_MS } = facts;

  function checkSound(sounds: readonly ObsSound[]) {
    // A camera or capture card may or may not carry sound, so it doesn't count as a certain
    // source. If it is all there is, the warning is worded with "unless".
    const certain = sounds.filter(({ kind }) => kind !== 'camera');
    if (certain.length === 0) {
      const detail =
        sounds.length > 0
          ? t(
              'Viewers would hear nothing, unless your capture card brings the sound. In OBS: Settings → Audio, pick your mic and desktop audio.',
            )
          : t('Viewers would hear nothing. In OBS: Settings → Audio, pick your mic and desktop audio.');
      return add('warn', t('OBS has no mic or desktop audio'), { detail, id: 'obsnosound' });
    }
    // Looks at all sources, cameras included, and returns so that the warnings for single mics
    // don't repeat the same trouble.
    if (isStreamSilent(sounds)) {
      const list = inARow(sounds.map(({ name }) => `"${name}"`));
      const detail = t('{list}: muted or turned all the way down, so viewers would hear nothing.', { list });
      const fix = { action: 'obsSound', items: sounds.map(louder), label: t('Turn sound on') } as const;
      return add('fail', t('Your stream has no sound'), { detail, fix, id: 'obsnosound' });
    }
    // Only mics get a warning of their own. Muted desktop audio is merely left out of the names in
    // the pass below.
    const silent = sounds.filter(sound => sound.kind === 'mic' && !isHeard(sound));
    for (const mic of silent) {
      const { name, muted } = mic;
      const label = muted
        ? t('Your mic "{name}" is muted', { name })
        : t('Your mic "{name}" is turned all the way down', { name });
      const press = muted ? t('Unmute') : t('Turn it up');
      const fix = { action: 'obsSound', items: [louder(mic)], label: press } as const;
      add('warn', label, { detail: t("Viewers won't hear you."), fix, id: 'obsmic' });
    }
    const heard = certain.filter(isHeard).map(({ name }) => name);
    if (silent.length === 0 && heard.length > 0) add('pass', t('Sound: {list}', { list: inARow(heard) }));
  }

  async function checkPicture(video: Members) {
    // A relay that fails to answer becomes null, which leaves no destinations; the size is then
    // judged as if a capped platform were the target.
    const relay = await inTime(ANSWER_MS, relayStatus(), 'late').catch(() => null);
    const [width, height] = [toNumber(video.outputWidth) || 0, toNumber(video.outputHeight) || 0];
    // OBS gives the rate as a fraction: 60000/1001 is about 59.94. Values that can't be read end
    // as 0, which passes the limit below without a warning.
    const fps = toNumber(video.fpsNumerator) / toNumber(video.fpsDenominator) || 0;
    const size = `${width}x${height}`;
    const destinations = (relay?.destinations ?? []).filter(
      ({ enabled, feed }) => enabled && feed === 'main',
    );
    // With destinations known, size matters only if one of them is capped. With none known, the
    // stream may go straight from OBS to a platform, so the warning is given with a general list
    // of names.
    const capped = destinations.filter(({ platform }) => CAPPED.includes(platform));
    const isTooBig =
      Math.max(width, height) > LONGEST_SIDE && (capped.length > 0 || destinations.length === 0);
    // Another size would cut a running stream.
    if (!live && isTooBig) {
      // Several destinations can be on one platform; the set names it once.
      const names = new Set(capped.map(({ platform }) => platformLabel(platform)));
      const platforms = names.size > 0 ? inARow([...names]) : t('Twitch, Kick and TikTok');
      const detail = t(
        '{platforms} take 1080p at most, so viewers may get a blurry or broken picture. In OBS: Settings → Video, set Output (Scaled) Resolution to 1920x1080.',
        { platforms },
      );
      const label = t('Picture too big for {platforms} ({size})', { platforms, size });
      add('warn', label, { detail, id: 'obspicture' });
    } else if (width) {
      // A width of 0 means that the size is unknown, and then no picture result is added.
      add('pass', t('Picture: {size} at {fps} frames a second', { size, fps: Math.round(fps) }));
    }
    // 59.94 and 60 pass, 120 warns. During a stream nothing is said, as with the size.
    if (live || fps <= MOST_FPS) return;
    const detail = t(
      'Platforms take 60 at most, so viewers may get a choppy picture. In OBS: Settings → Video, set Common FPS Values to 60.',
    );
    add('warn', t('Too many frames a second ({fps})', { fps: Math.round(fps) }), { detail, id: 'obsfps' });
  }

  async function checkLag(before: FrameCount) {
    // Waits only for what is left of the window. With a first count at 1000, a window of 5000 and
    // the clock at 4200, that is 1800 ms; if the window has already passed, it is 0. The timer is
    // unreferenced, so it doesn't keep the process running.
    await wait(Math.max(0, before.at + lagMs - Date.now()), undefined, { ref: false });
    const after = await countFrames(obs);
    if (!after) return;
    // Both shares come from the same two counts. Drawing is tested first and encoding only if
    // drawing is fine, so at most one lag warning appears.
    const [drawing, encoding] = [lostShare(before, after, 'render'), lostShare(before, after, 'output')];
    if (drawing >= LAG_PERCENT) {
      const detail = t(
        "OBS is missing {pct}% of frames right now, so your stream would stutter. Usually a game is using the whole graphics card: cap the game's frame rate, or set OBS to 30 frames a second (Settings → Video).",
        { pct: Math.round(drawing) },
      );
      add('warn', t("OBS can't keep up with drawing your scene"), { detail, id: 'obslag' });
    } else if (encoding >= LAG_PERCENT) {
      const detail = t(
        'OBS is skipping {pct}% of frames right now, so your stream would stutter. In OBS: Settings → Output, pick a hardware encoder (NVIDIA NVENC, AMD or Intel QuickSync) or a faster preset.',
        { pct: Math.round(encoding) },
      );
      add('warn', t("Your PC can't keep up with the stream"), { detail, id: 'obslag' });
    } else add('pass', t('OBS keeps up with your scene'));
  }

  const { sounds, frames } = facts.obs;
  // An empty list still goes in and yields the "no mic or desktop audio" warning; only missing
  // data skips the sound check.
  if (sounds) checkSound(sounds);
  // A failed or late answer drops the picture check without a result, and the frame check still
  // runs.
  const video = await obs.request('GetVideoSettings', {}, ANSWER_MS).catch(() => null);
  if (video) await checkPicture(video);
  if (frames) await checkLag(frames);
}
