/*
 * Lets the streamer change the look that all goals share. The sliders, toggles and the choice come
 * from `lookFields`, and together with the color pickers and the reset they report through the one
 * `edit` callback. Nothing is stored here, so a control moves only when the owner passes the
 * edited look back in.
 */
import { DEFAULTS } from '#shared/settings/index.ts';
import { LookEditor, lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import type { GoalsLook } from './GoalView.tsx';

interface GoalsLookEditorProps {
  look: GoalsLook;
  /**
   * Typed as a partial look, so the owner has to merge what it gets into the current one. A reset
   * sends the whole default look in one call.
   */
  edit: (look: Partial<GoalsLook>) => void;
}

/** How every goal looks on stream. */
export function GoalsLookEditor({ look, edit }: GoalsLookEditorProps) {
  // The first argument of each helper is the name of a look field, and GoalView and GoalsOverlay
  // read the same names. `width` and `gap` shape the list, the other sizes a single goal. The
  // limits given to `slider` meet the arithmetic there: at text size 32 the percent figure is
  // drawn at 29, at size 10 it stays at 10 instead of 7.
  const { slider, toggle, choice } = lookFields(look, edit);
  return (
    <LookEditor
      id="goalsLook"
      look={look}
      onChange={edit}
      hint={t("Applies to every goal bar. A goal's own fill color wins over the bar color here.")}
      themeKeys={{ plate: 'bgColor', accent: 'fillColor', text: 'textColor' }}
      colors={[
        { key: 'fillColor', label: t('Bar color') },
        {
          key: 'completeFillColor',
          label: t('Finished bar'),
          hint: t('The color a bar switches to once a goal hits its target.'),
        },
        {
          key: 'bgColor',
          label: t('Background'),
          hint: t("The picker's see-through slider lets gameplay show behind the bar."),
        },
        { key: 'textColor', label: t('Text color') },
        {
          key: 'numberColor',
          label: t('Countdown number'),
          hint: t('The big remaining number on countdown goals.'),
        },
      ]}
      onReset={() => edit(DEFAULTS.settings.goals.overlay)}
      after={
        <>
          {toggle('showTitle', t('Show title'))}
          {toggle('showCounts', t('Show counts'))}
          {toggle('showPercent', t('Show percent'))}
          {toggle(
            'celebrateOnComplete',
            t('Pulse on completion'),
            t('The bar pulses for a couple of seconds when a goal hits its target.'),
          )}
          {toggle(
            'countUp',
            t('Count up numbers'),
            t('The count ticks up when progress changes instead of snapping.'),
          )}
          {choice(
            'entrance',
            t('Entrance'),
            [
              { value: 'slide', label: t('Slide') },
              { value: 'fade', label: t('Fade') },
              { value: 'none', label: t('None') },
            ],
            t('How a bar animates in when it first appears.'),
          )}
        </>
      }
    >
      {slider('fontSize', t('Text size'), 10, 32)}
      {slider('countdownFontSize', t('Countdown size'), 16, 72, {
        hint: t("Text size for countdown goals (the bars' text size is above)."),
      })}
      {slider('width', t('Width'), 200, 1200, { step: 10 })}
      {slider('barHeight', t('Bar height'), 24, 120, { step: 2 })}
      {slider('gap', t('Spacing'), 0, 48, { step: 2 })}
      {slider('borderRadius', t('Corner roundness'), 0, 40)}
    </LookEditor>
  );
}
