/*
 * Draws the controls for the one look that all timers share. `lookFields` ties the sliders,
 * toggles and alignment to `look` and `edit`, so a change leaves through `edit` and comes back as
 * a new `look` prop; the component keeps no state of its own. Controls that would change nothing
 * visible are left out.
 */
import { DEFAULTS } from '#shared/settings/index.ts';
import { LookEditor, lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import type { TimersLook } from './rules.ts';

interface TimerLookEditorProps {
  look: TimersLook;
  /**
   * Takes any part of the look: a control sends its own field, the reset button the whole default
   * look.
   */
  edit: (look: Partial<TimersLook>) => void;
}

/** How every timer looks on stream. */
export function TimerLookEditor({ look, edit }: TimerLookEditorProps) {
  const { slider, toggle, align } = lookFields(look, edit);
  // An opacity of 0 means no plate, so its color and corner controls go while their values stay in
  // `look`. One slider step, to 5, brings both back. `TimerOverlay` draws the plate by the same
  // test.
  const hasPlate = look.bgOpacity > 0;
  return (
    <LookEditor
      id="timersLook"
      look={look}
      onChange={edit}
      hint={t('Applies to every timer.')}
      themeKeys={{ plate: 'bgColor', accent: 'labelColor', text: 'textColor' }}
      colors={[
        { key: 'textColor', label: t('Digit color') },
        ...(look.showLabel ? [{ key: 'labelColor', label: t('Name color') }] : []),
        ...(hasPlate ? [{ key: 'bgColor', label: t('Plate color') }] : []),
      ]}
      onReset={() => edit(DEFAULTS.settings.timers.overlay)}
      after={
        <>
          {toggle('showLabel', t('Show name'))}
          {toggle('shadow', t('Text shadow'), t('Keeps the words readable over bright gameplay.'))}
          {toggle('hideWhenIdle', t('Hide until started'))}
          {toggle('hideWhenFinished', t("Hide when time's up"))}
        </>
      }
    >
      {slider('fontSize', t('Clock size'), 16, 240, { step: 2 })}
      {slider('fontWeight', t('Boldness'), 400, 900, { step: 100, suffix: '' })}
      {look.showLabel && slider('labelSize', t('Name size'), 10, 72)}
      {align('align', t('Align'))}
      {slider('bgOpacity', t('Plate behind each timer'), 0, 100, { step: 5, suffix: '%' })}
      {hasPlate && slider('borderRadius', t('Corner roundness'), 0, 60)}
    </LookEditor>
  );
}
