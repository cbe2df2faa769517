/*
 * Draws the frame that the side panels share: a title button that folds the body, and room for one
 * more control beside it. The fold lives in the window settings and not in local state, so a click
 * goes out through `change` and comes back with the next settings.
 */
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import type { Icon } from '../../../components/controls/index.ts';
import { useWindowSettings } from '../window/chatWindow.ts';

interface PanelProps {
  /**
   * Both the key of the stored fold and the `data-panel` attribute: two panels with one name would
   * fold together.
   */
  name: keyof ChatWindow['panelCollapsed'];
  title: string;
  icon: Icon;
  /** Beside the title. */
  action?: ReactNode;
  /**
   * Unmounted while the panel is folded, so state held in here starts afresh when it opens.
   */
  children: ReactNode;
}

/** One panel, which folds to its title. It stays folded after a restart. */
export function Panel({ name, title, icon: Sign, action, children }: PanelProps) {
  const { settings, change } = useWindowSettings();
  // The click spreads this whole map into the change, which keeps the folds of the other panels.
  const { panelCollapsed } = settings;
  const isFolded = panelCollapsed[name];
  return (
    <section className="side-panel" data-panel={name}>
      <header>
        <button
          type="button"
          aria-expanded={!isFolded}
          onClick={() => change({ panelCollapsed: { ...panelCollapsed, [name]: !isFolded } })}
        >
          <Sign size={13} aria-hidden="true" />
          <span>{title}</span>
          <ChevronDown size={14} className="panel-turn" aria-hidden="true" />
        </button>
        {action}
      </header>
      {!isFolded && <div className="panel-body">{children}</div>}
    </section>
  );
}
