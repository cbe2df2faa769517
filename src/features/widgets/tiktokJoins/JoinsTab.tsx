/*
 * Draws the settings for the TikTok join cards and writes each change straight back to the section
 * it reads. useSection supplies the stored values and the function that changes them, and
 * lookFields turns both into controls that are tied to a field by its name. TiktokJoinsOverlay.tsx
 * reads the same fields, so a renamed field has to change in both places. The bottom of the page
 * gives the overlay's address and a test join.
 */
import { msg } from '#shared/msg.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import {
  CollapsibleCard,
  Field,
  ResetDefaultsButton,
  SectionCard,
  SelectMenu,
} from '../../../components/controls/index.ts';
import { chosenLabel, FontSelect, lookFields, SourceCard } from '../../../components/look/index.ts';
import { TestBar } from '../../../components/testMode/index.ts';
import { t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { TiktokHead } from '../page/TiktokHead.tsx';
import { useSection } from '../page/useSection.ts';

/**
 * Built once when the module loads, so its label is marked with msg instead of being translated
 * here. The title is added with t at drawing time.
 */
const TEST = {
  label: msg('Test join'),
  path: '/api/simulate/join',
  previewPath: '/api/simulate/preview/join',
};

/**
 * A function, so that t runs at each drawing and not once at load. The values are what gets
 * stored, and the overlay puts them in data-motion; the labels can change freely, the values
 * can't. "as const" keeps them as exact words for the type of change.
 */
const animations = () =>
  [
    { value: 'slide', label: t('Slide in') },
    { value: 'fade', label: t('Fade') },
    { value: 'stack', label: t('Pop') },
  ] as const;

/** The cards of viewers who come to the TikTok live. */
export default function JoinsTab() {
  // change takes just the fields that differ, as in change({ animation }), or the whole default
  // section on reset.
  const { section, change } = useSection('tiktokJoinsOverlay');
  // In a slider the two numbers after the label are the lowest and highest value.
  const { slider, toggle, color } = lookFields(section, change);
  const { source } = useStreamAppWords();
  // The shortest duration, 1000 ms, still leaves 600 ms before a card starts to go, since the
  // overlay takes 400 ms off for leaving. The name in the address below has to match the one in
  // view.ts.
  return (
    <>
      <TiktokHead says={t('A card shows who joins your TikTok live')} />
      <SectionCard title={t('Show')}>
        {toggle('showAvatar', t('Profile picture'))}
        {toggle('showUsername', t('Username'))}
        {toggle(
          'soundEnabled',
          t('Join sound'),
          t('A soft blip per join. It plays from the browser source, so it is heard on stream.'),
        )}
      </SectionCard>
      <CollapsibleCard
        id="joinsMotion"
        title={t('Motion')}
        summary={chosenLabel(animations(), section.animation)}
      >
        <Field label={t('Animation')}>
          <SelectMenu
            size="md"
            ariaLabel={t('Join animation')}
            value={section.animation}
            onChange={animation => change({ animation })}
            options={animations()}
          />
        </Field>
        {slider('duration', t('On screen (ms)'), 1000, 15_000, {
          step: 250,
          suffix: '',
          hint: t('How long each join card stays up.'),
        })}
        {slider('maxVisible', t('Max at once'), 1, 12, {
          suffix: '',
          hint: t('Older cards drop off when more people join than this.'),
        })}
      </CollapsibleCard>
      <CollapsibleCard
        id="joinsStyle"
        title={t('Style')}
        summary={<span translate="no">{section.fontFamily}</span>}
      >
        {slider('size', t('Size'), 0.5, 2.5, { step: 0.05, suffix: '' })}
        {slider('borderRadius', t('Corner radius'), 0, 40)}
        <Field label={t('Font')}>
          <FontSelect value={section.fontFamily} onChange={fontFamily => change({ fontFamily })} />
        </Field>
        {color('bg', t('Card color'))}
        {color('fg', t('Text color'))}
        {color('accentColor', t('Accent color'))}
      </CollapsibleCard>
      <ResetDefaultsButton onReset={() => change(DEFAULTS.settings.tiktokJoinsOverlay)} />
      <SourceCard
        address="/?view=tiktokjoins"
        hint={t(
          'A separate {source} that pops a card when someone joins your TikTok live. It is independent of the join lines in the chat overlay.',
          { source },
        )}
      />
      <TestBar what={t('a test join')} tests={[{ ...TEST, title: t('One viewer joining') }]} />
    </>
  );
}
