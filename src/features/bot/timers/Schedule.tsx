/*
 * Edits the days and hours in which a timer may post, and puts the choice into a sentence below
 * the fields. The switch shows or hides the fields without clearing them, so days and hours are
 * still there when it is turned on again. Each field goes through one change function, which hands
 * up a whole schedule.
 */
import type { BotTimer, TimerSchedule } from '#shared/settings/sendaroBot/index.ts';
import { WeekdayPicker } from '../../../components/controls/index.ts';
import { comma, formatDate, formatTime, t } from '../../../i18n/index.ts';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';

/**
 * Stands in for a timer that has no schedule yet. The first edit is laid over it, so what goes up
 * has all four fields.
 */
const ALWAYS: TimerSchedule = { enabled: false, days: [], startHour: 0, endHour: 0 };

/** 4 January 1970 was a Sunday. */
const dayName = (day: number) => formatDate(new Date(1970, 0, 4 + day), { weekday: 'short' });
/**
 * Hour 24 rolls over to midnight of the next day, so an end of 24 reads the same as hour 0.
 */
const hourName = (hour: number) => formatTime(new Date(1970, 0, 4, hour));

/**
 * No days picked means the same as all seven.
 */
function windowText({ days, startHour, endHour }: TimerSchedule) {
  const which = days.length === 0 || days.length === 7 ? t('Every day') : days.map(dayName).join(comma());
  // The remainder makes 0 and 24 the same hour: 0 to 24, 0 to 0 and 9 to 9 all read as the whole
  // day.
  if (startHour % 24 === endHour % 24) return t('{days}, all day', { days: which });
  const [from, to] = [hourName(startHour), hourName(endHour)];
  // An end before the start runs over midnight: 22 to 6 reads as until 6 and again from 22 on the
  // same day. 18 to 24 is no such case, as 24 is not below 18.
  return endHour < startHour
    ? t('{days}, until {to} and again from {from}', { days: which, from, to })
    : t('{days}, from {from} until {to}', { days: which, from, to });
}

interface ScheduleProps {
  schedule: BotTimer['schedule'];
  onChange: (schedule: TimerSchedule) => void;
}

export function Schedule({ schedule = ALWAYS, onChange }: ScheduleProps) {
  const change = (fields: Partial<TimerSchedule>) => onChange({ ...schedule, ...fields });
  return (
    <>
      <SwitchLine
        label={t('On certain days and hours')}
        checked={schedule.enabled}
        onChange={enabled => change({ enabled })}
      />
      {schedule.enabled && (
        <div className="sd-well sd-stack">
          <BotRow wide label={t('Days [weekdays]')}>
            <WeekdayPicker value={schedule.days} onChange={days => change({ days })} />
          </BotRow>
          <NumberRow
            label={t('Start hour')}
            min={0}
            max={23}
            value={schedule.startHour}
            onChange={startHour => change({ startHour })}
          />
          <NumberRow
            label={t('End hour')}
            min={0}
            max={24}
            value={schedule.endHour}
            onChange={endHour => change({ endHour })}
          />
          <p className="sd-hint">{windowText(schedule)}</p>
        </div>
      )}
    </>
  );
}
