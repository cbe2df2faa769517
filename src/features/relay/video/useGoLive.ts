/*
 * Keeps the choices for streaming the ticked videos, now or at a set time, and turns them into one
 * request. The start, the days and the first missing thing are worked out anew on each render, so
 * only the raw choices are state. `go` posts the plan, hands the returned status to the relay
 * state and then tells the result in a toast. It checks nothing but the end time itself, so a
 * caller has to heed `missing` before calling it.
 */
import { useState } from 'react';
import type { VideoItemView, VideoStatus } from '#shared/contract/video.ts';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { formatDateTime, formatTime, t } from '../../../i18n/index.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { focusGuide } from '../setup/frame/focusGuide.ts';
import type { RelayState } from '../state/useRelay.ts';
import { EVERY_DAY, repeatDaysText, startOf } from './repeatDays.ts';

/** The page's id. */
export const VIDEO_PAGE = 'video';

export type Repeat = 'once' | 'daily' | 'days';

const MOST_SCHEDULES = 20;

interface Deps {
  relay: RelayState;
  video: VideoStatus;
  ticked: readonly VideoItemView[];
  isUploading: boolean;
  /** Of the last check; null without one. */
  check: { items: readonly RelayCheckItem[] } | null;
  /** How it plays. */
  wish: { loop: boolean; shuffle: boolean; tagTitle: boolean };
}

/** When a stream of the ticked videos begins and ends, and what still keeps it from that. */
export function useGoLive({ relay, video, ticked, isUploading, check, wish }: Deps) {
  const [when, setWhen] = useState<'now' | 'later'>('now');
  const [picked, setPicked] = useState<number | null>(null);
  const [repeat, setRepeat] = useState<Repeat>('once');
  const [someDays, setSomeDays] = useState<readonly number[]>([]);
  const [end, setEnd] = useState({ isOn: false, hours: 1, minutes: 0 });
  const [isAsking, setAsking] = useState(false);

  // While a video plays, another stream can only be planned, so this holds even if `when` still
  // says "now".
  const isLater = when === 'later' || video.playing;
  // An empty list means that it runs once.
  const days = repeat === 'daily' ? EVERY_DAY : repeat === 'days' ? someDays : [];
  const lacksDays = repeat === 'days' && someDays.length === 0;
  const start = picked === null ? null : startOf(picked, days);
  // In minutes: 1 hour and 30 minutes give 90. Without an end time it is 0.
  const stopAfterMin = end.isOn ? end.hours * 60 + end.minutes : 0;
  // A limit of 0 counts as none given, and falls back to 20 too.
  const mostSchedules = video.maxSchedules || MOST_SCHEDULES;
  const toFix = check?.items.find(({ level }) => level === 'fix');

  /** The first thing that is missing; "" when it can begin. */
  function missing(): string {
    if (ticked.length === 0) {
      if (video.library.length > 0) return t('Tick at least one video above.');
      return isUploading
        ? t("Your video is still uploading. When it's ready, tick it above.")
        : t('Add a video above first, then tick it.');
    }
    // What the check found holds back only a start right now; a later one is judged by the limit,
    // the time and the days.
    if (!isLater) return toFix ? t('First: {title}', { title: toFix.title }) : '';
    // Asked before the date, as no date helps while the list is full.
    if ((video.schedules?.length ?? 0) >= mostSchedules) {
      return t('You have {count} scheduled streams, the most. Cancel one first.', { count: mostSchedules });
    }
    if (start === null) return t('Pick a date and time.');
    return lacksDays ? t('Pick the days it repeats on.') : '';
  }

  async function go() {
    // 0 is what gets sent for "no end time", so an end of 0 hours and 0 minutes would run without
    // one.
    if (end.isOn && stopAfterMin === 0) {
      return toast.error(t('Set how long it runs, or turn off the end time.'));
    }
    // A `startAt` of 0 stands for right now. The zone goes along with the days, as a time of day
    // needs one to be repeated by.
    const plan = isLater
      ? { startAt: start ?? 0, days: [...days], tz: Intl.DateTimeFormat().resolvedOptions().timeZone }
      : { startAt: 0 };
    // It may answer only once its videos are made ready: everything else can be pressed meanwhile.
    setAsking(true);
    const answer = await apiPostWithToast('POST /api/relay/video/start', {
      body: { ids: ticked.map(({ id }) => id), ...wish, stopAfterMin, ...plan },
      failMessage: isLater ? t("The stream wasn't scheduled") : t("The video didn't start"),
    });
    setAsking(false);
    // Without an answer this passes undefined, and the return below skips the toast of success.
    relay.takeStatus(answer?.status);
    if (!answer) return;
    // What was set off stands at the top of the page, and the button is at its end.
    focusGuide(VIDEO_PAGE);
    if (!isLater) return toast(t('Going live with your video…'), 'info');
    toast(
      days.length > 0
        ? t('Scheduled: {repeat} at {time}.', { repeat: repeatDaysText(days), time: formatTime(start) })
        : t('Scheduled for {when}.', { when: formatDateTime(start) }),
      'info',
    );
  }

  return {
    when,
    setWhen,
    picked,
    setPicked,
    repeat,
    setRepeat,
    someDays,
    setSomeDays,
    end,
    setEnd,
    isLater,
    days,
    lacksDays,
    start,
    isAsking,
    go,
    missing: missing(),
  };
}
export type GoLive = ReturnType<typeof useGoLive>;
