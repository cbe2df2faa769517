/*
 * Lists the tips it is handed, in the order given, each with its reason and, where the tip has an
 * action, a button that runs it. The choice of tips is made by nextTips.
 */
import { SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { Tip } from './tips.ts';

/** What to try next; nothing without a tip. */
export function NextStreamCard({ tips }: { tips: readonly Tip[] }) {
  // Leaves out the whole card, so that no title stands over an empty list.
  if (tips.length === 0) return null;
  return (
    <SectionCard title={t('For your next stream')}>
      <ul className="overview-tips">
        {tips.map(({ key, icon: Icon, title, why, action }) => (
          <li key={key} data-tip-kind={key}>
            <span className="overview-tip-sign">
              <Icon size={17} aria-hidden="true" />
            </span>
            <div data-usage-ignore>
              <b dir="auto">{title}</b>
              <p className="sd-hint">{why}</p>
            </div>
            {action && (
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={action.run}>
                {action.label}
              </button>
            )}
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
