import { useEffect, useState } from 'react';
import { keepJson, recallJson } from '../../../services/stored.ts';
import { useLatest } from '../../../services/useLatest.ts';
import type { RelayState } from '../state/useRelay.ts';
import { originOf, readOrigin } from './clipInUse.ts';

const REMEMBERED = 'sendaro.brbOrigin';

/** A clip that the relay has, and still makes its own of. */
interface Sent {
  of: string;
  name: string;
  /** When the one before it was made. */
  before: number;
}

/** Told once the relay has made a clip of a file, or can't: `error` is empty when it is in use. */
export type OnSettled = (of: string, error: string) => void;

/** Sends clips to the relay and follows what becomes of them: one is in use only once the relay has taken it over. */
export function useClipInUse({ status, upload, uploadClip }: RelayState, onSettled: OnSettled) {
  const [origin, setOrigin] = useState(() => readOrigin(recallJson(REMEMBERED)));
  const [sent, setSent] = useState<Sent | null>(null);
  const settle = useLatest(onSettled);
  const brb = status?.brb;

  useEffect(() => {
    if (!sent || !brb || brb.job?.state === 'converting') return;
    if (brb.job?.state === 'error') {
      setSent(null);
      settle.current(sent.of, brb.job.error);
      return;
    }
    // An older cloud doesn't say when it was made.
    const isNew = brb.at ? brb.at !== sent.before : brb.name === sent.name;
    if (!brb.ready || !isNew) return;
    const next = originOf(sent.of, brb);
    keepJson(REMEMBERED, next);
    setOrigin(next);
    setSent(null);
    settle.current(sent.of, '');
  }, [sent, brb]);

  return {
    origin,
    /** The file that is on its way into use. */
    next: upload?.state === 'uploading' ? upload.name : (sent?.name ?? ''),
    /** Answers whether the relay took the file; what it makes of it is told later. */
    async use(file: File, of: string) {
      const before = brb?.at ?? 0;
      const isTaken = await uploadClip(file);
      if (isTaken) setSent({ of, name: file.name, before });
      return isTaken;
    },
  };
}
export type ClipInUse = ReturnType<typeof useClipInUse>;
