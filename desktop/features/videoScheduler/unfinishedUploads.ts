/*
 * Keeps a list on disk of uploads in parts that have begun but not ended. The storage reports to
 * the log from logFor, which saves each change, and at the next start takeBack goes through what
 * the file still held.
 */
import { isObject, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { OpenUpload, R2, R2Account, UploadLog } from '../../connectors/r2.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';

type Place = Pick<R2Account, 'accountId' | 'bucketName'>;
type Unfinished = OpenUpload & Place;

/**
 * Gives a list of one or none, so that flatMap drops entries without an id.
 */
const read = (found: unknown): Unfinished[] => {
  const textOf = (name: string) => toText(own(found, name));
  const upload = {
    accountId: textOf('accountId'),
    bucketName: textOf('bucketName'),
    key: textOf('key'),
    id: textOf('id'),
  };
  return isObject(found) && upload.id ? [upload] : [];
};

/** Uploads in parts that were cut off, by a quit or a lost line: their parts lie in the bucket and cost money. */
export function createUnfinishedUploads({ keeper }: { keeper: Keeper }) {
  const file = keeper.file({
    name: 'video-scheduler/unfinished-uploads.json',
    area: 'video-scheduler',
    holds: 'list',
    // Read anew at each save, because `uploads` is replaced when an upload ends. It must not run
    // before the next statement has set it.
    content: () => uploads,
  });
  let uploads: Unfinished[] = itemsOf(file.load()).flatMap(read);
  // A copy, so that uploads begun in this run are never taken back while they are under way.
  const left = [...uploads];

  const logFor = ({ accountId, bucketName }: Place): UploadLog => ({
    begun(upload) {
      uploads.push({ accountId, bucketName, ...upload });
      // Written before the upload goes on, or a sudden quit would leave parts that no list knows.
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
        // Entries of another account or bucket stay listed until that one is in use.
        if (upload.accountId !== accountId || upload.bucketName !== bucketName) continue;
        await guard('video-scheduler', 'taking an unfinished upload back', () => storage.takeBack(upload));
      }
    },
  };
}
