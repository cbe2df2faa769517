/*
 * Shows one of three views, picked by the upload's state: progress while a file goes up, a notice
 * with a remove button once a video is there, and otherwise a choose button above a link input.
 * The upload and the link both belong to the parent, so this code calls choose, reset and onUrl
 * and redraws from the props that come back. A storage check asked on mount decides whether the
 * choose button is offered at all.
 */
import { FileVideo, X } from 'lucide-react';
import { useEffect } from 'react';
import { verbatim } from '#shared/msg.ts';
import { IconButton, Notice, NoticeButton } from '../../../components/controls/index.ts';
import { byteSize } from '../../../i18n/byteSize.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import type { UploadControl } from './useUpload.ts';

interface VideoFieldProps extends UploadControl {
  url: string;
  onUrl: (url: string) => void;
}

/** The post's video: a file that goes up, or a link to one. */
export function VideoField({ upload, choose, reset, url, onUrl }: VideoFieldProps) {
  const { value, ask } = useAnswer(() => apiRequest('GET /api/video-scheduler/r2-config'));
  // biome-ignore lint/correctness/useExhaustiveDependencies: once.
  useEffect(() => void ask(), []);
  const { state, percent, name, size, error } = upload;
  // The size is 0 for a stored post that is reopened with its video, and then nothing is appended.
  const sized = size > 0 ? ` · ${byteSize(size)}` : '';

  // Both halves have to go: without the reset the "done" view would stay, and without the empty
  // link the post would still point at the video. Retry runs this too, so it clears the failure
  // and leaves the next choice to the user.
  function remove() {
    reset();
    onUrl('');
  }
  if (state === 'uploading') {
    return (
      <div className="scheduler-upload" role="status">
        <b>{t('Uploading…')}</b>
        <p className="sd-hint" title={name}>
          {name}
          {sized}
        </p>
        <div
          role="progressbar"
          aria-label={t('Uploading…')}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={percent}
        >
          <span style={{ '--done': `${percent}%` }} />
          {t('{pct}%', { pct: percent })}
        </div>
      </div>
    );
  }
  // A post opened with a stored video gets this state without a file name, hence the fallback
  // text.
  if (state === 'done') {
    const button = <IconButton small icon={X} title={t('Remove video')} onClick={remove} />;
    return (
      <Notice tone="success" action={button}>
        {name || t('Video ready')}
        {sized}
      </Notice>
    );
  }
  // Idle and error share this view. While there is no answer about the storage, `configured` is
  // undefined, so neither the notice nor the choose button shows, but a link can already be
  // pasted.
  return (
    <div className="sd-list">
      {value?.configured === false && (
        <Notice stack>
          <b>{t("Uploading files isn't set up yet.")}</b>
          <span>{t("Set up video storage on this page's Settings tab, or paste a video link below.")}</span>
        </Notice>
      )}
      {value?.configured && (
        <button type="button" className="scheduler-choose" onClick={choose}>
          <FileVideo size={22} aria-hidden="true" />
          {t('Choose a video file')}
        </button>
      )}
      {state === 'error' && (
        <Notice tone="attention" action={<NoticeButton onClick={remove}>{t('Retry')}</NoticeButton>}>
          {error}
        </Notice>
      )}
      <span className="scheduler-or">{t('or paste URL')}</span>
      <input
        className="ui-input"
        aria-label={t('Video link')}
        placeholder={verbatim('https://… direct video URL')}
        value={url}
        onChange={event => onUrl(event.target.value)}
      />
    </div>
  );
}
