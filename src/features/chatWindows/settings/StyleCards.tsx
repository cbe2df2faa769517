/*
 * Edits the look of a chat window's rows: ready looks first, then colors and effects, then what
 * each row contains. Presets and single controls write the same settings through the same change,
 * so a preset is only a starting point and moves the controls below it. Many controls depend on
 * another one: outline color and width appear only with the outline, and the bubble fill only
 * while the opacity is above 0. Hiding a control leaves its value as it was.
 */
import { CollapsibleCard, howManyOn, MutedText, SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { BadgeTintEditor } from './BadgeTintEditor.tsx';
import { StylePresets } from './StylePresets.tsx';
import { useWindowFields, type WindowCardsProps } from './section.ts';

/**
 * The switches that the summary of the display card counts, so a switch added to that card needs
 * its name here too. Only on/off fields belong in it, as the count takes every truthy value: with
 * showAvatar, showUsername and showEvents on and the rest off, howManyOn gets 3 and 7.
 */
const SHOWN = [
  'showAvatar',
  'showUsername',
  'showPlatformIcon',
  'showBadges',
  'showEvents',
  'hoverActionsEnabled',
  'showInOverlayControls',
] as const;

/** What the rows of a chat window look like, and what is in them. */
export function StyleCards({ section }: WindowCardsProps) {
  // Mind that change merges only the top level of the settings. The badge editor's result is
  // therefore spread over the old badgeTints before it is passed on; without that, a result
  // holding only vip would drop the tints of all other badges.
  const { settings, change, slider, toggle, color } = useWindowFields(section);
  return (
    <>
      <SectionCard title={t('Style preset')}>
        <StylePresets settings={settings} change={change} />
        <MutedText>{t('One-click looks. Tweak below afterwards.')}</MutedText>
      </SectionCard>
      <SectionCard title={t('Easy to read')}>
        {color('textColor', t('Text color'))}
        {color('usernameColor', t('Username'))}
        {slider('bubbleOpacity', t('Bubble opacity'), 0, 100, { isPart: true, step: 5 })}
        {settings.bubbleOpacity > 0 && color('bubbleColor', t('Bubble fill'))}
        {toggle('textShadow', t('Drop shadow'))}
        {settings.textShadow && slider('textShadowStrength', t('Shadow strength'), 0, 20)}
        {toggle('textOutline', t('Outline'))}
        {settings.textOutline && (
          <>
            {color('textOutlineColor', t('Outline color'))}
            {slider('textOutlineWidth', t('Outline width'), 1, 6)}
          </>
        )}
        {toggle(
          'badgeTintBackground',
          t('Tint by badge'),
          t(
            "Tint each chat bubble with the user's highest-priority badge accent. Priority is fixed (broadcaster → mod → top gifter → subscriber → VIP → fans club → viewer grade); first ENABLED badge a chatter has wins.",
          ),
        )}
        {settings.badgeTintBackground && (
          <>
            {slider('badgeTintOpacity', t('Tint strength'), 0, 100, {
              isPart: true,
              step: 5,
              hint: t('Opacity of the badge tint layer (0 = off, 1 = fully opaque accent color).'),
            })}
            <BadgeTintEditor
              value={settings.badgeTints}
              onChange={badgeTints => change({ badgeTints: { ...settings.badgeTints, ...badgeTints } })}
            />
          </>
        )}
      </SectionCard>
      <CollapsibleCard
        id="windowDisplay"
        title={t('Display toggles')}
        summary={howManyOn(SHOWN.filter(name => settings[name]).length, SHOWN.length)}
      >
        {toggle('showAvatar', t('Show avatar'))}
        {toggle('showUsername', t('Show username'))}
        {settings.showUsername && (
          <>
            {toggle('showPlatformIcon', t('Platform icon'))}
            {toggle('showBadges', t('Badges'), t('Sub / mod / VIP / bits badges next to username'))}
          </>
        )}
        {toggle(
          'showEvents',
          t('Show events'),
          t('The cards for gifts, subs and tips have switches of their own, under Alerts.'),
        )}
        {toggle('hoverActionsEnabled', t('Hover actions'))}
        {settings.hoverActionsEnabled &&
          slider('actionBarScale', t('Action bar size'), 0.6, 3, {
            step: 0.1,
            suffix: '×',
            hint: t('Size multiplier for the hover action bar (buttons + font)'),
          })}
        {toggle('showInOverlayControls', t('In-overlay gear'))}
      </CollapsibleCard>
    </>
  );
}
