/*
 * Edits the whole quick command layout: the label placement, the groups with their tiles, and the
 * looks of the one selected tile. It keeps no copy of the layout. Each draw completes the saved
 * one with effectiveQuickCommands, each edit makes a new layout from that and gives it to
 * onChange, and the change is seen once it comes back as saved. The selection is the only state
 * here; it is an action id shared by all cards and the inspector.
 */
import './layoutEditor.css';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { makeDefaultQuickCommands, type QuickLayout } from '#shared/settings/quickCommands.ts';
import { newId } from '#shared/settings/rules.ts';
import { Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { useDragReorder } from '../../../components/controls/useDragReorder.ts';
import { askConfirm } from '../../../components/layers/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { CategoryCard } from './CategoryCard.tsx';
import { changeCategory, changeTile, effectiveQuickCommands, moveTile } from './layout.ts';
import { TileInspector } from './TileInspector.tsx';

interface LayoutEditorProps {
  saved: QuickLayout;
  onChange: (layout: QuickLayout) => void;
}

/** Which quick commands a chat window has, in which order and with which looks. */
export function LayoutEditor({ saved, onChange }: LayoutEditorProps) {
  // Edits start from this completed layout and not from saved, so the first change of any kind
  // also stores the tiles that saved lacked.
  const layout = effectiveQuickCommands(saved);
  const { categories, labelPlacement } = layout;
  // The empty string selects nothing: no tile is found for it, and the hint stands in place of the
  // inspector.
  const [selected, select] = useState('');
  const set = (next: QuickLayout['categories']) => onChange({ ...layout, categories: next });
  const drag = useDragReorder(categories, set);
  // Looked up anew on each draw, so the inspector shows the latest fields and the tile stays
  // selected when it moves to another group. An id names one tile at most, since the completed
  // layout holds each action once.
  const tile = categories.flatMap(({ tiles }) => tiles).find(({ actionId }) => actionId === selected);

  async function reset() {
    const isSure = await askConfirm({
      title: t('Reset Quick Commands to the default layout?'),
      body: t('This clears all custom order, labels, icons and categories.'),
      confirmLabel: t('Reset layout'),
      danger: true,
    });
    // Nothing has been touched up to here, so a declined question leaves both layout and selection
    // as they were.
    if (!isSure) return;
    onChange(makeDefaultQuickCommands());
    select('');
  }

  // Deleting a group takes its tiles out of the list too, but the next effectiveQuickCommands puts
  // each back into its default group with default looks. A default group that is deleted with its
  // own tiles still inside therefore comes back, as the last one.
  return (
    <SectionCard
      title={t('Quick Commands layout')}
      hintInline={t(
        'Drag the grip to reorder tiles within a group or reorder groups. Click a tile to rename it, swap its icon or image, hide it, or move it to another group.',
      )}
    >
      <Field label={t('Label placement')} hint={t('Default for all tiles. Tiles can override individually.')}>
        <SegmentedControl
          value={labelPlacement}
          onChange={placement => onChange({ ...layout, labelPlacement: placement })}
          options={[
            { value: 'bottom', label: t('Bottom-center') },
            { value: 'hidden', label: t('Hidden') },
          ]}
        />
      </Field>
      <ul className="sd-stack">
        {categories.map((category, index) => (
          <CategoryCard
            key={category.id}
            category={category}
            drag={drag(index)}
            selected={selected}
            onSelect={select}
            onChange={fields => set(changeCategory(categories, category.id, () => fields))}
            onDelete={() => set(categories.filter(one => one !== category))}
          />
        ))}
      </ul>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() => set([...categories, { id: newId('group_'), name: msg('New category'), tiles: [] }])}
        >
          <Plus size={14} aria-hidden="true" />
          {t('Add category')}
        </button>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={reset}>
          {t('Reset to defaults')}
        </button>
      </div>
      <div className="quick-inspector">
        {tile ? (
          <TileInspector
            tile={tile}
            categories={categories}
            onChange={fields => set(changeTile(categories, selected, fields))}
            onMove={id => set(moveTile(categories, selected, id))}
          />
        ) : (
          <p className="sd-hint">{t('Select a tile to edit its label, icon, image, and visibility.')}</p>
        )}
      </div>
    </SectionCard>
  );
}
