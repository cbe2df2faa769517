/*
 * Draws the menu of a group: rename, fold, choose icon and colour, ungroup, or delete along with
 * its actions. Changes go through library.change as functions of the state they are handed, so
 * they don't build on what was last drawn. The menu has two faces, the list of entries and the
 * rename form, and isRenaming picks between them. For the ungrouped actions, renaming means moving
 * them all into a group, and looks and deletion are left out.
 */
import { type RefObject, useState } from 'react';
import { ConfirmButton } from '../../../components/controls/index.ts';
import { Popover } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { removeGroup, renameGroup, UNGROUPED } from '../groups.ts';
import type { Library } from '../useLibrary.ts';
import { GROUP_COLORS, GROUP_ICONS, groupIcon } from './groupLooks.ts';

interface GroupMenuProps {
  group: string;
  label: string;
  library: Library;
  isOpen: boolean;
  onClose: () => void;
  /**
   * What the popover is placed by. GroupHead moves this element before it opens the menu.
   */
  anchor: RefObject<HTMLElement | null>;
  isCollapsed: boolean;
  onCollapse: () => void;
  /** The actions of the group are gone. */
  onRemoved: () => void;
}

/**
 * Mounted only while renaming, so each time the box starts with the present name, or empty for the
 * ungrouped actions. Cancel just closes, and what was typed is gone with it.
 */
function Rename({ group, library, onClose }: Pick<GroupMenuProps, 'group' | 'library' | 'onClose'>) {
  const isNamed = group !== UNGROUPED;
  const [name, setName] = useState(isNamed ? group : '');
  // Reached by the button and by Enter, but not by an Enter that only confirms a word in an input
  // method, as used for Japanese; that would save a half-typed name.
  function save() {
    // An empty name is passed on as it is: for a named group it means ungrouping, as the hint
    // below the box tells.
    library.change(now => renameGroup(now, group, name));
    onClose();
  }
  return (
    <>
      <input
        className="ui-input"
        // biome-ignore lint/a11y/noAutofocus: the entry that was pressed asks for it.
        autoFocus
        aria-label={t('Group name')}
        placeholder={isNamed ? t('Rename to…') : t('New group name')}
        value={name}
        onChange={({ target }) => setName(target.value)}
        onKeyDown={({ key, nativeEvent }) => key === 'Enter' && !nativeEvent.isComposing && save()}
      />
      {isNamed && <span className="sd-hint">{t('Empty = ungroup')}</span>}
      <span className="sd-line">
        <button type="button" className="ui-btn ui-btn-sm" onClick={save}>
          {t('Save')}
        </button>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={onClose}>
          {t('Cancel')}
        </button>
      </span>
    </>
  );
}

function Looks({ group, library }: Pick<GroupMenuProps, 'group' | 'library'>) {
  // The empty object stands in for a group without saved looks, so that icon and color can be read
  // as undefined.
  const look = library.groupMeta[group] ?? {};
  // Put into lower case before it is compared with the palette, so a saved "#AABBCC" marks
  // "#aabbcc". The entries of GROUP_COLORS thus have to be in lower case themselves.
  const color = look.color ?? GROUP_COLORS[0];
  // The buttons compare the icon component and not its name, so a group without an icon of its own
  // has the fallback marked if that is among the choices.
  const chosen = groupIcon(look.icon);
  // Merges at both levels: choosing a colour keeps the icon of this group and the looks of the
  // others. A group with no entry yet is no problem, since spreading undefined adds nothing.
  const set = (fields: typeof look) =>
    library.change(({ groupMeta }) => ({
      groupMeta: { ...groupMeta, [group]: { ...groupMeta[group], ...fields } },
    }));
  return (
    <>
      <h3 className="ui-label">{t('Icon')}</h3>
      <div className="group-icons" style={{ color }}>
        {Object.entries(GROUP_ICONS).map(([name, Icon]) => (
          <button
            key={name}
            type="button"
            aria-pressed={Icon === chosen}
            aria-label={t('Icon {name}', { name })}
            onClick={() => set({ icon: name })}
          >
            <Icon size={15} aria-hidden="true" />
          </button>
        ))}
      </div>
      <h3 className="ui-label">{t('Color')}</h3>
      <div className="group-colors">
        {GROUP_COLORS.map(one => (
          <button
            key={one}
            type="button"
            aria-pressed={one === color.toLowerCase()}
            aria-label={t('Color {color}', { color: one })}
            style={{ background: one }}
            onClick={() => set({ color: one })}
          />
        ))}
      </div>
    </>
  );
}

/** What can be done with a whole group. */
export function GroupMenu(props: GroupMenuProps) {
  const { group, label, library, isOpen, onClose, anchor, isCollapsed, onCollapse, onRemoved } = props;
  const [isRenaming, setRenaming] = useState(false);
  const isNamed = group !== UNGROUPED;
  // This component stays mounted while the popover is shut. Without the reset, a menu closed
  // during a rename would open on the rename form the next time.
  const close = () => {
    setRenaming(false);
    onClose();
  };
  // A plain function that is called, not a component. As a component defined in here it would be a
  // new type at each draw, and React would replace the buttons, losing their focus.
  const entry = (text: string, onClick: () => void) => (
    <button type="button" className="menu-entry" onClick={onClick}>
      {text}
    </button>
  );
  return (
    <Popover
      open={isOpen}
      onClose={close}
      anchor={anchor}
      takesFocus
      ariaLabel={label}
      className="group-menu"
    >
      <h2 translate={isNamed ? 'no' : undefined}>{label}</h2>
      {isRenaming ? (
        <Rename group={group} library={library} onClose={close} />
      ) : (
        <>
          {entry(isNamed ? t('Rename group…') : t('Move all to a group…'), () => setRenaming(true))}
          {entry(isCollapsed ? t('Expand') : t('Collapse'), () => {
            // The same callback folds and unfolds; only the text of the entry follows the state.
            onCollapse();
            close();
          })}
          {isNamed && (
            <>
              <Looks group={group} library={library} />
              <ConfirmButton
                className="menu-entry"
                confirmTitle={t('Click again: its actions move to Ungrouped, nothing is deleted')}
                confirmContent={t('Click again to delete group')}
                onConfirm={() => {
                  // Same as saving an empty name in the rename form: the group goes, its actions
                  // stay and become ungrouped.
                  library.change(now => renameGroup(now, group, ''));
                  close();
                }}
              >
                {t('Delete group (move actions to Ungrouped)')}
              </ConfirmButton>
              <ConfirmButton
                className="menu-entry is-danger"
                confirmTitle={t("Click again to delete the group and all its actions. This can't be undone")}
                confirmContent={t('Click again to delete group and all actions')}
                onConfirm={() => {
                  library.change(now => removeGroup(now, group));
                  // Told only here, where the actions themselves go. Ungrouping leaves them in the
                  // library, so the parent isn't called for that.
                  onRemoved();
                  close();
                }}
              >
                {t('Delete group AND all actions in it')}
              </ConfirmButton>
            </>
          )}
        </>
      )}
    </Popover>
  );
}
