import { Field, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { NumberSetting, SwitchSetting } from './fields.tsx';
import { StyleNotice, useRowDesign } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

function Easing() {
  const { updateSetting } = useAppWindow();
  return (
    <Field label={t('Appear easing')}>
      <SelectMenu
        size="md"
        value={useLookSetting('appearEasing')}
        onChange={easing => updateSetting('appearEasing', easing)}
        options={[
          { value: 'bounce', label: t('Bounce (default)') },
          { value: 'spring', label: t('Spring') },
          { value: 'smooth', label: t('Smooth') },
          { value: 'snappy', label: t('Snappy') },
          { value: 'linear', label: t('Linear') },
        ]}
      />
    </Field>
  );
}

/** How the parts of a row come that the streamer shapes. */
const OwnEntrance = () => (
  <>
    <Easing />
    <NumberSetting
      name="appearDuration"
      label={t('Appear duration')}
      min={150}
      max={1200}
      step={20}
      suffix="ms"
    />
    <SwitchSetting name="avatarGrow" label={t('Avatar grows in')} />
    <SwitchSetting name="usernameGrow" label={t('Username pill grows in')} />
    <SwitchSetting name="bubbleGrow" label={t('Message bubble grows in')} />
  </>
);

export default function AnimationTab() {
  const isStyled = useRowDesign() !== undefined;
  return (
    <>
      <StyleNotice>
        {style => t('{style} brings its own entrance. Pick Default to shape it yourself.', { style })}
      </StyleNotice>
      <SectionCard title={t('Appear animation')}>
        <SwitchSetting
          name="groupMessages"
          label={t('Group consecutive messages')}
          hint={t('Same user in a row → hide repeated username & icon')}
        />
        <SwitchSetting
          name="animateMessages"
          label={t('Animate new messages')}
          hint={t('Master toggle for appear animations (avatar, username, bubble)')}
        />
        {!isStyled && <OwnEntrance />}
        <SwitchSetting name="animateTextReveal" label={t('Text reveal (character stagger)')} />
        <NumberSetting
          name="textRevealDuration"
          label={t('Text reveal duration')}
          hint={t('Total time from first character to last.')}
          min={150}
          max={4000}
          step={50}
          suffix="ms"
        />
      </SectionCard>
      <SectionCard
        title={t('Exit animation')}
        hint={t(
          'When a new message pushes the oldest off the top, the departing message can fade and shrink away instead of snapping out.',
        )}
      >
        <SwitchSetting name="exitAnimateEnabled" label={t('Animate message exit')} />
        <SwitchSetting
          name="exitAnimateShrink"
          label={t('Shrink on exit')}
          hint={t('Scale the departing message down to 70% as it fades.')}
        />
        <NumberSetting
          name="exitAnimateDuration"
          label={t('Exit duration')}
          min={100}
          max={1500}
          step={20}
          suffix="ms"
        />
      </SectionCard>
      <TabEnd group="animation" label={t('Reset Animation to defaults')} />
    </>
  );
}
