/*
 * Draws a feed of check results, or the error text that came in place of them. CheckList sorts the
 * items by level, so the order of the feed counts only within one level. Rows to fix and rows with
 * a warning stand open, while passed ones sit in a closed details element under their count.
 */
import { ChevronDown, CircleCheck, CircleX, type LucideIcon, TriangleAlert } from 'lucide-react';
import { msg, t, tp } from '../../i18n/index.ts';

export interface CheckItem {
  id: string;
  level: 'ok' | 'warn' | 'fix';
  title: string;
  detail?: string;
}
/**
 * An error of undefined marks the feed with items, so comparing with undefined tells the two
 * apart. Even an empty error text counts as an error.
 */
export type CheckFeed = { items: readonly CheckItem[]; error?: undefined } | { error: string };

const LEVELS: Record<CheckItem['level'], { icon: LucideIcon; word: string }> = {
  fix: { icon: CircleX, word: msg('Needs fixing') },
  warn: { icon: TriangleAlert, word: msg('Warning') },
  ok: { icon: CircleCheck, word: msg('OK') },
};

/**
 * The detail of an "ok" item is dropped: only the other two levels show it.
 */
export function CheckRow({ item: { level, title, detail } }: { item: CheckItem }) {
  const { icon: Icon, word } = LEVELS[level];
  return (
    <li className="sd-check" data-level={level}>
      <Icon size={16} role="img" aria-label={t(word)} />
      <div>
        {title}
        {level !== 'ok' && detail && <div className="sd-hint">{detail}</div>}
      </div>
    </li>
  );
}

/**
 * An empty list gives false, which React draws as nothing, so no empty list element is left
 * behind.
 */
const Rows = ({ items }: { items: readonly CheckItem[] }) =>
  items.length > 0 && (
    <ul className="sd-checks">
      {items.map(item => (
        <CheckRow key={item.id} item={item} />
      ))}
    </ul>
  );

/** What to mend first, then what to look at; what is fine folds away. */
export function CheckList({ label, feed }: { label?: string; feed: CheckFeed }) {
  // A feed with an error gives an empty list for each level, which leaves just its text. Items of
  // the levels ok, warn, fix come out as the fix row, the warn row and "1 check passed".
  const at = (level: CheckItem['level']) =>
    feed.error === undefined ? feed.items.filter(item => item.level === level) : [];
  const passed = at('ok');
  return (
    <div className="sd-check-list">
      {label && <p className="ui-label">{t(label)}</p>}
      {feed.error !== undefined && <p className="sd-hint">{feed.error}</p>}
      <Rows items={[...at('fix'), ...at('warn')]} />
      {passed.length > 0 && (
        <details>
          <summary>
            {tp(passed.length, '{count} check passed', '{count} checks passed')}
            <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
          </summary>
          <Rows items={passed} />
        </details>
      )}
    </div>
  );
}
