import { join } from 'node:path';
import { isObject, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { OpenUpload, R2, R2Account, UploadLog } from '../../connectors/r2.ts';
import { readJson } from '../../lib/files.ts';
import { guard } from '../../lib/guard.ts';
import { createSavedFile } from '../../lib/savedFile.ts';

type Place = Pick<R2Account, 'accountId' | 'bucketName'>;
type Unfinished = OpenUpload & Place;

const read = (found: unknown): Unfinished[] => {
  const textOf = (name: string) => toText(own(found, name));
  const upload = {
    ...{ accountId: textOf('accountId'), bucketName: textOf('bucketName') },
    ...{ key: textOf('key'), id: textOf('id') },
  };
  return isObject(found) && upload.id ? [upload] : [];
};

/** Uploads in parts that were cut off, by a quit or a lost line: their parts lie in the bucket and cost money. */
export function createUnfinishedUploads({ folder }: { folder: string }) {
  const path = join(folder, 'unfinished-uploads.json');
  let uploads = itemsOf(readJson(path, 'video-scheduler')).flatMap(read);
  const left = [...uploads];
  const file = createSavedFile({ path, area: 'video-scheduler', delayMs: 0, content: () => uploads });

  const logFor = ({ accountId, bucketName }: Place): UploadLog => ({
    begun(upload) {
      uploads.push({ accountId, bucketName, ...upload });
      file.saveAtOnce();
    },
    ended({ id }) {
      const others = uploads.filter(upload => upload.id !== id);
      if (others.length === uploads.length) return;
      uploads = others;
      file.saveAtOnce();
    },
  });

  return {
    logFor,
    /** What an earlier run left there. */
    async takeBack({ accountId, bucketName }: Place, storage: Pick<R2, 'takeBack'>) {
      for (const upload of left) {
        if (upload.accountId !== accountId || upload.bucketName !== bucketName) continue;
        await guard('video-scheduler', 'taking an unfinished upload back', () => storage.takeBack(upload));
      }
    },
  };
}
