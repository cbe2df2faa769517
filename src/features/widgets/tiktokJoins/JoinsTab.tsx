import { msg } from '#shared/msg.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { useStreamAppWords } from '../../../app/useStreamAppWords.ts';
import {
  ColorInput,
  CopyableUrl,
  Field,
  ResetDefaultsButton,
  SectionCard,
  SelectMenu,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { FontSelect, Slider } from '../../../components/look/index.ts';
import { TestRow } from '../../../components/testMode/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useSection } from '../page/useSection.ts';

const TEST = {
  label: msg('Test join'),
  path: '/api/simulate/join',
  previewPath: '/api/simulate/preview/join',
};

/** The cards of viewers who come to the TikTok live. */
export default function JoinsTab() {
  const { section, change } = useSection('tiktokJoinsOverlay');
  const { Source, source } = useStreamAppWords();
  const color = (name: 'bg' | 'fg' | 'accentColor', label: string) => (
    <Field label={label}>
      <ColorInput value={section[name]} onChange={value => change({ [name]: value })} />
    </Field>
  );
  return (
    <>
      <SectionCard
        title={Source}
        hintInline={t(
          'A separate {source} that pops a card when someone joins your TikTok live. It is independent of the join lines in the chat overlay.',
          { source },
        )}
      >
        <CopyableUrl url={`${PC_ORIGIN}/?view=tiktokjoins`} />
        <TestRow hasPreview what={t('a test join')} tests={[{ ...TEST, title: t('One viewer joining') }]} />
      </SectionCard>
      <SectionCard title={t('Show')}>
        <SwitchRow
          label={t('Profile picture')}
          checked={section.showAvatar}
          onChange={showAvatar => change({ showAvatar })}
        />
        <SwitchRow
          label={t('Username')}
          checked={section.showUsername}
          onChange={showUsername => change({ showUsername })}
        />
        <SwitchRow
          label={t('Join sound')}
          hint={t('A soft blip per join. It plays from the browser source, so it is heard on stream.')}
          checked={section.soundEnabled}
          onChange={soundEnabled => change({ soundEnabled })}
        />
      </SectionCard>
      <SectionCard title={t('Motion')}>
        <Field label={t('Animation')}>
          <SelectMenu
            size="md"
            ariaLabel={t('Join animation')}
            value={section.animation}
            onChange={animation => change({ animation })}
            options={[
              { value: 'slide', label: t('Slide in') },
              { value: 'fade', label: t('Fade') },
              { value: 'stack', label: t('Pop') },
            ]}
          />
        </Field>
        <Slider
          label={t('On screen (ms)')}
          hint={t('How long each join card stays up.')}
          min={1000}
          max={15_000}
          step={250}
          value={section.duration}
          onChange={duration => change({ duration })}
        />
        <Slider
          label={t('Max at once')}
          hint={t('Older cards drop off when more people join than this.')}
          min={1}
          max={12}
          value={section.maxVisible}
          onChange={maxVisible => change({ maxVisible })}
        />
      </SectionCard>
      <SectionCard title={t('Style')}>
        <Slider
          label={t('Size')}
          min={0.5}
          max={2.5}
          step={0.05}
          value={section.size}
          onChange={size => change({ size })}
        />
        <Slider
          label={t('Corner radius')}
          min={0}
          max={40}
          suffix="px"
          value={section.borderRadius}
          onChange={borderRadius => change({ borderRadius })}
        />
        <Field label={t('Font')}>
          <FontSelect value={section.fontFamily} onChange={fontFamily => change({ fontFamily })} />
        </Field>
        {color('bg', t('Card color'))}
        {color('fg', t('Text color'))}
        {color('accentColor', t('Accent color'))}
      </SectionCard>
      <ResetDefaultsButton onReset={() => change(DEFAULTS.settings.tiktokJoinsOverlay)} />
    </>
  );
}
