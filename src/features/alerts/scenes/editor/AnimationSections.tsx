/*
 * Edits the three animations of the selected layer: enter, loop and exit. The sections read the
 * layer from LayerFields and write back through its change function, holding no state of their
 * own. An animation that is null is off, and its fields are hidden. Enter and exit share one
 * section as they have the same shape, while the loop repeats and has no easing.
 */
import { msg } from '#shared/msg.ts';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { DockSection, Field, SelectMenu, SwitchRow } from '../../../../components/controls/index.ts';
import { Slider } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { LayerFields } from './fields.ts';

/**
 * Without null, which stands for "off" in the settings. The exit animation is edited as the same
 * type.
 */
type Motion = NonNullable<SceneElement['enterAnimation']>;
type Loop = NonNullable<SceneElement['loopAnimation']>;

/**
 * The order here is the order in the menu. Being a Record, it must name each type that the
 * settings allow, or it doesn't compile.
 */
const MOTIONS: Record<Motion['type'], string> = {
  fade: msg('Fade'),
  pop: msg('Pop'),
  'slide-up': msg('Slide up'),
  'slide-down': msg('Slide down'),
  'slide-left': msg('Slide left'),
  'slide-right': msg('Slide right'),
  bounce: msg('Bounce'),
};
/**
 * The keys go into the CSS animation as they are, except bounce, which is turned into a curve
 * there.
 */
const EASINGS: Record<Motion['easing'], string> = {
  ease: msg('Smooth'),
  'ease-in': msg('Slow start'),
  'ease-out': msg('Slow end'),
  'ease-in-out': msg('Slow start and end'),
  linear: msg('Even'),
  bounce: msg('Bounce'),
};
/**
 * Each key ends up in a keyframe name, such as scene-loop-wave.
 */
const LOOPS: Record<Loop['type'], string> = {
  wave: msg('Wave'),
  bounce: msg('Bounce'),
  pulse: msg('Pulse'),
  spin: msg('Spin'),
  shake: msg('Shake'),
};
/**
 * Offered next to "Infinite".
 */
const REPEATS = [1, 2, 3, 5, 10];

/**
 * What switching on starts with. It also fills in fields that a stored motion lacks.
 */
const NEW_MOTION: Motion = { type: 'fade', durationMs: 400, easing: 'ease-out' };
const NEW_LOOP: Loop = { type: 'wave', durationMs: 800, iterationCount: 'infinite' };

/**
 * Names, value and callback share one type, so a menu of easings can't hand back a loop type.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  names: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/**
 * Object.keys gives plain strings, hence the cast. Labels are translated on each drawing.
 */
const Choice = <Value extends string>({ label, names, value, onChange }: ChoiceProps<Value>) => (
  <Field label={label}>
    <SelectMenu
      size="md"
      value={value}
      options={(Object.keys(names) as Value[]).map(name => ({ value: name, label: t(names[name]) }))}
      onChange={onChange}
    />
  </Field>
);

/**
 * From 50 ms to 3 seconds, for motions and for one round of the loop.
 */
const Duration = ({ value, onChange }: { value: number; onChange: (ms: number) => void }) => (
  <Slider label={t('Duration')} min={50} max={3000} step={50} suffix="ms" value={value} onChange={onChange} />
);

function MotionSection({ name, title }: { name: 'enterAnimation' | 'exitAnimation'; title: string }) {
  const { section: layer, change } = LayerFields.useEdited();
  // Null while the animation is off. Switching off discards the values, so switching on again
  // begins with the defaults and not with what was set before.
  const motion = layer[name];
  // Later spreads win: a pop of 400 ms changed by { durationMs: 600 } remains a pop with its
  // easing. The whole motion is written, because the layer holds it as one value.
  const edit = (fields: Partial<Motion>) => change({ [name]: { ...NEW_MOTION, ...motion, ...fields } });
  return (
    <DockSection dense title={title}>
      <SwitchRow
        label={t('Enabled')}
        checked={motion !== null}
        onChange={on => change({ [name]: on ? NEW_MOTION : null })}
      />
      {motion && (
        <>
          <Choice label={t('Type')} names={MOTIONS} value={motion.type} onChange={type => edit({ type })} />
          <Duration value={motion.durationMs} onChange={durationMs => edit({ durationMs })} />
          <Choice
            label={t('Easing')}
            names={EASINGS}
            value={motion.easing}
            onChange={easing => edit({ easing })}
          />
        </>
      )}
    </DockSection>
  );
}

function LoopSection() {
  const {
    section: { loopAnimation: loop },
    change,
  } = LayerFields.useEdited();
  // As with motions: defaults first, then the present loop, then the change.
  const edit = (fields: Partial<Loop>) => change({ loopAnimation: { ...NEW_LOOP, ...loop, ...fields } });
  return (
    <DockSection dense title={t('Loop animation')}>
      <SwitchRow
        label={t('Enabled')}
        checked={loop !== null}
        onChange={on => change({ loopAnimation: on ? NEW_LOOP : null })}
      />
      {loop && (
        <>
          <Choice label={t('Type')} names={LOOPS} value={loop.type} onChange={type => edit({ type })} />
          <Duration value={loop.durationMs} onChange={durationMs => edit({ durationMs })} />
          <Field label={t('Repeat')}>
            <SelectMenu<Loop['iterationCount']>
              size="md"
              value={loop.iterationCount}
              options={[
                { value: 'infinite', label: t('Infinite') },
                ...REPEATS.map(count => ({ value: count, label: `${count}×` })),
              ]}
              onChange={iterationCount => edit({ iterationCount })}
            />
          </Field>
        </>
      )}
    </DockSection>
  );
}

/** How the layer comes, what it does meanwhile, and how it goes. */
export function AnimationSections() {
  // The delay is a field of the layer and not of its enter motion, so it outlives switching that
  // off. The drawn motion uses it only while there is an enter animation.
  const { slider } = LayerFields.useEdited();
  return (
    <>
      <MotionSection name="enterAnimation" title={t('Enter animation')} />
      <DockSection dense title={t('Enter delay')}>
        {slider('enterDelay', t('Delay (ms)'), 0, 3000, { step: 50, suffix: '' })}
      </DockSection>
      <LoopSection />
      <MotionSection name="exitAnimation" title={t('Exit animation')} />
    </>
  );
}
