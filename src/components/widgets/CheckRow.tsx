/*
 * Draws one check result as a list item: a sign for its level, the title with an optional hint,
 * and below them what the caller passes as children. The sign comes from a record over all levels,
 * so a level added to the type fails to compile until it has an icon and a word.
 */
import { CircleCheck, CircleX, Info, Lightbulb, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CheckLevel } from '#shared/checkItem.ts';
import { msg, t } from '../../i18n/index.ts';

const SIGNS: Record<CheckLevel, [sign: LucideIcon, word: string]> = {
  fix: [CircleX, msg('Needs fixing')],
  warn: [TriangleAlert, msg('Warning')],
  tip: [Lightbulb, msg('Suggestion')],
  info: [Info, msg('Note')],
  ok: [CircleCheck, msg('OK')],
};

/**
 * The icon is the only thing here that tells the level to a screen reader, hence its role and
 * label.
 */
export function CheckSign({ level }: { level: CheckLevel }) {
  const [Sign, word] = SIGNS[level];
  return <Sign className="sd-check-sign" data-level={level} size={16} role="img" aria-label={t(word)} />;
}

interface CheckRowProps {
  level: CheckLevel;
  title: ReactNode;
  /**
   * Shown at every level, "ok" included.
   */
  detail?: ReactNode;
  /** What mends it. */
  children?: ReactNode;
}

/** What one check found, whichever it was. It stands in a list with the class "sd-checks". */
export const CheckRow = ({ level, title, detail, children }: CheckRowProps) => (
  <li className="sd-check" data-level={level}>
    <CheckSign level={level} />
    <div>
      <div>
        {title}
        {detail && <div className="sd-hint">{detail}</div>}
      </div>
      {children}
    </div>
  </li>
);
