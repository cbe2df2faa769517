/*
 * Describes the language page to the navigation, without loading the page itself.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';
import { TRANSLATED_LANGUAGES } from '../../i18n/index.ts';

/**
 * The settings repeat the field labels of LanguagePage.tsx word for word; change both together.
 */
export default {
  key: 'language',
  icon: 'languages',
  label: msg('Language'),
  keywords: 'translation english german spanish',
  // Imported only when called, which keeps the page's code out of the first load.
  load: () => import('./LanguagePage.tsx'),
  settings: [msg('App language'), msg('Overlay language')],
  tutorial: 'change-the-language',
  // There is nothing to choose while every text is English.
  isOffered: TRANSLATED_LANGUAGES.length > 1,
} satisfies PageRecord;
