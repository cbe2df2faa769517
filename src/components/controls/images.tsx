import { ImageIcon, X } from 'lucide-react';
import { type CSSProperties, type ReactEventHandler, useContext, useRef } from 'react';
import { byteSize } from '../../i18n/byteSize.ts';
import { t } from '../../i18n/index.ts';
import { readAsAddress } from '../../services/fileAddresses.ts';
import { toast } from '../../services/toast.ts';
import { FieldLabelContext } from './fieldLabel.tsx';
import { useFileChooser } from './fileChooser.tsx';
import { IconButton } from './IconButton.tsx';

/** Each goes to the app in one save, which takes 10 MB of text: three bytes take four letters there. */
const MOST_BYTES = 7 * 1024 * 1024;

/** The system's file chooser for pictures: `opener` belongs to the button that opens it, `input` is drawn beside. */
function usePictureChooser(onChange: (address: string) => void) {
  const button = useRef<HTMLButtonElement>(null);
  const field = useContext(FieldLabelContext);

  const { open, input } = useFileChooser('image/*', async file => {
    if (file.size > MOST_BYTES)
      return toast.error(
        t('That picture is too large. The limit is {limit}.', { limit: byteSize(MOST_BYTES) }),
      );
    try {
      const address = await readAsAddress(file);
      // Some kinds no browser shows, such as photos of an iPhone.
      await Object.assign(new Image(), { src: address }).decode();
      onChange(address);
    } catch {
      toast.error(t("Couldn't read that picture. Try another one."));
    }
  });

  return {
    opener: { ref: button, 'aria-describedby': field, onClick: open },
    input,
    remove() {
      onChange('');
      // The button that was pressed goes with the picture.
      button.current?.focus();
    },
  };
}

const hide: ReactEventHandler<HTMLImageElement> = ({ currentTarget }) => {
  currentTarget.hidden = true;
};

/** One that fails leaves no hole. Keyed by its address, so that the next one shows again. */
export const Picture = ({ src, ...look }: { src: string; className?: string; style?: CSSProperties }) => (
  <img key={src} {...look} src={src} alt="" referrerPolicy="no-referrer" onError={hide} />
);

interface ImagePickerProps {
  /** Address of the picture, usually its data; the empty text is no picture. */
  value: string | null | undefined;
  onChange: (address: string) => void;
}

export function ImagePicker({ value, onChange }: ImagePickerProps) {
  const { opener, input, remove } = usePictureChooser(onChange);
  return (
    <span className="sd-image">
      <span className="sd-image-tile">
        {value ? <Picture src={value} /> : <ImageIcon size={14} aria-hidden="true" />}
      </span>
      <button type="button" className="ui-btn-secondary ui-btn-sm" {...opener}>
        {value ? t('Change') : t('Choose')}
      </button>
      {value && <IconButton small icon={X} title={t('Remove image')} onClick={remove} />}
      {input}
    </span>
  );
}

interface ImageButtonPickerProps extends ImagePickerProps {
  size?: number;
  title?: string;
}

export function ImageButtonPicker({ value, onChange, size = 28, title }: ImageButtonPickerProps) {
  const { opener, input, remove } = usePictureChooser(onChange);
  const label = value ? t('Click to replace image') : title || t('Set image');
  return (
    <span className="sd-image-button" style={{ width: size, height: size }}>
      <button
        type="button"
        className="sd-image-tile"
        data-empty={!value || undefined}
        title={label}
        aria-label={label}
        {...opener}
      >
        {value ? <Picture src={value} /> : <ImageIcon size={size / 2} aria-hidden="true" />}
      </button>
      {value && (
        <button
          type="button"
          className="sd-image-remove"
          title={t('Remove image')}
          aria-label={t('Remove image')}
          onClick={remove}
        >
          <X size={10} strokeWidth={3} aria-hidden="true" />
        </button>
      )}
      {input}
    </span>
  );
}
