import { IconButton } from '../../../components/controls/index.ts';
import './composer.css';
import { Paperclip, X } from 'lucide-react';
import { useRef } from 'react';
import { t } from '../../../i18n/index.ts';
import { formatFileSize } from '../messages/times.ts';
import { type Composer, MAX_FILE_MB } from './useComposer.ts';

export const AttachedFiles = ({ chips, remove }: Pick<Composer, 'chips' | 'remove'>) =>
  chips.length > 0 && (
    <ul className="help-files" aria-label={t('Attached files')}>
      {chips.map(({ key, name, bytes, file }) => (
        <li key={key}>
          <Paperclip size={12} aria-hidden="true" />
          <b translate="no">{name}</b>
          <span>{file ? formatFileSize(bytes) : t('Uploading…')}</span>
          <button type="button" aria-label={t('Remove {name}', { name })} onClick={() => remove(key)}>
            <X size={12} aria-hidden="true" />
          </button>
        </li>
      ))}
    </ul>
  );

export function AttachButton({ attachFiles, isFull }: Pick<Composer, 'attachFiles' | 'isFull'>) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <IconButton
        ariaLabel={t('Attach pictures, videos or files')}
        title={t('Attach pictures, videos or files (drop or paste them too), up to {max} MB each', {
          max: MAX_FILE_MB,
        })}
        disabled={isFull}
        onClick={() => chooser.current?.click()}
        icon={Paperclip}
        iconSize={16}
      />
      <input
        ref={chooser}
        type="file"
        multiple
        hidden
        onChange={({ target }) => {
          attachFiles([...(target.files ?? [])]);
          // The same file, chosen again, would be no change to the browser.
          target.value = '';
        }}
      />
    </>
  );
}
