import { useRef, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { apiRead, apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';

const LOOK_MS = 2000;

interface Upload {
  state: 'idle' | 'uploading' | 'done' | 'error';
  percent: number;
  name: string;
  size: number;
  error: string;
}
const IDLE: Upload = { state: 'idle', percent: 0, name: '', size: 0, error: '' };

/** A video on its way from this PC into the streamer's storage. */
export function useUpload(hasVideo: boolean, onUrl: (url: string) => void) {
  const [upload, setUpload] = useState<Upload>({ ...IDLE, state: hasVideo ? 'done' : 'idle' });
  const job = useRef('');

  async function look() {
    const jobId = job.current;
    // A job that the app has forgotten, or an app that doesn't answer: the next look may know more.
    const now = await apiRead('GET /api/video-scheduler/upload/progress/:jobId', {
      params: { jobId },
    }).catch(() => null);
    if (!now || !('status' in now) || jobId !== job.current) return;
    const { status, progress, url, error } = now;
    if (status === 'error') {
      return setUpload(before => ({ ...before, state: 'error', error: error || t('Upload failed') }));
    }
    setUpload(before => ({ ...before, state: status, percent: progress }));
    if (status === 'done' && url) onUrl(url);
  }
  usePoll(look, upload.state === 'uploading' ? LOOK_MS : null);

  return {
    upload,
    /** The app opens the system's dialog: no page learns where a file lies. */
    async choose() {
      try {
        const started = await apiRequest('POST /api/video-scheduler/upload/pick', {});
        if ('canceled' in started) return;
        job.current = started.jobId;
        setUpload({ ...IDLE, state: 'uploading', name: started.fileName, size: started.fileSize });
      } catch (error) {
        setUpload({ ...IDLE, state: 'error', error: (error as Error).message || t('Upload failed') });
      }
    },
    /** What is under way goes on, and nobody waits for it. */
    reset() {
      job.current = '';
      setUpload(IDLE);
    },
  };
}
export type UploadControl = ReturnType<typeof useUpload>;
