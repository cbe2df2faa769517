/*
 * Shows two separate choices of language, one for the app and one for what viewers read. Neither
 * is held here: each select takes its value from the live settings and hands a change to
 * updateSetting, so what is shown follows the stored setting.
 */
import { Field, SectionCard } from '../../components/controls/index.ts';
import { LanguageSelect } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';

/**
 * The record in pages.ts reaches this component through a dynamic import, so the module's path and
 * its default export belong together with that entry.
 */
export default function LanguagePage() {
  const { updateSetting } = useAppWindow();
  return (
    <SectionCard title={t('Language')}>
      <Field label={t('App language')}>
        <LanguageSelect
          auto
          value={useSetting('language')}
          ariaLabel={t('App language')}
          onChange={language => updateSetting('language', language)}
        />
      </Field>
      <Field
        label={t('Overlay language')}
        hintInline={t(
          'What viewers read: alerts, labels and event lists on stream, and what Sendaro Bot says in chat.',
        )}
      >
        <LanguageSelect
          app
          value={useSetting('overlayLanguage')}
          ariaLabel={t('Overlay language')}
          onChange={language => updateSetting('overlayLanguage', language)}
        />
      </Field>
    </SectionCard>
  );
}
