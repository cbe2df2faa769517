import { verbatim } from '#shared/msg.ts';
import {
  ComboInput,
  Field,
  MutedText,
  SectionCard,
  TokenInput,
} from '../../../../components/controls/index.ts';
import { ColorRow } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { OVERLAY_FONTS } from '../../../../overlay/fonts.ts';
import { Amount, Choice, Color, OnOff, useEdited } from './edited.ts';
import { ALERT_TOKENS } from './tokens.ts';

const edgeHint = () => t('How far from the chosen corner. An alert in the center has none.');

export const LayoutCard = () => (
  <SectionCard title={t('Layout')}>
    <Choice
      name="position"
      label={t('Position')}
      options={[
        { value: 'center', label: t('Center') },
        { value: 'top-left', label: t('Top-left') },
        { value: 'top-right', label: t('Top-right') },
        { value: 'bottom-left', label: t('Bottom-left') },
        { value: 'bottom-right', label: t('Bottom-right') },
      ]}
    />
    <Choice
      name="layout"
      label={t('Layout')}
      options={[
        { value: 'stacked', label: t('Stacked') },
        { value: 'row', label: t('Art left') },
        { value: 'row-reverse', label: t('Art right') },
      ]}
    />
    <Choice
      name="align"
      label={t('Text align')}
      options={[
        { value: 'left', label: t('Left') },
        { value: 'center', label: t('Center') },
        { value: 'right', label: t('Right') },
      ]}
    />
    <Amount name="edgeX" label={t('Edge X')} hint={edgeHint()} min={0} max={500} suffix="px" />
    <Amount name="edgeY" label={t('Edge Y')} hint={edgeHint()} min={0} max={500} suffix="px" />
    <Amount name="width" label={t('Width')} min={260} max={1200} step={10} suffix="px" />
    <Amount name="gap" label={t('Gap')} min={0} max={48} suffix="px" />
  </SectionCard>
);

export function TextCard() {
  const { section: look, change } = useEdited();
  return (
    <SectionCard title={t('Text')}>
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
      <Amount name="titleSize" label={t('Title size')} min={14} max={92} suffix="px" />
      <Amount name="messageSize" label={t('Message size')} min={10} max={56} suffix="px" />
      <Amount
        name="titleLetterSpacing"
        label={t('Title letter gap')}
        min={0}
        max={16}
        step={0.5}
        suffix="px"
      />
      <Amount
        name="messageLetterSpacing"
        label={t('Message letter gap')}
        min={0}
        max={12}
        step={0.5}
        suffix="px"
      />
      <Amount name="fontWeight" label={t('Weight')} min={300} max={1000} step={100} />
      <Color name="titleColor" label={t('Title color')} />
      <Color name="messageColor" label={t('Message')} />
      <OnOff name="textShadow" label={t('Shadow')} />
      <Color name="shadowColor" label={t('Shadow color')} />
    </SectionCard>
  );
}

export const AnimationCard = () => (
  <SectionCard title={t('Animation')}>
    <Choice
      name="enterAnimation"
      label={t('Enter')}
      options={[
        { value: 'pop', label: t('Pop') },
        { value: 'bounce', label: t('Bounce') },
        { value: 'slide-up', label: t('Slide up') },
        { value: 'slide-down', label: t('Slide down') },
        { value: 'fade', label: t('Fade') },
      ]}
    />
    <Choice name="exitAnimation" label={t('Exit')} options={[{ value: 'fade', label: t('Fade') }]} />
    <Amount name="durationMs" label={t('How long it stays (ms)')} min={1500} max={30_000} step={100} />
  </SectionCard>
);

/** A colour that the platform's own takes the place of, until the streamer picks one. */
function OwnColor({ name, label }: { name: 'accentColor' | 'borderColor' | 'glowColor'; label: string }) {
  const { section: look, change } = useEdited();
  return (
    <ColorRow
      label={label}
      value={look[name] || look.accentColor || '#53fc18'}
      onChange={color => change({ [name]: color, usePlatformAccent: false })}
    />
  );
}

export const CardCard = () => (
  <SectionCard title={t('Card')}>
    <Color name="backgroundColor" label={t('Background')} />
    <Amount name="backgroundOpacity" label={t('Opacity')} isPart min={0} max={100} step={5} />
    <OnOff
      name="usePlatformAccent"
      label={t('Platform tint')}
      hint={t(
        'On: border and glow use the alert platform color. Off: use the custom accent/glow colors below.',
      )}
    />
    <OwnColor name="accentColor" label={t('Accent')} />
    <OwnColor name="borderColor" label={t('Border')} />
    <Amount name="borderWidth" label={t('Border px')} min={0} max={8} />
    <OnOff name="glowEnabled" label={t('Glow')} />
    <OwnColor name="glowColor" label={t('Glow color')} />
    <Amount name="glowBlur" label={t('Glow size')} min={0} max={80} suffix="px" />
    <Amount name="glowOpacity" label={t('Glow alpha')} isPart min={0} max={100} step={5} />
    <Amount name="shadowOpacity" label={t('Shadow')} isPart min={0} max={100} step={5} />
    <Amount name="borderRadius" label={t('Radius')} min={0} max={60} suffix="px" />
    <Amount name="paddingX" label={t('Padding X')} min={0} max={60} suffix="px" />
    <Amount name="paddingY" label={t('Padding Y')} min={0} max={60} suffix="px" />
    <OnOff name="showPlatformIcon" label={t('Platform')} />
    <OnOff
      name="showValue"
      label={t('Value line')}
      hint={t('The amount on a line of its own, where the message does not say it already.')}
    />
  </SectionCard>
);
