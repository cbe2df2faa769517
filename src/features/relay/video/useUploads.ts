/*
 * Uploads files one at a time and keeps a row for each from its turn on. A finished row goes away
 * and the relay is reloaded; a failed one stays with its message until `drop` is called, and the
 * next file still gets its turn.
 */
import { useState } from 'react';
import type { RelayState } from '../state/useRelay.ts';
import { uploadVideo } from './upload.ts';

export interface Upload {
  key: string;
  name: string;
  progress: number;
  /** Why it failed; "" while it goes on. */
  error: string;
}

/** Files on their way to the cloud, one after the other. */
export function useUploads({ reload }: RelayState) {
  const [uploads, setUploads] = useState<readonly Upload[]>([]);
  // Works on the latest list, since one `add` lives through many renders and would otherwise write
  // back an old one.
  const change = (key: string, patch: Partial<Upload>) =>
    setUploads(list => list.map(one => (one.key === key ? { ...one, ...patch } : one)));
  const drop = (key: string) => setUploads(list => list.filter(one => one.key !== key));

  return {
    uploads,
    drop,
    async add(files: readonly File[]) {
      for (const file of files) {
        const key = `${file.name} ${file.size} ${Date.now()}`;
        setUploads(list => [...list, { key, name: file.name, progress: 0, error: '' }]);
        try {
          await uploadVideo(file, progress => change(key, { progress }));
          drop(key);
          await reload();
        } catch (error) {
          change(key, { error: (error as Error).message });
        }
      }
    },
  };
}
export type Uploads = ReturnType<typeof useUploads>;
