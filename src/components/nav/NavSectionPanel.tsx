/*
 * Lists the pages of one section as rows under their group headings, with the tabs of the active
 * row folded out beneath it. It keeps no state: the active row follows from `activeTab`, and a
 * press only reports a tab key through `onOpen`. The rail uses it both for the docked list and for
 * the pop-out, so a change here shows in both.
 */
import { ExternalLink } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { t, tp } from '../../i18n/index.ts';
import { Collapse } from '../motion/index.ts';
import { CountBadge, NewBadge, type NewsKind } from './badges.tsx';
import { ICONS } from './icons.ts';
import { placeOf, tabsOf } from './pages.ts';
import type { ModuleTab, NavItem, NavSection } from './sections.ts';

/** What the window knows about a page beyond its row in the table. */
export interface NavNotes {
  /** The page is new or was made over, and the streamer hasn't seen that yet. */
  newFor?: (item: string) => NewsKind | undefined;
  /**
   * No function and a count of 0 come to the same: no badge.
   */
  unreadFor?: (item: string) => number;
  /** The picker of the profile that the open page edits. */
  profileChip?: (item: string) => ReactNode;
}

interface NavSectionPanelProps extends NavNotes {
  section: NavSection;
  /**
   * The key of a tab, not of an entry; an entry with several tabs is found from it through
   * `placeOf`.
   */
  activeTab: string;
  onOpen: (tab: string) => void;
}

function SubTab({ tab, active, onOpen }: { tab: ModuleTab; active: boolean; onOpen: () => void }) {
  const Icon = ICONS[tab.icon];
  return (
    <button type="button" className="nav-subtab" aria-current={active ? 'page' : undefined} onClick={onOpen}>
      <Icon size={13} aria-hidden="true" />
      <span>{t(tab.label)}</span>
    </button>
  );
}

/**
 * One row of the list. Pressing it opens the first of its tabs, and `tabsOf` gives the entry
 * itself where there are none, so a plain page opens under its own key.
 */
function Entry({
  item,
  activeTab,
  onOpen,
  newFor,
  unreadFor,
  profileChip,
}: { item: NavItem } & Omit<NavSectionPanelProps, 'section'>) {
  const Icon = ICONS[item.icon];
  // Compares keys because `navSections` hands out copies of the entries, while `placeOf` returns
  // those of the full table; comparing the objects would fail for the copies. An entry is active
  // for each tab that leads back to it, so its row stays marked while the streamer moves between
  // them.
  const active = placeOf(activeTab)?.item.key === item.key;
  const news = newFor?.(item.key);
  const unread = unreadFor?.(item.key) ?? 0;
  const tabs = tabsOf(item);
  return (
    <li>
      <div className="nav-entry" data-active={active || undefined}>
        <button
          type="button"
          className="nav-item"
          aria-current={active ? 'page' : undefined}
          onClick={() => onOpen(tabs[0]!.key)}
        >
          <Icon size={17} aria-hidden="true" />
          <span className="nav-item-label">{t(item.label)}</span>
          {item.external && (
            <ExternalLink
              className="nav-outside"
              size={12}
              role="img"
              aria-label={t('Opens in your browser')}
            />
          )}
          {news && <NewBadge kind={news} />}
          {unread > 0 && <CountBadge count={unread} title={tp(unread, '{count} new', '{count} new')} />}
        </button>
        {active && profileChip?.(item.key)}
      </div>
      {tabs.length > 1 && (
        <Collapse show={active}>
          <div className="nav-subtabs">
            {tabs.map(tab => (
              <SubTab key={tab.key} tab={tab} active={tab.key === activeTab} onOpen={() => onOpen(tab.key)} />
            ))}
          </div>
        </Collapse>
      )}
    </li>
  );
}

/** The pages of one section, under the headings that they share. */
export function NavSectionPanel({ section, ...rest }: NavSectionPanelProps) {
  return (
    <>
      <h2 className="nav-heading">{t(section.label)}</h2>
      <ul className="nav-list">
        {section.items.map((item, index) => {
          // A heading comes where the group differs from that of the row before; the first row
          // gets one only if it has a group. With the groups none, Chat, Chat, Alerts, headings
          // stand before the second and the fourth row. Going from a named group to none gives an
          // empty row, a gap that screen readers skip. Rows of a group must therefore be
          // neighbours, or its heading appears twice.
          const isNewGroup = index > 0 ? item.group !== section.items[index - 1]?.group : Boolean(item.group);
          return (
            <Fragment key={item.key}>
              {isNewGroup && (
                <li className="nav-group" aria-hidden={!item.group || undefined}>
                  {item.group && t(item.group)}
                </li>
              )}
              <Entry item={item} {...rest} />
            </Fragment>
          );
        })}
      </ul>
    </>
  );
}
