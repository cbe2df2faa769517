import './updates.css';
import { ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';

/** Opens in the browser; nothing without an address. */
export const NotesLink = ({ href, children }: { href: string; children?: ReactNode }) =>
  href ? (
    <a className="notes-link" href={href} target="_blank" rel="noopener noreferrer">
      {children ?? t("What's new")}
      <ExternalLink size={12} aria-hidden="true" />
    </a>
  ) : null;
