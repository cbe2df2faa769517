import { Fragment, type ReactNode } from 'react';
import { useLanguage } from './index.ts';

/**
 * Makes its whole content anew in another language, so that texts worked out once are worked out again. What
 * must outlive that (the open page, unsaved changes) is kept outside the components.
 */
export function LanguageRoot({ children }: { children: ReactNode }) {
  return <Fragment key={useLanguage()}>{children}</Fragment>;
}
