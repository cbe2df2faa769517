/*
 * Lets the user choose, replace or remove a thumbnail. A chosen file is checked for type and size,
 * turned into an address by thumbnailOf and handed to onChange; failures end in a toast and leave
 * the value alone.
 */
import { ImagePlus, X } from 'lucide-react';
import { Field, IconButton, useFileChooser } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { thumbnailOf } from './thumbnails.ts';

/**
 * In bytes, 8388608. A file of exactly this size still passes.
 */
const LARGEST_FILE = 8 * 1024 * 1024;

interface ThumbnailPickerProps {
  label?: string;
  /**
   * Null, undefined and '' all count as having no picture of its own.
   */
  value: string | null | undefined;
  /** Shown while there is none of its own. */
  inherited?: string | null;
  /**
   * Null means the picture was removed, after which an inherited one shows again.
   */
  onChange: (address: string | null) => void;
}

export function ThumbnailPicker({
  label = t('Thumbnail'),
  value,
  inherited,
  onChange,
}: ThumbnailPickerProps) {
  // A large picture takes a while, in which the streamer goes on typing.
  const latest = useLatest(onChange);
  const { open, input } = useFileChooser('image/*', async file => {
    if (!file.type.startsWith('image/')) {
      return toast.error(t('"{name}" is not an image.', { name: file.name }));
    }
    if (file.size > LARGEST_FILE) return toast.error(t('The thumbnail must be under 8 MB.'));
    try {
      const address = await thumbnailOf(file);
      // Calls the onChange of the newest render. The one from when the file was chosen could merge
      // into an older post and undo what was typed meanwhile.
      latest.current(address);
    } catch {
      toast.error(t("Couldn't read that picture. Try another one."));
    }
  });
  return (
    <Field label={label}>
      <div className="scheduler-thumbnail">
        {value || inherited ? (
          <>
            <img src={value || inherited || ''} alt={t('Thumbnail')} />
            {value ? (
              <IconButton small icon={X} title={t('Remove image')} onClick={() => onChange(null)} />
            ) : (
              <IconButton small icon={ImagePlus} title={t('Upload image')} onClick={open} />
            )}
          </>
        ) : (
          <button type="button" onClick={open}>
            <ImagePlus size={18} aria-hidden="true" />
            {t('Upload image')}
          </button>
        )}
        {input}
      </div>
    </Field>
  );
}
