/*
 * Edits the selected tile: whether it is visible, its label, icon, image and label placement, and
 * the group it belongs to. Nothing is held back until a save: each keystroke or choice goes to
 * onChange as a single field, and the parent merges it into the tile. Null in a field means that
 * the tile has no wish of its own, so the default of its action or of the layout holds.
 */
import { QUICK_COMMAND_IMAGE_MAX, type QuickTile } from '#shared/settings/quickCommands.ts';
import {
  Field,
  ImagePicker,
  SegmentedControl,
  SelectMenu,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { byteSize } from '../../../i18n/byteSize.ts';
import { t } from '../../../i18n/index.ts';
import { QUICK_ACTIONS, wordsFor } from './actions.ts';
import type { Category } from './layout.ts';

/** A picture that is written out as text takes a third more. */
const MOST_BYTES = (QUICK_COMMAND_IMAGE_MAX * 3) / 4;

interface TileInspectorProps {
  tile: QuickTile;
  categories: readonly Category[];
  /**
   * Just the fields that change; changeTile spreads them over the tile, so the others stay.
   */
  onChange: (fields: Partial<QuickTile>) => void;
  /**
   * Gets the id of the group, not its name, as two groups may have the same name.
   */
  onMove: (category: string) => void;
}

/** What the selected tile looks like, and where it stands. */
export function TileInspector({ tile, categories, onChange, onMove }: TileInspectorProps) {
  const action = QUICK_ACTIONS[tile.actionId]!;
  // A tile doesn't know its group, so the group is found by looking for the action id in each.
  const home = categories.find(({ tiles }) => tiles.some(({ actionId }) => actionId === tile.actionId));

  // The limit counts the letters of the address and not the bytes of the picture. Written in
  // base64, 3 bytes become 4 letters, so the message names three quarters of the limit as the size
  // a picture may have.
  function chooseImage(address: string) {
    // The store would leave it out without a word.
    if (address.length > QUICK_COMMAND_IMAGE_MAX)
      return toast.error(
        t('That picture is too large. The limit is {limit}.', { limit: byteSize(MOST_BYTES) }),
      );
    // An empty address takes the picture away, and the tile goes back to its icon.
    onChange({ image: address || null });
  }

  return (
    <div className="sd-stack">
      <div>
        <strong>{t(wordsFor(action.label, false))}</strong>
        <p className="sd-hint">{t(wordsFor(action.tooltip, false))}</p>
      </div>
      <SwitchRow label={t('Visible')} checked={!tile.hidden} onChange={on => onChange({ hidden: !on })} />
      <Field label={t('Label')} hint={t('Override the text shown under the icon. Blank = default.')}>
        <input
          className="ui-input"
          maxLength={40}
          placeholder={t(wordsFor(action.label, false))}
          value={tile.label ?? ''}
          onChange={({ target }) => onChange({ label: target.value || null })}
        />
      </Field>
      <Field label={t('Icon')} hint={t('An emoji or symbol. Ignored when an image is set.')}>
        <input
          className="ui-input"
          maxLength={16}
          placeholder={wordsFor(action.icon, false)}
          value={tile.icon ?? ''}
          onChange={({ target }) => onChange({ icon: target.value || null })}
        />
      </Field>
      <Field
        label={t('Image')}
        hint={t('Upload a PNG/SVG to replace the icon (≤{limit}).', { limit: byteSize(MOST_BYTES) })}
      >
        <ImagePicker value={tile.image} onChange={chooseImage} />
      </Field>
      <Field label={t('Label placement')} hint={t('Per-tile override of the global setting.')}>
        <SegmentedControl
          value={tile.labelPlacement ?? 'global'}
          onChange={value => onChange({ labelPlacement: value === 'global' ? null : value })}
          options={[
            { value: 'global', label: t('Use global') },
            { value: 'bottom', label: t('Bottom') },
            { value: 'hidden', label: t('Hidden') },
          ]}
        />
      </Field>
      <Field label={t('Category')} hint={t('Move this tile to another group.')}>
        <SelectMenu
          size="md"
          value={home?.id}
          onChange={onMove}
          options={categories.map(({ id, name }) => ({ value: id, label: t(name) }))}
        />
      </Field>
    </div>
  );
}
