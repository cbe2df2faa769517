/*
 * Draws the head of a group: a button that folds its actions away, their count, and a menu that
 * opens by the options button or a right click. Folding is the parent's state, while the head
 * keeps only whether the menu is open and where. Both ways in go through openMenu, which moves an
 * empty anchor element, and the menu is then placed by that anchor. The head also spreads the drag
 * props of its group, so that actions can be dropped on it.
 */
import { ChevronDown, Ellipsis } from 'lucide-react';
import { useRef, useState } from 'react';
import { IconButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { UNGROUPED } from '../groups.ts';
import type { Library } from '../useLibrary.ts';
import { GroupMenu } from './GroupMenu.tsx';
import { GROUP_COLORS, groupIcon } from './groupLooks.ts';
import type { LibraryDrag } from './useLibraryDrag.ts';

interface GroupHeadProps {
  group: string;
  count: number;
  /**
   * Read here for the looks alone; the changes to the group are made by the menu.
   */
  library: Library;
  drag: LibraryDrag;
  isCollapsed: boolean;
  onCollapse: () => void;
  onRemoved: () => void;
}

/** The name of a group, under which its actions fold away. */
export function GroupHead({
  group,
  count,
  library,
  drag,
  isCollapsed,
  onCollapse,
  onRemoved,
}: GroupHeadProps) {
  const [isMenuOpen, setMenuOpen] = useState(false);
  // Measured in pixels from the top left corner of the head, not of the window. The head therefore
  // has to be what the anchor and the options button are positioned against.
  const [menuAt, setMenuAt] = useState({ left: 0, top: 0 });
  const anchor = useRef<HTMLSpanElement>(null);
  // Undefined for a group whose looks were never set, which then gets the first of GROUP_COLORS.
  const look = library.groupMeta[group];
  // The actions without a group share this head, but with a translated label and no colour, and
  // any looks stored under that key are passed over.
  const isNamed = group !== UNGROUPED;
  const Icon = groupIcon(isNamed ? look?.icon : undefined);
  const label = isNamed ? group : t('Ungrouped');
  // React draws both changes together, so the menu doesn't show at its former place first. A right
  // click at x 340 on a head that starts at 300 gives a left of 40.
  const openMenu = (left: number, top: number) => {
    setMenuAt({ left, top });
    setMenuOpen(true);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a right click does what its button does.
    <div
      className="group-head"
      onContextMenu={event => {
        event.preventDefault();
        const { left, top } = event.currentTarget.getBoundingClientRect();
        openMenu(event.clientX - left, event.clientY - top);
      }}
      {...drag.group(group)}
    >
      <button
        type="button"
        className="group-name"
        aria-expanded={!isCollapsed}
        title={
          isCollapsed
            ? t('Expand group · right-click for options · drop here to move into')
            : t('Collapse group · right-click for options · drop here to move into')
        }
        onClick={onCollapse}
      >
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        <Icon
          size={15}
          aria-hidden="true"
          style={{ color: isNamed ? (look?.color ?? GROUP_COLORS[0]) : undefined }}
        />
        <span translate={isNamed ? 'no' : undefined} dir="auto">
          {label}
        </span>
        <span className="action-counts">{count}</span>
      </button>
      <span className="group-rule" />
      <IconButton
        small
        title={t('Group options')}
        aria-haspopup="dialog"
        onClick={({ currentTarget }) =>
          openMenu(currentTarget.offsetLeft, currentTarget.offsetTop + currentTarget.offsetHeight)
        }
        icon={Ellipsis}
        iconSize={15}
      />
      <span ref={anchor} className="group-menu-anchor" style={menuAt} />
      <GroupMenu
        group={group}
        label={label}
        library={library}
        anchor={anchor}
        isCollapsed={isCollapsed}
        onCollapse={onCollapse}
        onRemoved={onRemoved}
        isOpen={isMenuOpen}
        onClose={() => setMenuOpen(false)}
      />
    </div>
  );
}
