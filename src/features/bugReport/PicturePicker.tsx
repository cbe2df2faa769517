/*
 * Draws the field where pictures join a report: previews with remove buttons, a file chooser, an
 * optional screenshot button and an area to drop files on. It holds no pictures itself. The list
 * and its limit come in with the usePictures result, and files from the chooser or a drop go out
 * through onFiles. Its own state is just whether something is being dragged over the area.
 */
import { Camera, ImagePlus, X } from 'lucide-react';
import { type DragEvent, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { MAX_PICTURES, PICTURE_TYPES, type usePictures } from './usePictures.ts';

interface PicturePickerProps {
  pictures: ReturnType<typeof usePictures>;
  /**
   * While set, both add buttons are disabled and the previews lose their remove buttons.
   */
  isBusy: boolean;
  /**
   * Changes just the label of the screenshot button; what disables it is isBusy or a full list.
   */
  isTaking: boolean;
  onFiles: (files: readonly File[]) => void;
  /** Where there is an app to take a picture of. */
  onScreenshot?: () => void;
}

export function PicturePicker({ pictures, isBusy, isTaking, onFiles, onScreenshot }: PicturePickerProps) {
  const [isOver, setOver] = useState(false);
  // The file input is hidden, so the visible button opens it by a click through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const isLocked = isBusy || pictures.isFull;

  const room = {
    onDragOver(event: DragEvent) {
      // Without this the browser refuses the drop, and onDrop would not run.
      event.preventDefault();
      setOver(true);
    },
    onDragLeave(event: DragEvent) {
      // This also fires when the pointer moves between children. relatedTarget is what it enters:
      // if that is still inside, the highlight stays; if it is outside or null, the highlight
      // goes.
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
    },
    onDrop(event: DragEvent) {
      // Keeps the browser from opening the dropped file in place of the page.
      event.preventDefault();
      setOver(false);
      onFiles([...event.dataTransfer.files]);
    },
  };

  return (
    <fieldset className="sd-field">
      <legend className="ui-label">{t('Pictures (optional)')}</legend>
      <div {...room} className="sd-well sd-stack bug-pictures" data-over={isOver || undefined}>
        <ul>
          {pictures.pictures.map(({ key, name, url }) => (
            <li key={key}>
              <img src={url} alt={name} />
              {!isBusy && (
                <button
                  type="button"
                  title={t('Remove')}
                  aria-label={t('Remove {name}', { name })}
                  onClick={() => pictures.remove(key)}
                >
                  <X size={12} aria-hidden="true" />
                </button>
              )}
            </li>
          ))}
        </ul>
        <div className="sd-line">
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            disabled={isLocked}
            onClick={() => chooser.current?.click()}
          >
            <ImagePlus size={14} aria-hidden="true" />
            {t('Add pictures')}
          </button>
          {onScreenshot && (
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              disabled={isLocked}
              onClick={onScreenshot}
            >
              <Camera size={14} aria-hidden="true" />
              {isTaking ? t('Taking it…') : t('Screenshot of the app')}
            </button>
          )}
          <input
            ref={chooser}
            type="file"
            accept={PICTURE_TYPES.join()}
            multiple
            hidden
            onChange={({ target }) => {
              // Copied into an array before the reset below empties the selection.
              onFiles([...(target.files ?? [])]);
              // The same file, chosen again, would be no change to the browser.
              target.value = '';
            }}
          />
        </div>
        <p className="sd-hint">
          {pictures.isFull
            ? t("That's the most ({max}).", { max: MAX_PICTURES })
            : t('Or drop them here, or paste a screenshot (Ctrl+V). Up to {max}.', { max: MAX_PICTURES })}
        </p>
      </div>
    </fieldset>
  );
}
