/*
 * Turns the measurements of one stream into a list of findings, each with a level of "ok", "warn"
 * or "fix". Six judges look at the same metrics in a fixed order, and each returns at the first
 * fault it finds, so it adds one item at most, or null where there is nothing to judge. The
 * wording comes from one set of phrases built from the source: it picks the sentence for the
 * phone, for OBS or for other programs. A setting that can be changed from here is attached for
 * OBS alone. The judges share no state, so one can be changed without touching the others.
 */
import type { ObsCheckItem, ObsFix } from '#shared/contract/obsCheck.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { lowestCeiling, overloadedBy, withCeilings } from '#shared/relay/ceilings.ts';
import type { Feed } from '#shared/relay/destinations.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { amount } from '#shared/written.ts';
import type { StreamMetrics } from './measure.ts';

/** Two seconds, and a little for rounding. */
const KEYINT_MAX = 2.05;

interface Source {
  /**
   * Sets which orientation is right: a wide "vertical" stream is a fix, a tall "main" one is a
   * warning.
   */
  feed: Feed;
  /** Where it goes. */
  platforms: readonly string[];
  /** "phone", or what streams on a computer. */
  app: string;
  t: Translate;
}

/** One sentence for each kind of program: where a setting is differs. */
interface Advice {
  /**
   * The sentences may use {who} and {where}, which advise fills in; other placeholders need a
   * value from the judge.
   */
  phone: string;
  app: string;
  obs: string;
}

/**
 * Gives at most one decimal, so 2 stays "2" and 9.5 stays "9.5".
 */
const oneDecimal = (value: number) => amount(value, { maximumFractionDigits: 1 });

/**
 * Sorts the app id into three kinds: "phone" and "obs" stand for themselves, and any other id,
 * such as "streamlabs", is "app". The kind then decides the sentence, the place named in it and
 * whether a fix is offered.
 */
function createSay({ app: id, t }: Source) {
  const kind = id === 'phone' ? 'phone' : id === 'obs' ? 'obs' : 'app';
  const app = streamAppById(id);
  // Functions, so that only the place for the present kind is put together and translated.
  const places = {
    phone: () => t("your app's stream settings"),
    obs: () => t('OBS: Settings → Output → Streaming'),
    app: () =>
      app.id === 'other' ? t(app.output) : t('{name}: {why}', { name: t(app.short), why: t(app.output) }),
  };
  return {
    /** Only OBS can be changed from here. */
    fixIn: (fix: ObsFix) => (kind === 'obs' ? { fix } : {}),
    isPhone: kind === 'phone',
    sender: () => (kind === 'phone' ? t('the app') : t(app.short)),
    // Translates just the sentence of this kind. The judge's own values are spread last, so they
    // win over "who" and "where" if the names are the same.
    advise: (advice: Advice, values: Parameters<Translate>[1] = {}) =>
      t(advice[kind], { who: t(app.short), where: places[kind](), ...values }),
  };
}
type Say = ReturnType<typeof createSay>;
/**
 * Null means that the metric is missing, which is no fault: checkItems leaves the item out.
 */
type Judge = (metrics: StreamMetrics, source: Source, say: Say) => ObsCheckItem | null;

const codec: Judge = ({ video }, { t }, { advise }) => {
  const id = 'codec';
  // Compares with the name as FFmpeg's log writes it, in lower case.
  if (video?.codec === 'h264') {
    return { level: 'ok', id, title: t('Video format: H.264'), detail: t('Every platform takes it.') };
  }
  // Without a video stream, or with an empty codec name, the title says UNKNOWN and the level is
  // still "fix".
  const title = t('Video format: {codec}', { codec: video?.codec.toUpperCase() || 'UNKNOWN' });
  const detail = advise({
    phone: msg(
      "Most platforms only take H.264 through Sendaro. In your app's stream settings, set the video codec to H.264. Phone apps often pick HEVC (H.265) by default.",
    ),
    app: msg(
      'Most platforms only take H.264 through Sendaro. In {where}, set the video encoder to an H.264 one (for example NVIDIA NVENC H.264 or x264).',
    ),
    obs: msg(
      'Most platforms only take H.264 through Sendaro. In {where}, set Video Encoder to an H.264 one (for example NVIDIA NVENC H.264 or x264).',
    ),
  });
  return { level: 'fix', id, title, detail };
};

const size: Judge = ({ video }, { feed, t }, { advise }) => {
  const { width = 0, height = 0 } = video ?? {};
  // A size of 0 couldn't be read, so neither shape nor resolution can be judged.
  if (!width || !height) return null;
  const id = 'size';
  // A square picture isn't vertical: 1080×1080 is a fix on the vertical feed and passes as the
  // main one.
  const isVertical = height > width;
  const values = { size: `${width}×${height}` };
  if (feed === 'vertical' && !isVertical) {
    const detail = advise({
      phone: msg(
        'This is the vertical stream, but the picture is wider than it is tall. Hold the phone upright, or set the app to portrait.',
      ),
      app: msg(
        "This is the vertical stream, but the picture is wider than it is tall. In {who}, make this stream's canvas vertical (for example 1080×1920).",
      ),
      obs: msg(
        'This is the vertical stream, but the picture is wider than it is tall. In OBS, open Scenes Vertical (Docks menu) and set a vertical size, for example 1080×1920.',
      ),
    });
    return { level: 'fix', id, title: t('Size: {size} is not vertical', values), detail };
  }
  // Comes before the check for resolution, so a main stream of 2160×3840 is told about its shape
  // only.
  if (feed === 'main' && isVertical) {
    const detail = advise({
      phone: msg(
        'Your main stream is taller than it is wide. Twitch and YouTube show it with black bars. Turn the phone sideways (or set the app to landscape), or send it as your vertical stream instead.',
      ),
      app: msg(
        'Your main stream is taller than it is wide. Twitch and YouTube show it with black bars. Send vertical video as your vertical stream instead (stream key vertical).',
      ),
      obs: msg(
        'Your main stream is taller than it is wide. Twitch and YouTube show it with black bars. Send vertical video with the vertical scenes of the Sendaro plugin for OBS instead.',
      ),
    });
    return { level: 'warn', id, title: t('Size: {size} is vertical', values), detail };
  }
  const title = t('Size: {size}', values);
  // Measures the longer side, so that an upright 1080×1920 passes like 1920×1080, while 2560×1440
  // is warned about.
  if (Math.max(width, height) <= 1920) return { level: 'ok', id, title, detail: '' };
  const detail = advise({
    phone: msg(
      "Bigger than 1080p. Twitch and Kick take 1080p at most, and it costs more mobile data. In your app's stream settings, set the resolution to 1920x1080.",
    ),
    app: msg(
      "Bigger than 1080p. Twitch and Kick take 1080p at most, and it costs more upload. In {who}'s video settings, set the output resolution to 1920x1080.",
    ),
    obs: msg(
      'Bigger than 1080p. Twitch and Kick take 1080p at most, and it costs more upload. In OBS: Settings → Video, set Output (Scaled) Resolution to 1920x1080.',
    ),
  });
  return { level: 'warn', id, title, detail };
};

/**
 * Looks for dropped frames first. A stream set to 120 that arrives at 90 is told about the drops,
 * not that 90 is too many.
 */
const frameRate: Judge = ({ fps, video }, { t }, { advise, sender, fixIn }) => {
  if (!fps) return null;
  const id = 'fps';
  // 0 when the stream says nothing of its rate; the comparison below is then skipped.
  const declared = video?.declaredFps ?? 0;
  const title = t('Frame rate: {fps} fps', { fps: Math.round(fps) });
  // Leaves a tenth for inexact measuring: at a declared 60, 55 fps passes and 50 is reported.
  if (declared && fps < declared * 0.9) {
    const computer = msg(
      "Frames are being dropped: your PC, graphics card or upload can't keep up. Try a lower resolution or frame rate, or a faster encoder preset.",
    );
    // The offer to go down to 30 fps is made only from a declared 50 upwards. Below that the
    // spread value is false, which adds no field.
    return {
      level: 'warn',
      id,
      title: t('Frame rate: {fps} fps, but {sender} is set to {declared}', {
        fps: Math.round(fps),
        sender: sender(),
        declared: Math.round(declared),
      }),
      detail: advise({
        phone: msg(
          "Frames are being dropped: the phone or its connection can't keep up. Try 30 fps or a lower resolution.",
        ),
        app: computer,
        obs: computer,
      }),
      ...(declared >= 50 && fixIn({ fps: 30 })),
    };
  }
  // Judges the rounded rate with one frame to spare: 61.4 still passes, 61.5 becomes 62 and is
  // warned about.
  if (Math.round(fps) <= 61) return { level: 'ok', id, title, detail: '' };
  const detail = advise({
    phone: msg(
      "Most platforms take 60 fps at most. In your app's stream settings, set the frame rate to 30 or 60.",
    ),
    app: msg(
      "Most platforms take 60 fps at most. In {who}'s video settings, set the frame rate to 60 or 30.",
    ),
    obs: msg(
      'Most platforms take 60 fps at most. In OBS: Settings → Video, set Common FPS Values to 60 or 30.',
    ),
  });
  return { level: 'warn', id, title, detail, ...fixIn({ fps: 60 }) };
};

const keyframes: Judge = ({ keyframes, keyint, keyintMax, longestNoKey }, { t }, { advise, fixIn }) => {
  const id = 'keyint';
  const title = (seconds: number) => {
    const s = oneDecimal(seconds);
    // Compares the written number, not the measured one: 1.04 is written as "1" and so reads
    // "every second".
    return String(s) === '1' ? t('Keyframes: every second') : t('Keyframes: every {s} seconds', { s });
  };
  // Uses the longest stretch without a keyframe, which also counts the time before the first one
  // and after the last. One keyframe at 0.5 s in a stream of 10 s leaves 9.5 s, which proves the
  // interval too long though no interval was measured.
  if (longestNoKey > KEYINT_MAX) {
    const other = msg(
      'In {where}, set the keyframe interval to 2 s. Twitch, YouTube and Kick need a keyframe at least every 2 seconds.',
    );
    // The title names an interval only if one between two keyframes was itself too long. Otherwise
    // the long stretch lies at the start or end of what was read, and the title says how long no
    // keyframe came.
    return {
      level: 'fix',
      id,
      title:
        keyintMax > KEYINT_MAX
          ? title(keyintMax)
          : t('Keyframes: none for {s} seconds', { s: oneDecimal(longestNoKey) }),
      detail: advise({
        phone: other,
        app: other,
        obs: msg(
          'In {where}, set Keyframe Interval to 2 s. (In Simple output mode, switch Output Mode to Advanced to see it.) Twitch, YouTube and Kick need a keyframe at least every 2 seconds.',
        ),
      }),
      ...fixIn({ keyint: 2 }),
    };
  }
  // An interval takes two keyframes. With fewer, and no stretch above the limit, what was read was
  // too short to tell, hence a warning and no "ok".
  if (keyframes >= 2) return { level: 'ok', id, title: title(keyint), detail: '' };
  const detail = t('Not enough of the stream came through. Check again.');
  return { level: 'warn', id, title: t("Keyframes: couldn't measure"), detail };
};

const bitrate: Judge = ({ kbps, video }, { platforms, t }, { advise, fixIn }) => {
  // 0 means that the packets covered no time, so there is no rate to judge.
  if (!kbps) return null;
  const id = 'bitrate';
  const title = t('Bitrate: about {kbps} kbps', { kbps: amount(kbps) });
  const overloaded = overloadedBy(kbps, platforms);
  // Falsy when no platform is overloaded; the code then goes on to look for a rate that is too
  // low.
  const lowest = lowestCeiling(overloaded);
  if (lowest) {
    const high = msg(
      'Higher than {names} allows. Viewers there may buffer, or the stream may be refused. In {where}, set Bitrate to {lowest} or lower.',
    );
    const values = { names: withCeilings(overloaded, t), lowest: amount(lowest) };
    const detail = advise({ phone: high, app: high, obs: high }, values);
    // The fix carries the plain number, while the sentence gets it written out. At 6,700 kbps for
    // Twitch and Kick the offer is 6000.
    return { level: 'warn', id, title, detail, ...fixIn({ bitrate: lowest }) };
  }
  const { width = 0, height = 0 } = video ?? {};
  // Only pictures whose longer side is at least 1080 can be too low: 1920×1080 at 2,000 kbps is
  // warned about, 960×540 at the same rate is not. An unknown size counts as 0 and passes.
  if (Math.max(width, height) < 1080 || kbps >= 2500) return { level: 'ok', id, title, detail: '' };
  const low = msg(
    'Low for {size}: the picture will look blocky when things move. If your upload allows it, set Bitrate to 4,500 to 6,000 in {where}.',
  );
  // The phone has its own sentence, because there a low rate may just be adaptive bitrate on a
  // weak signal.
  const phone = msg(
    'Low for {size}: the picture will look blocky when things move. With adaptive bitrate on, the app lowers it while the signal is weak; if it stays low on a good signal, set the bitrate to 4,500 to 6,000 in {where}.',
  );
  return {
    level: 'warn',
    id,
    title,
    detail: advise({ phone, app: low, obs: low }, { size: `${width}×${height}` }),
  };
};

/**
 * Checks from the gravest to the mildest: no sound, wrong codec, odd sample rate, mono. Only the
 * first that applies is told.
 */
const sound: Judge = ({ audio }, { t }, { advise, fixIn, isPhone }) => {
  const id = 'audio';
  if (!audio) {
    const detail = advise({
      phone: msg(
        "No sound is coming through. Check the app's microphone setting and that it's allowed to use the microphone.",
      ),
      app: msg(
        "No sound is coming through. In {who}, check your microphone and desktop audio, and that they aren't muted.",
      ),
      obs: msg(
        "No sound is coming through. In OBS: Settings → Audio, check your Desktop Audio and Mic devices, and that the mixer isn't muted.",
      ),
    });
    return { level: 'warn', id, title: t('Sound: none'), detail };
  }
  const { codec, sampleRate, channels } = audio;
  if (codec !== 'aac') {
    const detail = advise({
      phone: msg("Platforms need AAC sound. In your app's stream settings, set the audio codec to AAC."),
      app: msg('Platforms need AAC sound. In {where}, set the audio encoder to AAC.'),
      obs: msg('Platforms need AAC sound. In {where}, set Audio Encoder to an AAC one (FFmpeg AAC).'),
    });
    const title = t('Sound format: {codec}', { codec: codec.toUpperCase() || 'UNKNOWN' });
    return { level: 'fix', id, title, detail };
  }
  const khz = sampleRate / 1000;
  // A rate of 0 couldn't be read and raises no warning. 44.1 kHz passes as well as 48.
  if (sampleRate && sampleRate !== 48_000 && sampleRate !== 44_100) {
    const detail = advise({
      phone: msg("Platforms expect 48 kHz. In your app's audio settings, set the sample rate to 48 kHz."),
      app: msg("Platforms expect 48 kHz. In {who}'s audio settings, set the sample rate to 48 kHz."),
      obs: msg('Platforms expect 48 kHz. In OBS: Settings → Audio, set Sample Rate to 48 kHz.'),
    });
    return {
      level: 'warn',
      id,
      title: t('Sound: {khz} kHz', { khz }),
      detail,
      ...fixIn({ sampleRate: 48_000 }),
    };
  }
  const mono = () => t('Sound: AAC, {khz} kHz, mono', { khz });
  // Mono from a phone is fine and ends as "ok" below.
  if (channels === 1 && !isPhone) {
    const app = msg(
      "Your sound is mono: music and games lose their left and right. In {who}'s audio settings, set it to stereo.",
    );
    const obs = msg(
      'Your sound is mono: music and games lose their left and right. In OBS: Settings → Audio, set Channels to Stereo.',
    );
    // Advice needs a sentence for every kind, so the phone borrows that of the app; it is never
    // shown, since phones don't get here.
    return {
      level: 'warn',
      id,
      title: mono(),
      detail: advise({ phone: app, app, obs }),
      ...fixIn({ channels: 2 }),
    };
  }
  const stereo = () => t('Sound: AAC, {khz} kHz, stereo', { khz });
  // Any count other than 1 or 2, such as 6 for 5.1 or 0 for an unknown layout, is left out of the
  // title.
  const title = channels === 1 ? mono() : channels === 2 ? stereo() : t('Sound: AAC, {khz} kHz', { khz });
  return { level: 'ok', id, title, detail: '' };
};

/** What a platform would refuse or show badly, and where to change it. */
export const checkItems = (metrics: StreamMetrics, source: Source): ObsCheckItem[] =>
  [codec, size, frameRate, keyframes, bitrate, sound].flatMap(
    judge => judge(metrics, source, createSay(source)) ?? [],
  );
