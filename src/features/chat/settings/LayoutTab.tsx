import { SectionCard } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { MOST_GROUPED, type RowDesign } from '../chatStyles/styles.ts';
import { ChoiceSetting, NumberSetting, SwitchSetting } from './fields.tsx';
import { OverlayScale } from './OverlayScale.tsx';
import { StyleNotice, useRowDesign } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

const Spacing = ({ mostGrouped }: { mostGrouped: number }) => (
  <>
    <NumberSetting name="maxMessages" label={t('Max messages visible')} min={1} max={20} suffix="" />
    <NumberSetting name="messageSpacing" label={t('Spacing between messages')} min={0} max={28} />
    <NumberSetting
      name="groupedSpacing"
      label={t('Grouped message spacing')}
      hint={t('Tighter gap used between messages from the same user')}
      min={0}
      max={mostGrouped}
    />
  </>
);

const Structure = () => (
  <SectionCard title={t('Structure')}>
    <ChoiceSetting
      name="usernamePosition"
      label={t('Username position')}
      hint={t('Overlap = pill on top corner of bubble. Above = separate line with gap.')}
      options={[
        { value: 'overlap', label: t('Overlap') },
        { value: 'above', label: t('Above') },
      ]}
    />
    <Spacing mostGrouped={16} />
    <NumberSetting name="bubblePadding" label={t('Bubble padding')} min={4} max={24} />
    <NumberSetting name="borderRadius" label={t('Bubble corner radius')} min={0} max={40} />
  </SectionCard>
);

const IconSwitches = () => (
  <>
    <SwitchSetting name="showLeftIcon" label={t('Show left icon')} />
    <SwitchSetting
      name="preferRoleIcon"
      label={t('Prefer role badge over avatar')}
      hint={t('When on, users with roles show a badge; otherwise their avatar')}
    />
  </>
);

const LeftIcon = () => (
  <SectionCard title={t('Left icon')}>
    <NumberSetting
      name="iconSize"
      label={t('Icon size')}
      hint={t('Unified size for both avatars and role badges: always identical')}
      min={18}
      max={56}
    />
    <NumberSetting name="iconGap" label={t('Gap from bubble')} min={0} max={24} />
    <NumberSetting
      name="avatarPadding"
      label={t('Avatar padding')}
      hint={t('Inner padding around the profile image. Circle size stays the same; image shrinks inward.')}
      min={0}
      max={12}
    />
    <IconSwitches />
    <SwitchSetting
      name="showBadges"
      label={t('Show Twitch badges in username')}
      hint={t('VIP, sub, mod, broadcaster, bits, founder: shown inside the username pill')}
    />
    <SwitchSetting
      name="showChannelName"
      label={t('Show channel name')}
      hint={t('With two channels of one platform on, shows which one each message came from')}
    />
  </SectionCard>
);

/** A bar has neither size nor logo, and only a dot pulses. */
function PlatformIndicator() {
  const style = useLookSetting('platformDotStyle');
  const hasLogo = useLookSetting('platformShowLogo');
  const isMark = style === 'inline' || style === 'corner';
  return (
    <SectionCard title={t('Platform indicator')}>
      <ChoiceSetting
        name="platformDotStyle"
        label={t('Indicator style')}
        options={[
          { value: 'inline', label: t('Inline') },
          { value: 'corner', label: t('Corner') },
          { value: 'bar', label: t('Bar') },
          { value: 'none', label: t('Off') },
        ]}
      />
      {isMark && (
        <SwitchSetting
          name="platformShowLogo"
          label={t('Use platform logo')}
          hint={t("Replace the dot with the platform's logo (Twitch / YouTube / Kick / TikTok)")}
        />
      )}
      {isMark && hasLogo && (
        <NumberSetting name="platformLogoSize" label={t('Logo size')} min={12} max={72} />
      )}
      {isMark && !hasLogo && (
        <>
          <NumberSetting name="platformDotSize" label={t('Indicator size')} min={4} max={20} />
          <SwitchSetting name="platformDotPulse" label={t('Pulse animation')} />
        </>
      )}
      {style !== 'none' && (
        <NumberSetting
          name="platformDotGlow"
          label={t('Glow intensity')}
          hint={t('Soft halo around the indicator')}
          min={0}
          max={40}
        />
      )}
    </SectionCard>
  );
}

/** The setting is a factor; tenths of it make whole steps of the slider. */
function GiantEmotes() {
  const { updateSetting } = useAppWindow();
  const factor = useLookSetting('gigantifyScale') || 4;
  return (
    <Slider
      label={t('Giant emote size')}
      hint={t("When a viewer uses Twitch's Gigantify an Emote, how many times bigger it shows.")}
      min={10}
      max={60}
      step={5}
      suffix={`× (${factor.toFixed(1)})`}
      value={Math.round(factor * 10)}
      onChange={value => updateSetting('gigantifyScale', value / 10)}
    />
  );
}

const EmoteCombo = () => (
  <SectionCard title={t('Emote combo')}>
    <SwitchSetting
      name="emoteComboEnabled"
      label={t('Emote combo')}
      hint={t('Emote-only messages render as separate circular bubbles. Off = single pill.')}
    />
    <NumberSetting name="emoteComboMax" label={t('Max emotes before +overflow')} min={1} max={10} suffix="" />
    <NumberSetting name="emoteBubbleSize" label={t('Emote bubble size')} min={24} max={96} />
    <GiantEmotes />
  </SectionCard>
);

/** What a style with a design of its own leaves to the streamer. */
function StyledLayout({ row }: { row: RowDesign }) {
  const hasLogo = useLookSetting('platformShowLogo');
  return (
    <>
      <StyleNotice>
        {style => t('{style} brings its own layout. Pick Default to shape it yourself.', { style })}
      </StyleNotice>
      <SectionCard title={t('Structure')}>
        <Spacing mostGrouped={MOST_GROUPED} />
      </SectionCard>
      {row.avatar && (
        <SectionCard title={t('Left icon')}>
          <IconSwitches />
        </SectionCard>
      )}
      <SectionCard title={t('Events in chat')}>
        <NumberSetting name="bubblePadding" label={t('Padding')} min={4} max={24} />
        <SwitchSetting name="platformShowLogo" label={t('Use platform logo')} />
        {hasLogo ? (
          <NumberSetting name="platformLogoSize" label={t('Logo size')} min={12} max={72} />
        ) : (
          <NumberSetting name="platformDotSize" label={t('Indicator size')} min={4} max={20} />
        )}
        <NumberSetting name="platformDotGlow" label={t('Glow intensity')} min={0} max={40} />
      </SectionCard>
      <SectionCard title={t('Emotes')}>
        <GiantEmotes />
      </SectionCard>
    </>
  );
}

export default function LayoutTab() {
  const row = useRowDesign();
  return (
    <>
      <OverlayScale />
      {row ? (
        <StyledLayout row={row} />
      ) : (
        <>
          <Structure />
          <LeftIcon />
          <PlatformIndicator />
          <EmoteCombo />
        </>
      )}
      <TabEnd group="layout" label={t('Reset Layout to defaults')} />
    </>
  );
}
