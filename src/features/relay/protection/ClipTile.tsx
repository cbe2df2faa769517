/*
 * Draws one clip of the streamer's list as a tile: a large button with the picture, a way to
 * remove the clip, its name and one line of state. All but the remove question comes in through
 * props, and each click goes back out through a callback, so the parent decides what using,
 * telling or removing means. A failed clip turns the large button from using the clip into telling
 * why it failed.
 */
import { CircleAlert, X } from 'lucide-react';
import { useState } from 'react';
import type { BrbClipView } from '#shared/contract/brbClips.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { ClipThumb } from './ClipThumb.tsx';
import { clipAddress } from './useClips.ts';

interface ClipTileProps {
  clip: BrbClipView;
  isCurrent: boolean;
  /** When viewers get the current one. */
  shown: string;
  isSending: boolean;
  /** Its failure is the one that is told. */
  isTold: boolean;
  /** Why it can't be used now, or "". */
  blocked: string;
  onUse: () => void;
  onTell: () => void;
  onRemove: () => void;
}

/**
 * Decimal megabytes with a floor of 0.1, so that a small image never reads as 0 MB: 40,000 bytes
 * would be 0.04 and shows as 0.1, 2,560,000 bytes show as 2.6.
 */
const sizeText = (bytes: number) =>
  t('{mb} MB', { mb: formatNumber(Math.max(0.1, bytes / 1_000_000), { maximumFractionDigits: 1 }) });

export function ClipTile(props: ClipTileProps) {
  const { clip, isCurrent, shown, isSending, isTold, blocked, onUse, onTell, onRemove } = props;
  const { id, name, size, image, failed } = clip;
  const [isAsking, setAsking] = useState(false);
  // A failed clip isn't usable, yet its button stays enabled, even while `blocked` is set, because
  // the click then calls `onTell`.
  const isUsable = !failed && !isCurrent && !blocked;

  // Also the button's accessible name, so the reason in `blocked` reaches screen readers too.
  const title = failed
    ? t("Why couldn't it be used?")
    : isCurrent
      ? t('This is your BRB screen now')
      : blocked || t('Use {name}', { name });
  // The first match wins: a current clip that is being sent again reads "Sending…", and the size
  // shows only when nothing else is to be said.
  const state = failed
    ? { text: t("Couldn't use this file"), tone: 'danger' }
    : isSending
      ? { text: t('Sending…'), tone: 'warning' }
      : isCurrent
        ? { text: shown, tone: 'accent' }
        : { text: sizeText(size), tone: 'muted' };
  return (
    <li className="brb-tile" data-current={isCurrent || undefined} data-told={isTold || undefined}>
      <button
        type="button"
        className="brb-tile-face"
        title={title}
        aria-label={failed ? `${name}: ${title}` : title}
        disabled={!failed && !isUsable}
        onClick={failed ? onTell : onUse}
      >
        <ClipThumb address={clipAddress(id)} isImage={image} />
        {failed ? (
          <span className="brb-failed">
            <CircleAlert size={20} aria-hidden="true" />
          </span>
        ) : (
          isUsable && <span className="brb-use">{t('Use this')}</span>
        )}
      </button>
      {isAsking ? (
        <div className="brb-question">
          <span>{t('Remove it?')}</span>
          <span>
            <button
              type="button"
              className="ui-btn-danger ui-btn-sm"
              // biome-ignore lint/a11y/noAutofocus: the button that had the focus is gone.
              autoFocus
              onClick={() => {
                // Closes the question first: if the removal fails and the tile stays, it is back
                // to its usual look.
                setAsking(false);
                onRemove();
              }}
            >
              {t('Remove')}
            </button>
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setAsking(false)}>
              {t('Keep')}
            </button>
          </span>
        </div>
      ) : (
        !isCurrent && (
          <button
            type="button"
            className="brb-remove"
            title={t('Remove from your clips')}
            aria-label={t('Remove {name} from your clips', { name })}
            onClick={() => setAsking(true)}
          >
            <X size={14} aria-hidden="true" />
          </button>
        )
      )}
      <b title={name}>{name}</b>
      <span className="relay-tone" data-tone={state.tone}>
        {state.text}
      </span>
    </li>
  );
}
