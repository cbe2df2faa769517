import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { UploadJob } from '#shared/contract/videoScheduler.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { R2 } from '../../connectors/r2.ts';
import { messageOf } from '../../lib/messageOf.ts';

const TYPES = new Map([
  ['.mp4', 'video/mp4'],
  ['.mov', 'video/quicktime'],
  ['.avi', 'video/x-msvideo'],
  ['.mkv', 'video/x-matroska'],
  ['.webm', 'video/webm'],
]);
export const UPLOAD_KINDS = [...TYPES.keys()].map(ending => ending.slice(1));

const BROKE_OFF = msg('The upload broke off. Check your internet connection, then try again.');
const NO_FILE = msg('The video was moved or deleted while it went up. Pick it again.');
const NO_ROOM = msg('Your PC is out of disk space. Free some up, then try again.');

function whyNot(error: unknown) {
  const code = own(error, 'code');
  if (code === 'ENOENT') return NO_FILE;
  return code === 'ENOSPC' ? NO_ROOM : toText(own(error, 'reason')) || BROKE_OFF;
}

/** Videos on their way into the streamer's storage. What is under way ends with the app. */
export function createUploads({ t }: { t: Translate }) {
  const jobs = new Map<string, UploadJob>();
  /** The videos' addresses once they are up; null where they never will be. */
  const endings = new Map<string, Promise<string | null>>();
  /** By post, the upload that it waits for. */
  const awaited = new Map<string, string>();

  return {
    get: (id: string) => jobs.get(id),
    forget: (id: string) => jobs.delete(id),

    /** Answers at once. Everyone can see what lies there, so nothing but a video goes up. */
    async start(r2: Pick<R2, 'upload'>, path: string, fileName = basename(path)) {
      const found = await stat(path).catch(() => null);
      if (!found?.isFile()) throw new Error(msg('File not found on disk'));
      const type = TYPES.get(extname(path).toLowerCase());
      if (!type) throw new Error(msg('Pick a video (MP4, MOV, MKV, WebM or AVI).'));

      const id = randomUUID();
      const fileSize = found.size;
      const job: UploadJob = {
        status: 'uploading',
        progress: 0,
        url: null,
        key: null,
        error: null,
        fileName,
        fileSize,
      };
      jobs.set(id, job);
      const key = `videos/${Date.now()}-${fileName.replace(/[^A-Za-z0-9._-]/g, '_')}`;
      const tell = (progress: number) => {
        job.progress = progress;
      };
      const ending = r2.upload(path, key, type, tell).then(
        url => {
          Object.assign(job, { status: 'done', progress: 100, url, key });
          return url;
        },
        error => {
          Object.assign(job, { status: 'error', error: t(whyNot(error)) });
          console.warn('[video-scheduler upload]', id, messageOf(error));
          return null;
        },
      );
      endings.set(id, ending);
      return { jobId: id, fileName, fileSize };
    },

    /** A post was saved. `putVideo` is called once the video is up, unless it is saved without that before. */
    async follow(post: string, jobId: string, putVideo: (url: string) => Promise<unknown>) {
      awaited.set(post, jobId);
      const url = await endings.get(jobId);
      if (awaited.get(post) !== jobId) return;
      awaited.delete(post);
      if (url) await putVideo(url);
    },
  };
}
export type Uploads = ReturnType<typeof createUploads>;
