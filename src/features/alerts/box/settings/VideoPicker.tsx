/*
 * Lets the streamer pick a video, uploads it to the app and hands the address it answers with to
 * the parent. The parent owns that address, and an empty one means no video; only the upload's
 * progress and its failures are kept here. One line under the preview tells either what went wrong
 * or what is stored, and a failure waits while an upload runs.
 */
import { useState } from 'react';
import { FailureLine, useFileChooser } from '../../../../components/controls/index.ts';
import { byteSize } from '../../../../i18n/byteSize.ts';
import { t } from '../../../../i18n/index.ts';
import { type ApiError, apiRequest } from '../../../../services/api.ts';
import { STORED_VIDEOS, videoAddress } from '../AlertVideo.tsx';

/** The app takes no larger file. */
const MOST_BYTES = 80 * 1024 * 1024;

/**
 * Statuses with a known cause are told first. Others show the error's message only if the answer
 * carried a text in its error field, and the bare status if not.
 */
function whyRefused({ status, data, message }: ApiError) {
  if (status === 0) return t('Not added: could not reach the app.');
  if (status === 404) return t('Alert videos need Sendaro restarted once to finish updating.');
  if (status === 413)
    return t('That file is too large. The limit is {limit}.', { limit: byteSize(MOST_BYTES) });
  // The data may be null or of another shape, so it is probed before its message is shown.
  const hasReason = typeof (data as { error?: unknown } | null)?.error === 'string';
  return hasReason
    ? t('Not added: {reason}.', { reason: message })
    : t('Not added: the app answered {status}.', { status });
}

interface VideoPickerProps {
  value: string;
  onChange: (address: string) => void;
}

/** A video of an alert, stored in the app. */
export function VideoPicker({ value, onChange }: VideoPickerProps) {
  const [isAdding, setAdding] = useState(false);
  // About the last try to add a file. It is separate from the address, which stays as it was when
  // a new file is refused.
  const [problem, setProblem] = useState('');
  /** The address that could not be loaded. */
  const [broken, setBroken] = useState('');

  const { open, input } = useFileChooser('video/webm,video/mp4,.webm,.mp4', async file => {
    // Checked before the upload, so a file that is too large costs no transfer. The limit itself
    // passes: 83,886,080 bytes are sent, one more is not.
    if (file.size > MOST_BYTES) {
      const sizes = { size: byteSize(file.size), limit: byteSize(MOST_BYTES) };
      return setProblem(t('That file is {size}. The limit is {limit}.', sizes));
    }
    // Without this, the message of an earlier refusal would show again after an upload that
    // worked.
    setProblem('');
    setAdding(true);
    try {
      const { url } = await apiRequest('POST /api/alert-media', {
        rawBody: file,
        headers: { 'content-type': 'application/octet-stream' },
      });
      onChange(url);
    } catch (error) {
      setProblem(whyRefused(error as ApiError));
    }
    // Reached after a success and after a caught failure alike, so the buttons are enabled again
    // either way.
    setAdding(false);
  });

  function stateOf() {
    if (isAdding) return t('Adding the video…');
    if (!value) return t('No video chosen. The pixel heart shows until one is.');
    return value.startsWith(STORED_VIDEOS) ? t('Video stored in the app.') : '';
  }

  // The broken address is compared with the present one, so choosing another video ends the
  // message without a reset. A refused upload is told before a video that can't be loaded.
  const failure =
    problem ||
    (value && broken === value && t('This video cannot be loaded. Choose it again, or check the address.'));
  // Empty for an address outside the app's own store. The line then shows the address itself,
  // marked as not to be translated.
  const state = stateOf();
  return (
    <div className="sd-list alert-video-picker">
      {value && (
        <video
          key={value}
          src={videoAddress(value)}
          autoPlay
          loop
          muted
          playsInline
          hidden={broken === value}
          onError={() => setBroken(value)}
        />
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isAdding}
          title={t('A WebM or MP4 file. WebM can have a transparent background.')}
          onClick={open}
        >
          {isAdding ? t('Adding…') : value ? t('Change video') : t('Choose video')}
        </button>
        {value && (
          <button
            type="button"
            className="ui-btn-ghost"
            disabled={isAdding}
            onClick={() => {
              // A refusal that stayed would hide the line saying that no video is chosen.
              setProblem('');
              onChange('');
            }}
          >
            {t('Remove video')}
          </button>
        )}
      </div>
      {failure && !isAdding ? (
        <FailureLine>{failure}</FailureLine>
      ) : (
        <p role="status" className="sd-hint alert-address" translate={state ? undefined : 'no'}>
          {state || value}
        </p>
      )}
      {input}
    </div>
  );
}
