/*
 * Draws the fields of one timer and reports each change through edit, which takes just the fields
 * that changed. It holds no copy of the timer: values come from the timer passed in, apart from a
 * flag for an emptied name. Times are stored in seconds but DurationInput works in minutes, so
 * they are divided by 60 on the way in and go through toSeconds on the way out.
 */
import { useState } from 'react';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import { sentences } from '#shared/sentences.ts';
import { DAY_SEC, MAX_SEC } from '#shared/settings/timers.ts';
import { DurationInput, Field, NumberBox, SwitchRow } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

/**
 * The seconds each kind of support adds, plus the enabled switch for all of them.
 */
type Rules = StreamTimerView['addTime'];

/**
 * Shared by both duration fields. The limit is kept in seconds, hence the division.
 */
const inMinutes = { max: MAX_SEC / 60, units: ['seconds', 'minutes', 'hours'] } as const;
/**
 * Rounds away what the division leaves behind: 100 seconds goes in as 1.666… minutes and has to
 * come back as exactly 100.
 */
const toSeconds = (minutes: number) => Math.round(minutes * 60);

interface TimerFieldsProps {
  timer: StreamTimerView;
  /**
   * Fields left out keep their value, but addTime counts as one field, so it has to be handed over
   * whole.
   */
  edit: (fields: Partial<StreamTimerView>) => void;
}

/**
 * A function, so the labels are translated at each drawing. The type refuses a name that isn't a
 * rule, but it doesn't notice a missing one: a new kind of support needs its own row here to be
 * editable.
 */
const rules = (): [name: Exclude<keyof Rules, 'enabled'>, label: string][] => [
  ['sub', t('Sub or resub')],
  ['giftSub', t('Gifted sub')],
  ['per100Bits', t('100 bits')],
  ['perTip', t('$1 tip')],
  ['per100Coins', t('100 TikTok coins')],
  ['follow', t('Follow')],
  ['raid', t('Raid')],
];

/** What viewers' support adds. */
function AddTime({ timer: { addTime, maxSec }, edit }: TimerFieldsProps) {
  // Each edit spreads the present addTime first, or changing one row would drop the others and the
  // switch. Turning the switch off hides the rows but keeps their numbers for next time. "Most
  // time left" has no lower limit set, as 0 means no limit, while the length below starts at 1/60
  // of a minute, one second.
  return (
    <>
      <SwitchRow
        label={t('Subathon')}
        hint={t('Support from viewers adds time while the timer is running.')}
        checked={addTime.enabled}
        onChange={enabled => edit({ addTime: { ...addTime, enabled } })}
      />
      {addTime.enabled && (
        <>
          <p className="sd-hint">
            {sentences([
              t('Seconds added while the timer is running. Set a row to 0 to turn it off.'),
              t("Sendaro has to be open: support that comes while it's closed adds no time."),
            ])}
          </p>
          <div className="timer-rules">
            {rules().map(([name, label]) => (
              <Field key={name} label={label}>
                <NumberBox
                  // Viewers support the stream while it is typed: the "5" on the way to "500" would count for them.
                  deferred
                  min={0}
                  max={DAY_SEC}
                  step={5}
                  value={addTime[name]}
                  onChange={({ target }) => edit({ addTime: { ...addTime, [name]: target.valueAsNumber } })}
                />
              </Field>
            ))}
          </div>
          <Field
            label={t('Most time left')}
            hint={t('Support stops adding time here. Leave it at 0 for no limit.')}
          >
            <DurationInput
              {...inMinutes}
              minutes={maxSec / 60}
              onChange={minutes => edit({ maxSec: toSeconds(minutes) })}
            />
          </Field>
        </>
      )}
    </>
  );
}

/**
 * isEmpty remembers that the streamer cleared the box, which the name alone can't tell once the
 * usual one has been filled in.
 */
function Name({ timer: { name }, edit }: TimerFieldsProps) {
  // A timer without a name gets the usual one, and the box stays empty while another is typed.
  const [isEmpty, setEmpty] = useState(false);
  return (
    <Field label={t('Name')}>
      <input
        className="ui-input"
        maxLength={80}
        placeholder={t('Timer')}
        value={isEmpty ? '' : name}
        onChange={({ target }) => {
          // Set at each change, so the first letter typed after clearing turns it off and the box
          // shows the timer's name again.
          setEmpty(target.value === '');
          // An empty name is sent as well, which is what lets the timer fall back to the usual
          // one.
          edit({ name: target.value });
        }}
      />
    </Field>
  );
}

/** What the streamer can change about a timer. */
export const TimerFields = ({ timer, edit }: TimerFieldsProps) => (
  <>
    <Name timer={timer} edit={edit} />
    <Field
      label={t('Length [time]')}
      hintInline={
        timer.state !== 'idle' &&
        t("Changing this won't change the time left. Reset sets the timer back to this length and stops it.")
      }
    >
      <DurationInput
        {...inMinutes}
        min={1 / 60}
        minutes={timer.durationSec / 60}
        onChange={minutes => edit({ durationSec: toSeconds(minutes) })}
      />
    </Field>
    <Field label={t("Text when time's up")}>
      <input
        className="ui-input"
        maxLength={120}
        placeholder={t('Leave empty to show 00:00')}
        value={timer.finishedText}
        onChange={({ target }) => edit({ finishedText: target.value })}
      />
    </Field>
    <SwitchRow
      label={t('Show on overlay')}
      checked={timer.showOnOverlay}
      onChange={showOnOverlay => edit({ showOnOverlay })}
    />
    <AddTime timer={timer} edit={edit} />
  </>
);
