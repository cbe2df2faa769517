import { t } from '../../../i18n/index.ts';
import { apiRead, apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { changeWriting, NO_UPLOAD, type Upload, type Writing } from './writing.ts';

const LOOK_MS = 2000;

/** A video on its way from this PC into the streamer's storage. */
export function useUpload({ opened, upload }: Writing) {
  const { jobId, state } = upload;
  // The system's dialog may stay open for longer than the post.
  const set = (next: Upload) => changeWriting(({ opened: now }) => (now === opened ? { upload: next } : {}));

  async function look() {
    // A job that the app has forgotten, or an app that doesn't answer: the next look may know more.
    const now = await apiRead('GET /api/video-scheduler/upload/progress/:jobId', {
      params: { jobId },
    }).catch(() => null);
    if (!now || !('status' in now)) return;
    const { status, progress, url, error } = now;
    changeWriting(({ post, upload: before }) => {
      // It was removed meanwhile, or another post stands there.
      if (before.jobId !== jobId || before.state !== 'uploading') return {};
      return {
        upload: {
          ...before,
          state: status,
          percent: progress,
          error: status === 'error' ? error || t('Upload failed') : '',
        },
        post: url ? { ...post, videoUrl: url, videoPath: null } : post,
      };
    });
  }
  usePoll(look, state === 'uploading' ? LOOK_MS : null);

  return {
    upload,
    /** The app opens the dialog: no page learns where a file lies. */
    async choose() {
      try {
        const started = await apiRequest('POST /api/video-scheduler/upload/pick', {});
        if ('canceled' in started) return;
        const { fileName: name, fileSize: size } = started;
        set({ ...NO_UPLOAD, state: 'uploading', name, size, jobId: started.jobId });
      } catch (error) {
        set({ ...NO_UPLOAD, state: 'error', error: (error as Error).message || t('Upload failed') });
      }
    },
    /** What is under way goes on, and nobody waits for it. */
    reset: () => set(NO_UPLOAD),
  };
}
export type UploadControl = ReturnType<typeof useUpload>;
