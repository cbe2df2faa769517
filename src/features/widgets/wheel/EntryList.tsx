/*
 * Edits the wheel's entries as a list that the parent owns. Each action builds a new array and
 * hands it whole to `onChange`; the rows are then drawn from the `items` that come back. Entries
 * have no id, so a row is known by its index, in edits and removals as well as in React's keys.
 */
import { Plus, X } from 'lucide-react';
import { useRef } from 'react';
import { type WheelEntry, wheelEntries } from '#shared/settings/wheel.ts';
import { isOpaqueHex } from '../../../components/controls/colors.ts';
import {
  ColorPicker,
  IconButton,
  InfoTip,
  NumberBox,
  tellIfFull,
  useNewRow,
} from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { sliceColor } from './geometry.ts';

interface EntryListProps {
  items: readonly WheelEntry[];
  onChange: (items: WheelEntry[]) => void;
}

/** What the wheel can land on, and how likely. */
export function EntryList({ items, onChange }: EntryListProps) {
  const list = useRef<HTMLDivElement>(null);
  const expectRow = useNewRow(list, items.length);
  // Copies the one entry and keeps the others as they are. `items` is readonly and must not be
  // changed in place.
  const change = (index: number, fields: Partial<WheelEntry>) =>
    onChange(items.map((item, at) => (at === index ? { ...item, ...fields } : item)));

  // Stops at the limit, then announces the new row through `expectRow` before the list grows. With
  // 3 entries the new one is "Prize 4" with weight 1, as likely as any other of weight 1. The
  // number comes from the count, not from the names in use.
  function add() {
    if (tellIfFull(items, wheelEntries.most)) return;
    expectRow();
    onChange([
      ...items,
      { label: viewerWords.t('Prize {n}', { n: items.length + 1 }), weight: 1, color: '' },
    ]);
  }

  // An empty color is never filled in by itself: the picker shows `sliceColor(index)`, and a color
  // is stored only once one is picked. Until then the shown color belongs to the position, so
  // removing an entry above can change it. An emptied weight box reads as `NaN`, which is stored
  // as 1; a typed 0 is kept, and leaves the entry out.
  return (
    <>
      {items.length === 0 ? (
        <p className="sd-hint">{t('No entries yet. Add at least two, then spin.')}</p>
      ) : (
        <div ref={list} className="sd-list">
          <div className="wheel-entry-head ui-label">
            <span>{t('Entry')}</span>
            <span className="sd-with-tip">
              <span>{t('Weight')}</span>
              <InfoTip text={t('Higher weight = more likely to win. 0 leaves an entry out.')} />
            </span>
          </div>
          {items.map(({ label, weight, color }, index) => (
            <div key={index} className="wheel-entry">
              <ColorPicker
                title={t('Slice color')}
                value={isOpaqueHex(color) ? color : sliceColor(index)}
                onChange={next => change(index, { color: next })}
              />
              <input
                className="ui-input"
                maxLength={80}
                aria-label={t('Entry {n}', { n: index + 1 })}
                placeholder={t('Entry {n}', { n: index + 1 })}
                value={label}
                onChange={({ target }) => change(index, { label: target.value })}
              />
              <NumberBox
                min={0}
                max={1000}
                aria-label={t('Weight of entry {n}', { n: index + 1 })}
                value={weight}
                onChange={({ target }) =>
                  change(index, { weight: Number.isNaN(target.valueAsNumber) ? 1 : target.valueAsNumber })
                }
              />
              <IconButton
                small
                icon={X}
                title={t('Remove entry')}
                ariaLabel={t('Remove entry {n}', { n: index + 1 })}
                onClick={() => onChange(items.filter((_, at) => at !== index))}
              />
            </div>
          ))}
        </div>
      )}
      <button type="button" className="ui-btn-secondary" onClick={add}>
        <Plus size={14} aria-hidden="true" />
        {t('Entry')}
      </button>
    </>
  );
}
