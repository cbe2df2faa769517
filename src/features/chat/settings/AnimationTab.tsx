/*
 * Shows the settings for how chat messages appear and leave. The fields come from `useChatFields`,
 * which ties each one to a setting by name; the easing menu and the exit card's switch read and
 * write theirs directly. Whether the chosen chat style has a row design decides if the entrance
 * can be shaped here.
 */
import { CollapsibleCard, Field, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { useChatFields } from './chatFields.ts';
import { StyleNotice, useRowDesign } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

/**
 * The option values are what is stored in `appearEasing`, and the chat's rows turn that into a
 * curve, so a renamed value must change there as well.
 */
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
function OwnEntrance() {
  // These fields are shown only for a style without a row design. Their values aren't cleared when
  // the fields are hidden, since hiding only leaves them out of the page.
  const { slider, toggle } = useChatFields();
  return (
    <>
      <Easing />
      {slider('appearDuration', t('Appear duration'), 150, 1200, { step: 20, suffix: 'ms' })}
      {toggle('avatarGrow', t('Avatar grows in'))}
      {toggle('usernameGrow', t('Username pill grows in'))}
      {toggle('bubbleGrow', t('Message bubble grows in'))}
    </>
  );
}

export default function AnimationTab() {
  const { slider, toggle } = useChatFields();
  const { updateSetting } = useAppWindow();
  // Undefined means that the style has no row design. Grouping, the main animation switch, the
  // text reveal and the exit card stay available either way; only the entrance fields depend on
  // this.
  const isStyled = useRowDesign() !== undefined;
  return (
    <>
      <StyleNotice>
        {style => t('{style} brings its own entrance. Pick Default to shape it yourself.', { style })}
      </StyleNotice>
      <SectionCard title={t('Appear animation')}>
        {toggle(
          'groupMessages',
          t('Group consecutive messages'),
          t('Same user in a row → hide repeated username & icon'),
        )}
        {toggle(
          'animateMessages',
          t('Animate new messages'),
          t('Master toggle for appear animations (avatar, username, bubble)'),
        )}
        {!isStyled && <OwnEntrance />}
        {toggle('animateTextReveal', t('Text reveal (character stagger)'))}
        {slider('textRevealDuration', t('Text reveal duration'), 150, 4000, {
          step: 50,
          suffix: 'ms',
          hint: t('Total time from first character to last.'),
        })}
      </SectionCard>
      <CollapsibleCard
        id="chatExit"
        title={t('Exit animation')}
        toggle={{
          name: t('Animate message exit'),
          isOn: useLookSetting('exitAnimateEnabled'),
          // The switch in the card's head turns the exit on and off, while the fields in the card
          // set only its shrinking and its length.
          turn: on => updateSetting('exitAnimateEnabled', on),
        }}
        hint={t(
          'When a new message pushes the oldest off the top, the departing message can fade and shrink away instead of snapping out.',
        )}
      >
        {toggle(
          'exitAnimateShrink',
          t('Shrink on exit'),
          t('Scale the departing message down to 70% as it fades.'),
        )}
        {slider('exitAnimateDuration', t('Exit duration'), 100, 1500, { step: 20, suffix: 'ms' })}
      </CollapsibleCard>
      <TabEnd group="animation" label={t('Reset Animation to defaults')} />
    </>
  );
}
