import { useEffect, useRef, useState } from 'react';
import { keep, recall } from '../../services/stored.ts';
import { HOME_TAB, isFullWidthTab, placeOf, tabsOf } from './pages.ts';
import type { NavSection } from './sections.ts';

const STORED = 'sendaro.navCollapsed';
/** Beside a live preview a narrower window has no room for the page list. */
const NARROW = 1200;

/** On a phone, or in an enlarged window, no page has. */
const TINY = 760;

function useNarrowerThan(width: number) {
  const [isNarrower, setNarrower] = useState(() => window.innerWidth < width);
  useEffect(() => {
    const measure = () => setNarrower(window.innerWidth < width);
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, [width]);
  return isNarrower;
}

/** What the rail remembers. Held by the window, since the rail itself comes and goes. */
export function useRail(activeTab: string, openTab: (tab: string) => void) {
  const [stored, setStored] = useState(() => recall(STORED) === '1');
  const [expandedByHand, setExpandedByHand] = useState(false);
  const isNarrow = useNarrowerThan(NARROW);
  const isTiny = useNarrowerThan(TINY);
  const lastTabs = useRef(new Map<string, string>());
  const lastSection = useRef(placeOf(HOME_TAB)!.section.key);

  const activeSection = placeOf(activeTab)?.section.key;
  useEffect(() => {
    if (!activeSection) return;
    lastSection.current = activeSection;
    lastTabs.current.set(activeSection, activeTab);
  }, [activeSection, activeTab]);
  const hasRoom = !isNarrow || isFullWidthTab(activeTab) || expandedByHand;
  const collapsed = isTiny || stored || !hasRoom;

  return {
    activeTab,
    openTab,
    activeSection,
    /** Stays when a page outside the navigation is open. */
    shownSection: activeSection ?? lastSection.current,
    collapsed,
    canExpand: !isTiny,

    toggleCollapsed() {
      setStored(!collapsed);
      setExpandedByHand(collapsed);
      keep(STORED, collapsed ? '0' : '1');
    },

    /** Back to the page that was open there last. */
    openSection(section: NavSection) {
      if (section.key === activeSection) return;
      const tab = lastTabs.current.get(section.key) ?? tabsOf(section.items[0]!)[0]!.key;
      openTab(tab);
    },
  };
}
export type Rail = ReturnType<typeof useRail>;
