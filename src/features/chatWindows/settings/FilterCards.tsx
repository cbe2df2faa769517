/*
 * Gathers the cards that decide what a chat window lets in, how long a message stays and how its
 * words are treated. All cards get the same section and read the settings of that window, so one
 * set of components serves both windows. Edits go back through change, as a whole new nested
 * object for platforms, censorHighlight and translation, because each is spread from its current
 * value first. The seen reward titles are the exception: they come from a setting outside the
 * section and serve only as suggestions.
 */
import { platformIds } from '#shared/platforms/list.ts';
import {
  CollapsibleCard,
  Field,
  howManyOn,
  onOff,
  PlatformTogglePills,
  SegmentedControl,
  SelectMenu,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { ColorRow } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { TranslatorFields } from '../../translation/index.ts';
import { EventTypes } from './EventTypes.tsx';
import { HiddenUsersList, RedeemHideList } from './HideLists.tsx';
import { PanelCards } from './PanelCards.tsx';
import { useWindowFields, type WindowCardsProps } from './section.ts';

/**
 * Gives both the pills and the total in the summary. A platform counts as on unless its setting is
 * exactly false, so one that the settings do not know yet is counted as on.
 */
const PLATFORMS = platformIds({ kind: 'streaming', order: 'overlay' });

/**
 * Switches the highlight and picks its colour. Both edits spread the current censorHighlight
 * first, so that neither wipes out the other's field. The colour row exists only while the
 * highlight is on, but the colour stays stored and returns when it is switched on again.
 */
function CensorCard({ section }: WindowCardsProps) {
  const { settings, change } = useWindowFields(section);
  const { censorHighlight } = settings;
  return (
    <CollapsibleCard
      id="windowCensor"
      summary={onOff(censorHighlight.enabled)}
      title={t('Censor highlight')}
      hint={t(
        'In this window only. Colors the words Hide bad words would change, without changing them, so you can spot them and still read the real message. The word list is in Chat Overlay, Censor.',
      )}
    >
      <SwitchRow
        label={t('Highlight censored words')}
        hint={t('Off = no tinting. On = matched words show in the color below.')}
        checked={censorHighlight.enabled}
        onChange={enabled => change({ censorHighlight: { ...censorHighlight, enabled } })}
      />
      {censorHighlight.enabled && (
        <ColorRow
          label={t('Highlight color')}
          value={censorHighlight.color}
          onChange={color => change({ censorHighlight: { ...censorHighlight, color } })}
        />
      )}
    </CollapsibleCard>
  );
}

/**
 * Holds the translation settings of one window. The translator, the language and the display
 * choice are mounted only while translation is on; switching it off writes enabled alone, so
 * target and display come back as they were.
 */
function TranslationCard({ section }: WindowCardsProps) {
  const { settings, change } = useWindowFields(section);
  const { translation } = settings;
  // Merges the changed fields into the current translation: choosing 'de' as target leaves enabled
  // and display alone. Passing the bare fields to change would hand over a translation without the
  // rest.
  const set = (fields: Partial<typeof translation>) => change({ translation: { ...translation, ...fields } });
  return (
    <CollapsibleCard
      id="windowTranslation"
      summary={onOff(translation.enabled)}
      title={t('Translation')}
      hint={t(
        'Auto-translates chat messages whose detected language differs from the target. English chats are untouched. Translations come from Google: for free while it lets the app, or with your own key.',
      )}
    >
      <SwitchRow
        label={t('Translate non-English chat')}
        hint={t(
          'Off = always show original text. On = messages in other languages get a translated line marked with an A glyph.',
        )}
        checked={translation.enabled}
        onChange={enabled => set({ enabled })}
      />
      {translation.enabled && (
        <>
          <TranslatorFields target={translation.target} />
          <Field
            label={t('Target language')}
            hint={t(
              'Two-letter ISO code (en, es, fr, de, ja, ko, zh, pt, ru…). Messages already in this language are not translated.',
            )}
          >
            <SelectMenu
              size="md"
              value={translation.target}
              onChange={target => set({ target })}
              options={[
                { value: 'en', label: t('English (en)') },
                { value: 'es', label: t('Spanish (es)') },
                { value: 'fr', label: t('French (fr)') },
                { value: 'de', label: t('German (de)') },
                { value: 'pt', label: t('Portuguese (pt)') },
                { value: 'ja', label: t('Japanese (ja)') },
                { value: 'ko', label: t('Korean (ko)') },
                { value: 'zh', label: t('Chinese (zh)') },
                { value: 'ru', label: t('Russian (ru)') },
                { value: 'it', label: t('Italian (it)') },
              ]}
            />
          </Field>
          <Field
            label={t('Show')}
            hint={t(
              'Both = original line above, translated line below. Translated only = replace the row with just the translation.',
            )}
          >
            <SegmentedControl
              value={translation.display}
              onChange={display => set({ display })}
              options={[
                { value: 'both', label: t('Both (original + translation)') },
                { value: 'translated-only', label: t('Translated only') },
              ]}
            />
          </Field>
        </>
      )}
    </CollapsibleCard>
  );
}

/** What comes into a chat window, how long it stays, and what stands beside it. */
export function FilterCards({ section }: WindowCardsProps) {
  // The sliders take a settings key, a label, and the lowest and highest value: enterDurationMs
  // runs from 80 to 1200 in steps of 20. The limits for entering and fading out start above 0, as
  // rowsLook reads a 0 there as its own default. messageDurationMs does start at 0, which keeps a
  // message until newer ones push it off.
  const { settings, change, slider } = useWindowFields(section);
  // Titles of rewards seen so far, offered by the hide list so that they need not be typed from
  // memory.
  const seenTitles = useSetting('redeemTitlesSeen');
  return (
    <>
      <PanelCards section={section} />
      <CollapsibleCard id="windowAnimation" title={t('Animation')}>
        {slider('enterDurationMs', t('Enter ms'), 80, 1200, { step: 20, suffix: '' })}
        {slider('messageDurationMs', t('How long it stays (ms)'), 0, 60_000, {
          step: 500,
          suffix: '',
          hint: t('How long each message stays. 0 keeps it until newer messages push it off.'),
        })}
        {slider('fadeOutMs', t('Fade-out ms'), 120, 2000, { step: 20, suffix: '' })}
      </CollapsibleCard>
      <CollapsibleCard
        id="windowPlatforms"
        title={t('Platforms')}
        summary={howManyOn(PLATFORMS.filter(id => settings.platforms[id] !== false).length, PLATFORMS.length)}
      >
        <PlatformTogglePills
          value={settings.platforms}
          keys={PLATFORMS}
          onChange={patch => change({ platforms: { ...settings.platforms, ...patch } })}
        />
      </CollapsibleCard>
      <EventTypes section={section} />
      <RedeemHideList settings={settings} update={change} suggestions={seenTitles} />
      <HiddenUsersList settings={settings} update={change} />
      <CensorCard section={section} />
      <TranslationCard section={section} />
    </>
  );
}
