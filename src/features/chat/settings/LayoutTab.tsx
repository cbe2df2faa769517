/*
 * Shows the settings for the size, spacing and parts of a chat row. The tab asks once for the row
 * design of the chosen style: without one it shows the full set of cards, with one only what that
 * design leaves open. Small groups of fields are shared by both ways, so a setting can appear
 * under either. The fields write by setting name through `useChatFields`, except for the giant
 * emotes, whose value has to be converted.
 */
import { CollapsibleCard, onOff, SectionCard } from '../../../components/controls/index.ts';
import { chosenLabel, Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { MOST_GROUPED, type RowDesign } from '../chatStyles/styles.ts';
import { useChatFields } from './chatFields.ts';
import { OverlayScale } from './OverlayScale.tsx';
import { StyleNotice, useRowDesign } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

/**
 * Both layouts use these sliders, but the upper limit for grouped messages differs: 16 without a
 * row design and `MOST_GROUPED` with one. The count of messages gets an empty suffix, as it has no
 * unit.
 */
function Spacing({ mostGrouped }: { mostGrouped: number }) {
  const { slider } = useChatFields();
  return (
    <>
      {slider('maxMessages', t('Max messages visible'), 1, 20, { suffix: '' })}
      {slider('messageSpacing', t('Spacing between messages'), 0, 28)}
      {slider('groupedSpacing', t('Grouped message spacing'), 0, mostGrouped, {
        hint: t('Tighter gap used between messages from the same user'),
      })}
    </>
  );
}

/**
 * Shown only for a style without a row design, as username position and corner radius are not
 * among the fields that a styled layout offers.
 */
function Structure() {
  const { slider, choice } = useChatFields();
  return (
    <SectionCard title={t('Structure')}>
      {choice(
        'usernamePosition',
        t('Username position'),
        [
          { value: 'overlap', label: t('Overlap') },
          { value: 'above', label: t('Above') },
        ],
        t('Overlap = pill on top corner of bubble. Above = separate line with gap.'),
      )}
      <Spacing mostGrouped={16} />
      {slider('bubblePadding', t('Bubble padding'), 4, 24)}
      {slider('borderRadius', t('Bubble corner radius'), 0, 40)}
    </SectionCard>
  );
}

/**
 * Stands apart from the icon card because styled rows with an avatar offer these two switches
 * without the sizes and gaps.
 */
function IconSwitches() {
  const { toggle } = useChatFields();
  return (
    <>
      {toggle('showLeftIcon', t('Show left icon'))}
      {toggle(
        'preferRoleIcon',
        t('Prefer role badge over avatar'),
        t('When on, users with roles show a badge; otherwise their avatar'),
      )}
    </>
  );
}

/**
 * The summary tells from `showLeftIcon` whether the icon is on. The other fields stay visible when
 * it is off, so they can be set beforehand.
 */
function LeftIcon() {
  const { slider, toggle } = useChatFields();
  return (
    <CollapsibleCard id="chatIcon" title={t('Left icon')} summary={onOff(useLookSetting('showLeftIcon'))}>
      {slider('iconSize', t('Icon size'), 18, 56, {
        hint: t('Unified size for both avatars and role badges: always identical'),
      })}
      {slider('iconGap', t('Gap from bubble'), 0, 24)}
      {slider('avatarPadding', t('Avatar padding'), 0, 12, {
        hint: t('Inner padding around the profile image. Circle size stays the same; image shrinks inward.'),
      })}
      <IconSwitches />
      {toggle(
        'showBadges',
        t('Show Twitch badges in username'),
        t('VIP, sub, mod, broadcaster, bits, founder: shown inside the username pill'),
      )}
      {toggle(
        'showChannelName',
        t('Show channel name'),
        t('With two channels of one platform on, shows which one each message came from'),
      )}
    </CollapsibleCard>
  );
}

/**
 * A function and not a constant, so that the labels are translated at each render. The options and
 * the card's summary both take their labels from it.
 */
const indicators = () => [
  { value: 'inline', label: t('Inline') },
  { value: 'corner', label: t('Corner') },
  { value: 'bar', label: t('Bar') },
  { value: 'none', label: t('Off') },
];

/** A bar has neither size nor logo, and only a dot pulses. */
function PlatformIndicator() {
  const { slider, toggle, choice } = useChatFields();
  const style = useLookSetting('platformDotStyle');
  const hasLogo = useLookSetting('platformShowLogo');
  // Decides which fields fit the style. Inline and corner offer the logo switch and then either
  // the logo's size or the dot's size and pulse; a bar offers only the glow, and "none" nothing
  // beyond the style itself.
  const isMark = style === 'inline' || style === 'corner';
  return (
    <CollapsibleCard
      id="chatIndicator"
      title={t('Platform indicator')}
      summary={chosenLabel(indicators(), style)}
    >
      {choice('platformDotStyle', t('Indicator style'), indicators())}
      {isMark &&
        toggle(
          'platformShowLogo',
          t('Use platform logo'),
          t("Replace the dot with the platform's logo (Twitch / YouTube / Kick / TikTok)"),
        )}
      {isMark && hasLogo && slider('platformLogoSize', t('Logo size'), 12, 72)}
      {isMark && !hasLogo && (
        <>
          {slider('platformDotSize', t('Indicator size'), 4, 20)}
          {toggle('platformDotPulse', t('Pulse animation'))}
        </>
      )}
      {style !== 'none' &&
        slider('platformDotGlow', t('Glow intensity'), 0, 40, { hint: t('Soft halo around the indicator') })}
    </CollapsibleCard>
  );
}

/** The setting is a factor; tenths of it make whole steps of the slider. */
function GiantEmotes() {
  // A stored factor of 4 puts the slider at 40, and moving it to 45 stores 4.5. The range of 10 to
  // 60 in steps of 5 thus means factors from 1 to 6 in halves, and the suffix shows the factor
  // itself.
  const { updateSetting } = useAppWindow();
  // A factor of 0 or a missing one is shown as 4; nothing is written until the slider moves.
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

/**
 * The giant emote size sits in this card but doesn't depend on the combo switch. Styled layouts
 * show the same slider in a card of its own.
 */
function EmoteCombo() {
  const { slider, toggle } = useChatFields();
  return (
    <CollapsibleCard
      id="chatCombo"
      title={t('Emote combo')}
      summary={onOff(useLookSetting('emoteComboEnabled'))}
    >
      {toggle(
        'emoteComboEnabled',
        t('Emote combo'),
        t('Emote-only messages render as separate circular bubbles. Off = single pill.'),
      )}
      {slider('emoteComboMax', t('Max emotes before +overflow'), 1, 10, { suffix: '' })}
      {slider('emoteBubbleSize', t('Emote bubble size'), 24, 96)}
      <GiantEmotes />
    </CollapsibleCard>
  );
}

/** What a style with a design of its own leaves to the streamer. */
function StyledLayout({ row }: { row: RowDesign }) {
  // The events card reuses settings from the full layout, such as `bubblePadding` and the platform
  // logo and glow, so values set here also hold after going back to a style without a design.
  const { slider, toggle } = useChatFields();
  // Picks which size is offered: the logo's when the logo is on, otherwise the dot's.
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
        {slider('bubblePadding', t('Padding'), 4, 24)}
        {toggle('platformShowLogo', t('Use platform logo'))}
        {hasLogo
          ? slider('platformLogoSize', t('Logo size'), 12, 72)
          : slider('platformDotSize', t('Indicator size'), 4, 20)}
        {slider('platformDotGlow', t('Glow intensity'), 0, 40)}
      </SectionCard>
      <SectionCard title={t('Emotes')}>
        <GiantEmotes />
      </SectionCard>
    </>
  );
}

export default function LayoutTab() {
  // The design itself is passed on, since the styled layout needs to know whether its rows have an
  // avatar. The overlay scale and the reset at the end appear in both cases.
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
