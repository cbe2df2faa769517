/*
 * Offers the translated languages, each named in itself, with up to two choices before them that
 * follow the computer or the app. Those two also name the language they lead to at present. A code
 * without an entry in the language list is shown as the bare code.
 */
import {
  getLanguage,
  LANGUAGES,
  type LanguageCode,
  resolveLanguage,
  TRANSLATED_LANGUAGES,
  t,
} from '../../i18n/index.ts';
import { SelectMenu } from '../controls/SelectMenu.tsx';

interface LanguageSelectProps {
  /**
   * A language code, "auto" or "app". The last two have an option in the menu only if the prop of
   * the same name is set.
   */
  value: string;
  onChange: (language: LanguageCode | 'auto' | 'app') => void;
  /** Offers the computer's language. */
  auto?: boolean;
  /** Offers the language of the app, for overlays. */
  app?: boolean;
  size?: 'sm' | 'md';
  className?: string;
  ariaLabel?: string;
}

/** In the language itself. */
const Name = ({ code }: { code: string }) => (
  <span lang={code} translate="no">
    {LANGUAGES.find(language => language.code === code)?.name ?? code}
  </span>
);

export function LanguageSelect({
  value,
  onChange,
  auto,
  app,
  size = 'md',
  className,
  ariaLabel,
}: LanguageSelectProps) {
  const current = getLanguage();
  // With "auto" chosen, the language in use now is taken as the detected one. With any other value
  // it is worked out from the browser's list, to show what "auto" would give.
  const detected = value === 'auto' ? current : resolveLanguage('auto', navigator.languages);
  // The first text comes in already translated; the name in brackets stays in its own language, as
  // in "Same as the app (Deutsch)".
  const same = (as: string, code: string) => (
    <>
      {as} (<Name code={code} />)
    </>
  );
  return (
    <SelectMenu<LanguageCode | 'auto' | 'app'>
      value={value}
      onChange={onChange}
      size={size}
      className={className}
      ariaLabel={ariaLabel ?? t('Language')}
      options={[
        ...(auto ? [{ value: 'auto' as const, label: same(t('Same as my computer'), detected) }] : []),
        ...(app ? [{ value: 'app' as const, label: same(t('Same as the app'), current) }] : []),
        ...TRANSLATED_LANGUAGES.map(({ code }) => ({ value: code, label: <Name code={code} /> })),
      ]}
    />
  );
}
