/*
 * Turns the state of a video into one line of text with a tone, and where it applies a progress or
 * an error mark. A job comes before the video's own flags, and the length and size are told only
 * for a video that is ready and not stale.
 */
import { clockTime } from '#shared/clockTime.ts';
import type { PrepareJob, VideoItemView } from '#shared/contract/video.ts';
import { byteSize } from '../../../i18n/byteSize.ts';
import { t } from '../../../i18n/index.ts';
import type { Tone } from '../wording/tone.ts';

interface StatusLine {
  text: string;
  tone: Tone | 'accent';
  /** From 0 to 1, while something is done to it. */
  progress?: number;
  isError?: true;
}

/** The cloud has states of its own. */
type Job = PrepareJob | { state: 'uploading'; progress: number };

const percent = (progress: number) => ({ pct: Math.round(progress * 100) });

/**
 * In milliseconds. A `playSeconds` of 0 or none falls back to the full length.
 */
const lengthOf = ({ playSeconds, seconds }: VideoItemView) => (playSeconds || seconds || 0) * 1000;

/** How long it plays, and of what, where it is trimmed. */
function lengthText(video: VideoItemView) {
  const [play, total] = [lengthOf(video), video.seconds * 1000];
  // Up to half a second of difference isn't called a trim: 119.6 s of 120 s shows one time only. A
  // length of 0 comes back as 0 and is filtered out by the caller.
  return total - play > 500
    ? t('{play} of {total} (trimmed)', { play: clockTime(play), total: clockTime(total) })
    : play && clockTime(play);
}

function jobLine(job: Job): StatusLine {
  const tone = 'accent';
  switch (job.state) {
    case 'downloading': {
      const { progress, received } = job;
      // At 0 the share may not be known, so the bytes received are shown if there are some.
      if (progress > 0) return { text: t('Downloading… {pct}%', percent(progress)), tone, progress };
      return { text: `${t('Downloading…')}${received ? ` ${byteSize(received)}` : ''}`, tone, progress };
    }
    case 'uploading':
      return { text: t('Uploading… {pct}%', percent(job.progress)), tone, progress: job.progress };
    case 'preparing':
      return { text: t('Getting ready… {pct}%', percent(job.progress)), tone, progress: job.progress };
    case 'waiting': {
      // Not each kind of job has `ahead`, hence the `in` test; 0 ahead reads as plain waiting.
      const ahead = 'ahead' in job && job.ahead;
      return {
        text: ahead ? t('Waiting to get ready ({count} ahead)', { count: ahead }) : t('Waiting to get ready'),
        tone: 'muted',
      };
    }
    // A state not named above counts as failed, and the job's own error text goes first.
    default:
      return {
        text: job.error || t("Couldn't get it ready. Save it again as an MP4 and upload that."),
        tone: 'danger',
        isError: true,
      };
  }
}

/** How far a video is from being streamed. */
export function videoStatusLine(video: VideoItemView): StatusLine {
  const { job, stale, ready, sourceMissing, audio, bytes } = video;
  // Has to stay first: a video that is being made again would otherwise read as stale or not
  // ready, without its progress.
  if (job) return jobLine(job);
  if (stale) return { text: t('Gets made again for your audio settings before it plays'), tone: 'warning' };
  if (!ready && sourceMissing) {
    return {
      text: t("The original file isn't there any more. Add it again."),
      tone: 'danger',
      isError: true,
    };
  }
  if (!ready) return { text: t('Not ready'), tone: 'muted' };
  const parts = [
    t('Ready'),
    lengthText(video),
    audio && t('sound with a waveform'),
    bytes && byteSize(bytes),
  ];
  return { text: parts.filter(Boolean).join(' · '), tone: 'success' };
}
