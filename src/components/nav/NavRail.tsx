/*
 * Draws the navigation at the window's left edge: a column of section buttons and, beside it, the
 * page list of one section. The open page, the section to show and whether the list is folded come
 * in through `rail`; the one state held here is which section has its pop-out open. While the list
 * is folded, pressing a section with several pages opens them in a popover; otherwise a press goes
 * to `rail.openSection`. The docked list and the popover both draw `NavSectionPanel`, and the same
 * notes feed its badges and the dots on the buttons.
 */
import './nav.css';
import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { Popover } from '../layers/index.ts';
import { LogoTile, MOTION, useLastShown, usePresence } from '../motion/index.ts';
import { UpdateCard, UpdateRailButton } from '../updates/index.ts';
import { FitText } from './FitText.tsx';
import { ICONS } from './icons.ts';
import { type NavNotes, NavSectionPanel } from './NavSectionPanel.tsx';
import { placeOf, tabsOf } from './pages.ts';
import type { NavSection } from './sections.ts';
import type { Rail } from './useRail.ts';

interface NavRailProps extends NavNotes {
  rail: Rail;
  /** What this build shows: `navSections`. */
  sections: readonly NavSection[];
}

interface SectionButtonProps {
  section: NavSection;
  /**
   * Marks the section whose pages are on view, which can differ from `current`, the section of the
   * open page.
   */
  filled: boolean;
  current: boolean;
  dotted: boolean;
  /** It opens a list of pages beside the rail. */
  pops: boolean;
  popped: boolean;
  onClick: () => void;
}

/**
 * The tooltip gives the full name only where the button shows a shorter `railLabel`; without one
 * it would repeat the visible text, so there is none.
 */
function RailSectionButton({ section, filled, current, dotted, pops, popped, onClick }: SectionButtonProps) {
  const Icon = ICONS[section.icon];
  const name = t(section.label);
  return (
    <button
      type="button"
      className="nav-section"
      data-filled={filled || undefined}
      aria-current={current || undefined}
      aria-haspopup={pops ? 'dialog' : undefined}
      aria-expanded={pops ? popped : undefined}
      title={pops ? t('Show the {name} pages', { name }) : section.railLabel && name}
      onClick={onClick}
    >
      <Icon size={18} aria-hidden="true" />
      <FitText text={t(section.railLabel ?? section.label)} />
      {dotted && <span className="nav-dot" />}
    </button>
  );
}

interface CompactTabsProps {
  tabs: ReturnType<typeof tabsOf>;
  activeTab: string;
  onOpen: (tab: string) => void;
}

/** The pages beside the open one, while the page list is folded. */
function CompactTabs({ tabs, activeTab, onOpen }: CompactTabsProps) {
  const strip = useRef<HTMLDivElement>(null);
  // On a phone there are more of them than fit beside each other.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is another tab.
  useEffect(() => {
    // The effect runs after the new tab has been drawn, so the one match is the tab that is open
    // now. An `undefined` value leaves the attribute off the others.
    const open = strip.current?.querySelector('[aria-current]');
    open?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [activeTab]);
  return (
    <div ref={strip} className="nav-compact-tabs">
      {tabs.map(tab => {
        const Icon = ICONS[tab.icon];
        const name = t(tab.label);
        return (
          <button
            key={tab.key}
            type="button"
            className="nav-compact-tab"
            aria-current={tab.key === activeTab ? 'page' : undefined}
            aria-label={name}
            title={name}
            onClick={() => onOpen(tab.key)}
          >
            <Icon size={16} aria-hidden="true" />
            <FitText text={t(tab.railLabel ?? tab.label)} oneLine />
          </button>
        );
      })}
    </div>
  );
}

/** The left edge of the main window: its sections, and beside them the pages of one. */
export function NavRail({ rail, sections, newFor, unreadFor, profileChip }: NavRailProps) {
  // For a page outside the navigation `activeSection` is undefined while `shownSection` keeps the
  // last section, so the list stays up with no button marked as current.
  const { activeTab, activeSection, shownSection, collapsed } = rail;
  const landmark = useRef<HTMLElement>(null);
  // Holds the key and not the section, so the pop-out draws from the current `sections` and closes
  // if its section is no longer among them.
  const [popped, setPopped] = useState<string | null>(null);
  const closePopOut = () => setPopped(null);
  useEffect(() => {
    // Once the list is unfolded the pop-out has to go, or the pages of a section could stand on
    // screen twice.
    if (!collapsed) setPopped(null);
  }, [collapsed]);

  const find = (key: string | null) => sections.find(section => section.key === key);
  const shown = find(shownSection);
  // A section with a single page has no list: its button leads straight to the page. A missing
  // section counts as empty.
  const hasList = (section?: NavSection) => (section?.items.length ?? 0) > 1;
  const listOpen = !collapsed && hasList(shown);
  // The panel below depends on `mounted` rather than on `listOpen`, so it can still be drawn while
  // it closes. During that time it is inert and takes neither clicks nor focus.
  const { mounted, closing } = usePresence(listOpen, MOTION.MOVE);
  const listed = useLastShown(listOpen, shown);
  const poppedSection = find(popped);

  const item = placeOf(activeTab)?.item;
  // With the list open, the tabs already stand in it. A page without tabs of its own gives a list
  // of one, which is why the strip is drawn only from two on.
  const subTabs = !listOpen && item ? tabsOf(item) : [];

  function isDotted(section: NavSection) {
    // Unread counts are badges in the open list, so the button needs no dot for them. With 3
    // unread on a page of the shown section there is no dot while the list is open, and one as
    // soon as it folds. A page marked as news keeps its dot either way.
    const inSight = listOpen && section.key === shownSection;
    return section.items.some(({ key }) => newFor?.(key) || (!inSight && (unreadFor?.(key) ?? 0) > 0));
  }

  const button = (section: NavSection) => {
    // While folded, the popped section is filled before the active one: with Analytics open and
    // Overlays popped, Overlays is filled and Analytics keeps `aria-current`. Unfolded, the filled
    // button is the one whose list is shown.
    const pops = collapsed && hasList(section);
    return (
      <RailSectionButton
        key={section.key}
        section={section}
        filled={section.key === (collapsed ? (popped ?? activeSection) : shownSection)}
        current={section.key === activeSection}
        dotted={isDotted(section)}
        pops={pops}
        popped={popped === section.key}
        onClick={() => {
          // A second press on the same section closes its pop-out, and a press on another moves it
          // there. A section that doesn't pop sets null, which closes whatever was open before its
          // own page opens.
          setPopped(pops && popped !== section.key ? section.key : null);
          if (!pops) rail.openSection(section);
        }}
      />
    );
  };

  // The toggle is left out where it would do nothing: in a window too small to expand the list,
  // and for a section that has no list to fold.
  return (
    <nav ref={landmark} className="nav-rail" data-open={listOpen || undefined} aria-label={t('Main [menu]')}>
      <div className="nav-column">
        <span className="nav-logo">
          <LogoTile />
        </span>
        {sections.filter(({ dock }) => !dock).map(button)}
        {subTabs.length > 1 && <CompactTabs tabs={subTabs} activeTab={activeTab} onOpen={rail.openTab} />}
        <div className="nav-foot">
          {!listOpen && <UpdateRailButton />}
          {sections.filter(({ dock }) => dock).map(button)}
          {rail.canExpand && hasList(shown) && (
            <button
              type="button"
              className="nav-toggle"
              aria-label={collapsed ? t('Keep the page list open') : t('Hide the page list')}
              title={collapsed ? t('Keep the page list open') : t('Hide the page list')}
              onClick={rail.toggleCollapsed}
            >
              {collapsed ? <PanelLeftOpen size={16} /> : <PanelLeftClose size={16} />}
            </button>
          )}
        </div>
      </div>

      {mounted && listed && (
        <div className="nav-panel" data-closing={closing || undefined} inert={closing}>
          <div className="nav-scroll">
            <NavSectionPanel
              key={listed.key}
              section={listed}
              activeTab={activeTab}
              onOpen={rail.openTab}
              newFor={newFor}
              unreadFor={unreadFor}
              profileChip={profileChip}
            />
          </div>
          <UpdateCard />
        </div>
      )}

      <Popover
        open={poppedSection !== undefined}
        onClose={closePopOut}
        anchor={landmark}
        side="right"
        align="start"
        gap={8}
        takesFocus
        ariaLabel={poppedSection && t('{name} pages', { name: t(poppedSection.label) })}
        className="nav-pop"
      >
        {poppedSection && (
          <NavSectionPanel
            section={poppedSection}
            activeTab={activeTab}
            onOpen={tab => {
              closePopOut();
              rail.openTab(tab);
            }}
            newFor={newFor}
            unreadFor={unreadFor}
          />
        )}
      </Popover>
    </nav>
  );
}
