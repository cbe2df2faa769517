import { useEffect } from 'react';

/** Thousands of letters each, so a page gets them when somebody writes them. */
const FONTS = {
  ja: () => import('@fontsource-variable/noto-sans-jp'),
  ko: () => import('@fontsource-variable/noto-sans-kr'),
  zh: () => import('@fontsource-variable/noto-sans-sc'),
};
type CjkLanguage = keyof typeof FONTS;

/** Chinese letters alone may be a short Japanese text too; their shapes differ little. */
function cjkLanguage(text: string): CjkLanguage | undefined {
  if (/[\u3040-\u30ff\u31f0-\u31ff\uff66-\uff9f]/.test(text)) return 'ja';
  if (/[\u1100-\u11ff\u3130-\u318f\uac00-\ud7af]/.test(text)) return 'ko';
  return /[\u2e80-\u2fdf\u3000-\u303f\u3400-\u9fff\uf900-\ufaff\uff00-\uffef]/.test(text) ? 'zh' : undefined;
}

/** The value of `lang` for what shows this text. Its letters get their font. */
export function useCjkLanguage(text: string) {
  const language = cjkLanguage(text);
  useEffect(() => {
    // Without the file the system's own font is drawn.
    if (language) FONTS[language]().catch(() => {});
  }, [language]);
  return language;
}
