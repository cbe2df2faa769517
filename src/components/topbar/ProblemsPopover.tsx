/*
 * Draws one top bar button for all current problems and lists them in its panel. The caller owns
 * the list and its order: a single problem puts its own title on the button, several put their
 * count there.
 */
import { TriangleAlert } from 'lucide-react';
import { t, tp } from '../../i18n/index.ts';
import { BarLabel, BarPopover } from './BarPopover.tsx';

export interface Problem {
  key: string;
  title: string;
  detail: string;
  /**
   * Used only together with onFix; without a label the button says "Fix it".
   */
  fixLabel?: string;
  onFix?: () => void;
}

/** What doesn't work right now, each with its way out. */
export function ProblemsPopover({ problems }: { problems: readonly Problem[] }) {
  const [first, ...more] = problems;
  // An empty list has no first entry, so the button disappears altogether.
  if (!first) return null;
  const count = problems.length;
  return (
    <BarPopover
      label={t('Problems')}
      className="ui-topbtn bar-attention"
      face={
        <>
          <TriangleAlert size={14} aria-hidden="true" />
          <BarLabel
            long={more.length ? t("{count} things aren't working", { count }) : first.title}
            short={tp(count, 'Problem', '{count} problems [short]')}
          />
        </>
      }
    >
      {close => (
        <ul className="bar-rows">
          {problems.map(({ key, title, detail, fixLabel, onFix }) => (
            <li key={key} className="bar-problem">
              <b>{title}</b>
              <p className="sd-hint">{detail}</p>
              {onFix && (
                <button
                  type="button"
                  className="ui-btn ui-btn-sm"
                  onClick={() => {
                    // The panel closes first, so it isn't left open over whatever the fix opens.
                    close();
                    onFix();
                  }}
                >
                  {fixLabel ?? t('Fix it')}
                </button>
              )}
            </li>
          ))}
        </ul>
      )}
    </BarPopover>
  );
}
