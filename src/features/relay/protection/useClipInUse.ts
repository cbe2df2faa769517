import { useEffect, useState } from 'react';
import type { BrbStatus } from '#shared/contract/brbClips.ts';
import { isObject, isText } from '#shared/settings/rules.ts';
import { keepJson, recallJson, windowMemory } from '../../../services/stored.ts';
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
  /** When the last one failed. */
  failedBefore: number;
}

/** 0 while none has. */
const failedAt = (brb: BrbStatus | undefined) => (brb?.job?.state === 'error' && brb.job.at) || 0;

const recallSent = (place: string): Sent | null => {
  const saved = windowMemory.recallJson(place);
  return isObject(saved) && isText(saved.of) && isText(saved.name) ? (saved as unknown as Sent) : null;
};
/** Making a clip takes a while: the page that sent it may be gone by then. */
function keepSent(place: string, sent: Sent | null) {
  windowMemory.keepJson(place, sent);
  return sent;
}

/** Told once the relay has made a clip of a file, or can't: `error` is empty when it is in use. */
export type OnSettled = (of: string, error: string) => void;

/** Sends clips to the relay and follows what becomes of them: one is in use only once the relay has taken it over. */
export function useClipInUse({ status, upload, uploadClip, where }: RelayState, onSettled: OnSettled) {
  const place = `sendaro.brbSent.${where}`;
  const [origin, setOrigin] = useState(() => readOrigin(recallJson(REMEMBERED)));
  const [sent, setSent] = useState(() => recallSent(place));
  const settle = useLatest(onSettled);
  const brb = status?.brb;

  useEffect(() => {
    if (!sent || !brb || brb.job?.state === 'converting') return;
    if (brb.job?.state === 'error') {
      // News of the last one, which came late.
      if (brb.job.at && brb.job.at === sent.failedBefore) return;
      setSent(keepSent(place, null));
      settle.current(sent.of, brb.job.error);
      return;
    }
    // An older cloud doesn't say when it was made.
    const isNew = brb.at ? brb.at !== sent.before : brb.name === sent.name;
    if (!brb.ready || !isNew) return;
    const next = originOf(sent.of, brb);
    keepJson(REMEMBERED, next);
    setOrigin(next);
    setSent(keepSent(place, null));
    settle.current(sent.of, '');
  }, [sent, brb, place]);

  return {
    origin,
    /** The file that is on its way into use. */
    next: upload?.state === 'uploading' ? upload.name : (sent?.name ?? ''),
    /** Answers whether the relay took the file; what it makes of it is told later. */
    async use(file: File, of: string) {
      const before = brb?.at ?? 0;
      const failedBefore = failedAt(brb);
      const isTaken = await uploadClip(file);
      if (isTaken) setSent(keepSent(place, { of, name: file.name, before, failedBefore }));
      return isTaken;
    },
  };
}
export type ClipInUse = ReturnType<typeof useClipInUse>;
