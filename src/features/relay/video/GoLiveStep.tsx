/*
 * Draws the last step of the video page, where a stream is started now or planned for a set time,
 * once or repeating, with an optional end. The choices live in the GoLive object handed in: the
 * pieces here read its values and call its setters, and hold no state of their own. The main
 * button calls its go method, and stays disabled while something is missing or a request is
 * running. While a stream plays, the choice between now and later is not drawn and the step
 * becomes one for planning the next stream.
 */
import { CalendarClock, Radio } from 'lucide-react';
import { clockTime } from '#shared/clockTime.ts';
import type { VideoItemView } from '#shared/contract/video.ts';
import { clamp } from '#shared/settings/rules.ts';
import {
  DateTimePicker,
  NumberBox,
  SegmentedControl,
  Switch,
  WeekdayPicker,
} from '../../../components/controls/index.ts';
import { formatDateTime, formatTime, t, tp } from '../../../i18n/index.ts';
import { repeatDaysText } from './repeatDays.ts';
import { Step } from './Step.tsx';
import type { GoLive, Repeat } from './useGoLive.ts';

/**
 * Puts the repeat rule into words. Missing days come first, since no sentence about the repeat
 * makes sense without them. An empty string means there is nothing to say, and the caller then
 * draws no paragraph.
 */
function repeatText({ days, lacksDays, start }: GoLive) {
  if (lacksDays) return t('Pick the days it repeats on.');
  const repeat = repeatDaysText(days);
  if (!repeat) return '';
  // Without a start there is no time or date to format, so the sentence asks for one instead.
  return start === null
    ? t('{repeat}, starting on the date you pick.', { repeat })
    : t('{repeat} at {time}, starting {when}.', {
        repeat,
        time: formatTime(start),
        when: formatDateTime(start),
      });
}

/**
 * Date, repeat and weekdays for a later start. The weekday picker is drawn for 'days' alone, and
 * runsAlone changes nothing but the closing hint.
 */
function When({ live, runsAlone }: { live: GoLive; runsAlone: boolean }) {
  const { repeat, someDays, picked } = live;
  const text = repeatText(live);
  return (
    <>
      <DateTimePicker
        value={picked}
        // A time of day that repeats may have passed today.
        min={repeat === 'once' ? Date.now() : undefined}
        onChange={live.setPicked}
      />
      <SegmentedControl<Repeat>
        ariaLabel={t('How often')}
        value={repeat}
        options={[
          { value: 'once', label: t('Once') },
          { value: 'daily', label: t('Every day') },
          { value: 'days', label: t('Some days') },
        ]}
        onChange={live.setRepeat}
      />
      {repeat === 'days' && <WeekdayPicker value={someDays} onChange={live.setSomeDays} />}
      {text && <p className="sd-hint">{text}</p>}
      <p className="sd-hint">
        {runsAlone
          ? t('Sendaro Cloud starts it at that time, even with your PC off.')
          : t(
              'This PC must be on with the app open at that time. To go live with your PC off, use Sendaro Cloud.',
            )}
      </p>
    </>
  );
}

/**
 * The hours and minutes stay visible but disabled while the switch is off, and switching keeps
 * their values because the rest of end is spread into each change.
 */
function End({ live: { end, setEnd } }: { live: GoLive }) {
  // Both boxes share this builder, and name picks the field of end to read and write. A cleared
  // box gives NaN, which || 0 turns into 0. Otherwise the number is rounded and clamped: 75
  // minutes becomes 59, and 12.4 hours becomes 12.
  const box = (name: 'hours' | 'minutes', label: string, max: number, step: number) => (
    <NumberBox
      aria-label={label}
      title={label}
      deferred
      min={0}
      max={max}
      step={step}
      disabled={!end.isOn}
      value={end[name]}
      onChange={({ target }) =>
        setEnd({ ...end, [name]: clamp(Math.round(target.valueAsNumber) || 0, 0, max) })
      }
    />
  );
  return (
    <>
      <div className="relay-number-line">
        <Switch
          checked={end.isOn}
          title={t('End it after a set time')}
          ariaLabel={t('End the stream after a set time')}
          onChange={isOn => setEnd({ ...end, isOn })}
        />
        <span>{t('End it after')}</span>
        {box('hours', t('Hours'), 720, 1)}
        <span>{t('h')}</span>
        {box('minutes', t('Minutes'), 59, 5)}
        <span>{t('min')}</span>
      </div>
      {end.isOn && (
        <p className="sd-hint">
          {t('The stream ends on every platform then, even in the middle of a video.')}
        </p>
      )}
    </>
  );
}

interface GoLiveStepProps {
  live: GoLive;
  /**
   * Read here for the count and the total length; live.go is not handed this list.
   */
  ticked: readonly VideoItemView[];
  isPlaying: boolean;
  /** Also while this PC is off. */
  runsAlone: boolean;
  isBusy: boolean;
  /**
   * Changes the wording of the total: the list starts again, or it plays through once.
   */
  loops: boolean;
}

/** Now, or at a set time. */
export function GoLiveStep({ live, ticked, isPlaying, runsAlone, isBusy, loops }: GoLiveStepProps) {
  // missing is a text as well as a flag: not empty, it blocks the button and is shown below it,
  // though not while busy or asking.
  const { isLater, missing, isAsking } = live;
  // playSeconds wins where it is set, and 0 or nothing falls back to seconds. A length that is
  // still not above 0 hides the total below, as the sum would be too short.
  const lengths = ticked.map(({ playSeconds, seconds }) => playSeconds || seconds);
  // Seconds are summed, then turned into milliseconds for clockTime: videos of 90 and 30 seconds
  // give 120,000.
  const time = clockTime(lengths.reduce((sum, seconds) => sum + seconds, 0) * 1000);
  return (
    // Nothing is said of how it plays while one does.
    <Step number={isPlaying ? 2 : 3} title={isPlaying ? t('Schedule the next stream') : t('Go live')}>
      {!isPlaying && (
        <SegmentedControl
          ariaLabel={t('When [date]')}
          value={live.when}
          options={[
            { value: 'now', label: t('Now') },
            { value: 'later', label: t('At a set time') },
          ]}
          onChange={live.setWhen}
        />
      )}
      {isLater && <When live={live} runsAlone={runsAlone} />}
      <End live={live} />
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn video-go"
          disabled={missing !== '' || isBusy || isAsking}
          onClick={live.go}
        >
          {isLater ? <CalendarClock size={16} aria-hidden="true" /> : <Radio size={16} aria-hidden="true" />}
          {isLater
            ? t('Schedule it')
            : ticked.length === 0
              ? t('Go live')
              : ticked.length === 1
                ? t('Go live with this video')
                : tp(ticked.length, 'Go live with {count} video', 'Go live with {count} videos')}
        </button>
        {/* One that is still made ready has no length yet. */}
        {ticked.length > 0 && lengths.every(seconds => seconds > 0) && (
          <span className="sd-hint">
            {loops ? t('{time}, then again', { time }) : t('{time} in all', { time })}
          </span>
        )}
      </div>
      {missing && !isBusy && !isAsking && <p className="sd-hint">{missing}</p>}
    </Step>
  );
}
