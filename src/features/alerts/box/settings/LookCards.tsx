/*
 * Holds the cards for the look of an alert: its place, its words, its movement and its frame. Each
 * takes the section being edited and ready-made controls from `useEdited`, and most fields are
 * named just by their key in that section. A change goes back through the same hook, so the cards
 * work alike for the default alert and for a rule.
 */
import { verbatim } from '#shared/msg.ts';
import {
  CollapsibleCard,
  ComboInput,
  Field,
  MutedText,
  TokenInput,
} from '../../../../components/controls/index.ts';
import { ColorRow, chosenLabel } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { OVERLAY_FONTS } from '../../../../overlay/fonts.ts';
import { useEdited } from './edited.ts';
import { ALERT_TOKENS } from './tokens.ts';

/**
 * Shared by both edge sliders. Like the lists below it is a function, so the text is translated at
 * the time of drawing.
 */
const edgeHint = () => t('How far from the chosen corner. An alert in the center has none.');

/**
 * Used twice by the layout card, for the choice itself and for the summary in its title. A
 * position added here appears in both.
 */
const positions = () => [
  { value: 'center', label: t('Center') },
  { value: 'top-left', label: t('Top-left') },
  { value: 'top-right', label: t('Top-right') },
  { value: 'bottom-left', label: t('Bottom-left') },
  { value: 'bottom-right', label: t('Bottom-right') },
];

/**
 * The edge sliders stay visible for a centered alert, though they do not move it, which is why
 * their hint says so.
 */
export function LayoutCard() {
  const { section: look, choice, align, slider } = useEdited();
  return (
    <CollapsibleCard id="alertLayout" title={t('Layout')} summary={chosenLabel(positions(), look.position)}>
      {choice('position', t('Position'), positions())}
      {choice('layout', t('Layout'), [
        { value: 'stacked', label: t('Stacked') },
        { value: 'row', label: t('Art left') },
        { value: 'row-reverse', label: t('Art right') },
      ])}
      {align('align', t('Text align'))}
      {slider('edgeX', t('Edge X'), 0, 500, { hint: edgeHint() })}
      {slider('edgeY', t('Edge Y'), 0, 500, { hint: edgeHint() })}
      {slider('width', t('Width'), 260, 1200, { step: 10 })}
      {slider('gap', t('Gap'), 0, 48)}
    </CollapsibleCard>
  );
}

/**
 * Title and message are templates, and the tokens offered while typing are the same list that is
 * printed below them. A token added to `ALERT_TOKENS` thus shows up in both fields and in the
 * help.
 */
export function TextCard() {
  // The font name is the summary of the card and is marked as not to be translated, since a
  // browser's translation would turn it into ordinary words.
  const { section: look, change, slider, color, toggle } = useEdited();
  return (
    <CollapsibleCard id="alertText" title={t('Text')} summary={<span translate="no">{look.fontFamily}</span>}>
      <Field label={t('Title')}>
        <TokenInput
          tokens={ALERT_TOKENS}
          placeholder={verbatim('{user}')}
          value={look.titleTemplate}
          onChange={titleTemplate => change({ titleTemplate })}
        />
      </Field>
      <Field label={t('Message')}>
        <TokenInput
          tokens={ALERT_TOKENS}
          multiline
          placeholder={verbatim('{event}')}
          value={look.messageTemplate}
          onChange={messageTemplate => change({ messageTemplate })}
        />
      </Field>
      <MutedText>
        {t('Words in curly braces are filled in for you:')}{' '}
        <code>{ALERT_TOKENS.map(({ tok }) => `{${tok}}`).join(' ')}</code>
      </MutedText>
      <Field label={t('Font')}>
        <ComboInput
          placeholder="Nunito"
          maxLength={80}
          options={OVERLAY_FONTS}
          value={look.fontFamily}
          onChange={fontFamily => change({ fontFamily })}
        />
      </Field>
      {slider('titleSize', t('Title size'), 14, 92)}
      {slider('messageSize', t('Message size'), 10, 56)}
      {slider('titleLetterSpacing', t('Title letter gap'), 0, 16, { step: 0.5 })}
      {slider('messageLetterSpacing', t('Message letter gap'), 0, 12, { step: 0.5 })}
      {slider('fontWeight', t('Weight [font]'), 300, 1000, { step: 100, suffix: '' })}
      {color('titleColor', t('Title color'))}
      {color('messageColor', t('Message'))}
      {toggle('textShadow', t('Shadow'))}
      {color('shadowColor', t('Shadow color'))}
    </CollapsibleCard>
  );
}

/**
 * Also names the chosen entrance in the summary of the animation card, so the values have to match
 * what `enterAnimation` stores.
 */
const entrances = () => [
  { value: 'pop', label: t('Pop') },
  { value: 'bounce', label: t('Bounce') },
  { value: 'slide-up', label: t('Slide up') },
  { value: 'slide-down', label: t('Slide down') },
  { value: 'fade', label: t('Fade') },
];

/**
 * The time is set in milliseconds, from 1500 to 30,000, so an alert stays between 1.5 and 30
 * seconds. The label names the unit, and the slider's suffix is left empty.
 */
export function AnimationCard() {
  // Fade is the one way out on offer, whatever the entrance is.
  const { section: look, choice, slider } = useEdited();
  return (
    <CollapsibleCard
      id="alertAnimation"
      title={t('Animation')}
      summary={chosenLabel(entrances(), look.enterAnimation)}
    >
      {choice('enterAnimation', t('Enter [animation]'), entrances())}
      {choice('exitAnimation', t('Exit'), [{ value: 'fade', label: t('Fade') }])}
      {slider('durationMs', t('How long it stays (ms)'), 1500, 30_000, { step: 100, suffix: '' })}
    </CollapsibleCard>
  );
}

/** A colour that the platform's own takes the place of, until the streamer picks one. */
function OwnColor({ name, label }: { name: 'accentColor' | 'borderColor' | 'glowColor'; label: string }) {
  // The colour shown is the field's own, then the accent, then a fixed green. `||` makes an empty
  // colour count as unset: with no border colour and an accent of `#ff0000`, the border row shows
  // red. Picking a colour also turns the platform tint off, since the tint would otherwise be used
  // in place of the picked border or glow.
  const { section: look, change } = useEdited();
  return (
    <ColorRow
      label={label}
      value={look[name] || look.accentColor || '#53fc18'}
      onChange={color => change({ [name]: color, usePlatformAccent: false })}
    />
  );
}

/**
 * The three own colours stay on show while the tint is on. Picking one of them flips the tint
 * switch in this same card, because both are written in one change.
 */
export function CardCard() {
  // With the tint off the summary is `false`, which React draws as nothing.
  const { section: look, slider, color, toggle } = useEdited();
  return (
    <CollapsibleCard id="alertCard" title={t('Card')} summary={look.usePlatformAccent && t('Platform tint')}>
      {color('backgroundColor', t('Background'))}
      {slider('backgroundOpacity', t('Opacity'), 0, 100, { isPart: true, step: 5 })}
      {toggle(
        'usePlatformAccent',
        t('Platform tint'),
        t('On: border and glow use the alert platform color. Off: use the custom accent/glow colors below.'),
      )}
      <OwnColor name="accentColor" label={t('Accent')} />
      <OwnColor name="borderColor" label={t('Border')} />
      {slider('borderWidth', t('Border px'), 0, 8, { suffix: '' })}
      {toggle('glowEnabled', t('Glow'))}
      <OwnColor name="glowColor" label={t('Glow color')} />
      {slider('glowBlur', t('Glow size'), 0, 80)}
      {slider('glowOpacity', t('Glow alpha'), 0, 100, { isPart: true, step: 5 })}
      {slider('shadowOpacity', t('Shadow'), 0, 100, { isPart: true, step: 5 })}
      {slider('borderRadius', t('Radius'), 0, 60)}
      {slider('paddingX', t('Padding X'), 0, 60)}
      {slider('paddingY', t('Padding Y'), 0, 60)}
      {toggle('showPlatformIcon', t('Platform'))}
      {toggle(
        'showValue',
        t('Value line'),
        t('The amount on a line of its own, where the message does not say it already.'),
      )}
    </CollapsibleCard>
  );
}
