/*
 * Lists the streams that are set to start later, each with its time, what it plays and a button to
 * cancel it. The same list serves two places: the schedules of the relay in use, and with `isLeft`
 * those that stay on this PC while the cloud sends. That flag changes the title, the hint, the
 * warning and the route that cancels. With no schedules it draws nothing.
 */
import { CalendarClock } from 'lucide-react';
import { clockTime } from '#shared/clockTime.ts';
import type { VideoStatus } from '#shared/contract/video.ts';
import type { VideoSchedule } from '#shared/relay/videoStartTimes.ts';
import { sentences } from '#shared/sentences.ts';
import { ConfirmButton, Notice, SectionCard } from '../../../components/controls/index.ts';
import { comma, formatDateTime, t, tp } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';
import { TurnOn } from '../TurnOn.tsx';
import { repeatDaysText, repeats, timeOfDayText } from './repeatDays.ts';

type Library = VideoStatus['library'];

/**
 * Gives the name, in quotes, when the schedule has a single video that the library still holds.
 * Otherwise it counts the ids, so one id whose video is gone reads as "1 video" and three ids read
 * as "3 videos".
 */
export function scheduledVideos({ ids }: VideoSchedule, library: Library) {
  const only = ids.length === 1 && library.find(({ id }) => id === ids[0]);
  return only ? `"${only.name}"` : tp(ids.length, '{count} video', '{count} videos');
}

function whatPlays(schedule: VideoSchedule, library: Library) {
  const { loop, shuffle, stopAfterMin } = schedule;
  // Minutes become milliseconds for `clockTime`: 90 gives 5,400,000. A `stopAfterMin` of 0 means
  // no end time, and its part is left out.
  const how = [
    loop && t('on a loop'),
    shuffle && t('shuffled'),
    stopAfterMin > 0 && t('ends after {time}', { time: clockTime(stopAfterMin * 60_000) }),
  ];
  return `${[scheduledVideos(schedule, library), ...how].filter(Boolean).join(comma())}.`;
}

interface SchedulesProps {
  relay: RelayState;
  /**
   * Has to match `isLeft`: VideoPage passes `status.videoHere` with the flag and `status.video`
   * without it.
   */
  video: VideoStatus;
  /** Left on this PC, while the cloud sends. */
  isLeft?: boolean;
}

/** The streams that start by themselves. */
export function Schedules({ relay, video, isLeft = false }: SchedulesProps) {
  const { status, isBusy, act, settings } = relay;
  // When `schedules` is absent, a single `plan` stands in as a list of one. An empty `schedules`
  // is kept as it is, since `??` passes over null and undefined only, so `plan` isn't looked at
  // then.
  const schedules = video.schedules ?? (video.plan ? [video.plan] : []);
  if (schedules.length === 0) return null;
  // An id is cancelled at the route of the relay that holds it, which is why `isLeft` picks the
  // route and not just the wording.
  const cancel = (id: string) =>
    act(isLeft ? 'DELETE /api/relay/here/schedule/:id' : 'DELETE /api/relay/video/schedule/:id', {
      params: { id },
      failMessage: t("The schedule wasn't cancelled"),
    });
  return (
    <SectionCard title={isLeft ? t('Scheduled on this PC') : t('Scheduled')}>
      {!isLeft && !settings.enabled && (
        <Notice tone="warning" action={<TurnOn relay={relay} />}>
          {t("Sendaro is off, so these streams won't start.")}
        </Notice>
      )}
      <ul className="sd-rows">
        {schedules.map(schedule => {
          const { id, startAt, days } = schedule;
          // A repeated schedule is headed by its days and time of day, with `startAt` below as the
          // next start. One that happens once has `startAt` as its heading and no "Next" text.
          const isRepeated = repeats(schedule);
          return (
            <li key={id}>
              <CalendarClock size={18} aria-hidden="true" />
              <div>
                <b>
                  {isRepeated
                    ? t('{repeat} at {time}', {
                        repeat: repeatDaysText(days),
                        time: timeOfDayText(schedule),
                      })
                    : t('Goes live {when}', { when: formatDateTime(startAt) })}
                </b>
                <span className="sd-hint">
                  {isRepeated && `${t('Next: {when}.', { when: formatDateTime(startAt) })} `}
                  {whatPlays(schedule, video.library)}
                </span>
              </div>
              <ConfirmButton
                className="ui-btn-ghost ui-btn-sm"
                confirmTitle={
                  isRepeated
                    ? t('Click again: every future start is cancelled')
                    : t('Click again to cancel it')
                }
                disabled={isBusy}
                onConfirm={() => cancel(id)}
              >
                {t('Cancel')}
              </ConfirmButton>
            </li>
          );
        })}
      </ul>
      {isLeft ? (
        <p className="sd-hint">
          {sentences([
            t("They can't start while Sendaro Cloud sends your stream."),
            t('Cancel them, or pick "This PC" again in Platforms.'),
          ])}
        </p>
      ) : (
        <p className="sd-hint">
          {sentences([
            status?.can.runAlone
              ? t('Sendaro Cloud starts them, even with your PC off.')
              : t('Keep this PC on and the app open at those times.'),
            t('A start that comes while another video is still playing is skipped.'),
          ])}
        </p>
      )}
    </SectionCard>
  );
}
