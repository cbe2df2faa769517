import { DEFAULTS } from '#shared/settings/index.ts';
import { Field, SegmentedControl, SwitchRow } from '../../../components/controls/index.ts';
import { LookEditor, Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import type { TimersLook } from './rules.ts';

type Named<Value> = {
  [Key in keyof TimersLook]: TimersLook[Key] extends Value ? Key : never;
}[keyof TimersLook];

interface TimerLookEditorProps {
  look: TimersLook;
  edit: (look: Partial<TimersLook>) => void;
}

/** How every timer looks on stream. */
export function TimerLookEditor({ look, edit }: TimerLookEditorProps) {
  const slider = (name: Named<number>, label: string, min: number, max: number, step = 1, suffix = 'px') => (
    <Slider
      label={label}
      min={min}
      max={max}
      step={step}
      suffix={suffix}
      value={look[name]}
      onChange={value => edit({ [name]: value })}
    />
  );
  const toggle = (name: Named<boolean>, label: string, hint?: string) => (
    <SwitchRow label={label} hint={hint} checked={look[name]} onChange={on => edit({ [name]: on })} />
  );
  const hasPlate = look.bgOpacity > 0;
  return (
    <LookEditor
      look={look}
      onChange={edit}
      hint={t('Applies to every timer.')}
      themeKeys={{ plate: 'bgColor', accent: 'labelColor', text: 'textColor' }}
      colors={[
        { key: 'textColor', label: t('Clock color') },
        { key: 'labelColor', label: t('Name color') },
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
      {slider('fontSize', t('Clock size'), 16, 240, 2)}
      {slider('fontWeight', t('Boldness'), 400, 900, 100, '')}
      {look.showLabel && slider('labelSize', t('Name size'), 10, 72)}
      <Field label={t('Align')}>
        <SegmentedControl
          value={look.align}
          onChange={align => edit({ align })}
          options={[
            { value: 'left', label: t('Left') },
            { value: 'center', label: t('Center') },
            { value: 'right', label: t('Right') },
          ]}
        />
      </Field>
      {slider('bgOpacity', t('Plate behind each timer'), 0, 100, 5, '%')}
      {hasPlate && slider('borderRadius', t('Corner roundness'), 0, 60)}
    </LookEditor>
  );
}
