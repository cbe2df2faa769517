import { FileDown } from 'lucide-react';
import { t } from '../../../i18n/index.ts';
import { siteApiUrl } from '../../../services/siteApi.ts';
import { formatFileSize } from './times.ts';
import type { HelpFile } from './types.ts';

/** Something that was sent along. Of sounds and videos nothing but their length is fetched until they are played. */
export function AttachmentView({ file }: { file: HelpFile }) {
  const { name, type, bytes, url } = file;
  const address = siteApiUrl(url);
  if (type.startsWith('image/')) {
    return (
      <a
        className="help-media"
        href={address}
        target="_blank"
        rel="noopener noreferrer"
        title={name}
        translate="no"
      >
        <img src={address} alt={name} loading="lazy" />
      </a>
    );
  }
  if (type.startsWith('video/')) {
    // biome-ignore lint/a11y/useMediaCaption: whoever sent it made no captions.
    return <video className="help-media" src={address} controls preload="metadata" aria-label={name} />;
  }
  if (type.startsWith('audio/')) {
    // biome-ignore lint/a11y/useMediaCaption: as above.
    return <audio src={address} controls preload="metadata" aria-label={name} />;
  }
  return (
    <a className="help-download" href={address} download={name}>
      <FileDown size={18} aria-hidden="true" />
      <span>
        <b translate="no">{name}</b>
        <span>
          {formatFileSize(bytes)} · {t('Download')}
        </span>
      </span>
    </a>
  );
}
