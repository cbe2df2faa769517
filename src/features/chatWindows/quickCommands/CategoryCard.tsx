/*
 * Draws one group of the quick command layout: a head by which it is dragged, folded, renamed and
 * deleted, and below it the group's tiles as chips. A rename or a new tile order goes up through
 * onChange as just the changed fields, and a click on a chip goes up as its action id. The parent
 * builds the new layout and hands the category back down. Only whether the group is folded is kept
 * here.
 */
import { ChevronDown, EyeOff } from 'lucide-react';
import { useState } from 'react';
import type { QuickTile } from '#shared/settings/quickCommands.ts';
import { DeleteButton, Grip, SavedInput } from '../../../components/controls/index.ts';
import { type DragCard, useDragReorder } from '../../../components/controls/useDragReorder.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { QUICK_ACTIONS, wordsFor } from './actions.ts';
import type { Category } from './layout.ts';

interface ChipProps {
  tile: QuickTile;
  drag: DragCard;
  isSelected: boolean;
  onSelect: () => void;
}

function Chip({ tile, drag, isSelected, onSelect }: ChipProps) {
  // The id must be a known action, or this destructuring throws while drawing.
  // effectiveQuickCommands keeps unknown ids out of the layout that the editor draws from.
  const { icon, label } = QUICK_ACTIONS[tile.actionId]!;
  // Null stands for the default label. An empty string would be shown as it is, which is why the
  // inspector writes null for a blank field.
  const name = tile.label ?? t(wordsFor(label, false));
  return (
    <li className="quick-chip" data-hidden={tile.hidden || undefined} {...drag.card}>
      <Grip handle={drag.handle} name={name} />
      {tile.hidden && <EyeOff className="quick-hidden" size={11} aria-hidden="true" />}
      <button type="button" title={name} aria-pressed={isSelected} onClick={onSelect}>
        <span aria-hidden="true">
          {tile.image ? <img src={tile.image} alt="" /> : (tile.icon ?? wordsFor(icon, false))}
        </span>
        <span>{name}</span>
      </button>
    </li>
  );
}

interface CategoryCardProps {
  category: Category;
  drag: DragCard;
  selected: string;
  onSelect: (actionId: string) => void;
  /**
   * Takes just the fields that change: { name } leaves the tiles alone, because changeCategory
   * spreads the fields over the old category.
   */
  onChange: (fields: Partial<Category>) => void;
  onDelete: () => void;
}

/** One group of tiles. */
export function CategoryCard(props: CategoryCardProps) {
  const { category, drag, selected, onSelect, onChange, onDelete } = props;
  const { id, name, tiles } = category;
  // Not part of the layout, so a group is open again whenever its card is mounted anew.
  const [isOpen, setOpen] = useState(true);
  const setTiles = (next: QuickTile[]) => onChange({ tiles: next });
  // This reorders tiles inside the group. The drag from the props is another one, which moves the
  // whole group among its neighbours.
  const dragTile = useDragReorder(tiles, setTiles);
  const title = isOpen ? t('Collapse category') : t('Expand category');
  return (
    <li className="quick-category" {...drag.card}>
      <div>
        <Grip handle={drag.handle} name={name} />
        <button
          type="button"
          className="ui-btn-icon ui-btn-sm"
          title={title}
          aria-label={title}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        </button>
        <SavedInput
          ariaLabel={t('Category name')}
          placeholder={t('Category name')}
          value={name}
          // A group without a name is called by its id.
          clean={typed => typed.trim().slice(0, 40) || id}
          onSave={typed => onChange({ name: typed })}
        />
        <DeleteButton
          small
          title={t('Delete category')}
          confirmTitle={t('Click again to delete this category')}
          onConfirm={onDelete}
        />
      </div>
      <Collapse show={isOpen}>
        {tiles.length === 0 && (
          <p className="sd-hint">
            {t('No tiles here yet. Select a tile and set its Category to this group.')}
          </p>
        )}
        <ul>
          {tiles.map((tile, index) => (
            <Chip
              key={tile.actionId}
              tile={tile}
              drag={dragTile(index)}
              isSelected={tile.actionId === selected}
              onSelect={() => onSelect(tile.actionId)}
            />
          ))}
        </ul>
      </Collapse>
    </li>
  );
}
