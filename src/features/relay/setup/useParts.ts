import { useEffect, useState } from 'react';
import { windowMemory } from '../../../services/stored.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { focusGuide } from './frame/index.ts';

export type Part = 1 | 2 | 3;

interface PartsProps {
  /** Where to begin; 0 goes on where the window remembers. */
  first: Part | 0;
  /** Hears of every part that is shown. */
  onPart: (part: Part) => void;
  /** Under which the window remembers the part. */
  name?: string;
  /** Of the frame that comes into view. */
  guide?: string;
}

const toPart = (kept: string | null): Part => ([1, 2, 3] as const).find(part => String(part) === kept) ?? 1;

/** The three parts in which something is connected. */
export function useParts({ first, onPart, name, guide }: PartsProps) {
  const [part, setPart] = useState<Part>(() => first || toPart(name ? windowMemory.recall(name) : null));
  const tell = useLatest(onPart);
  useEffect(() => tell.current(part), [part]);
  return [
    part,
    (next: Part) => {
      setPart(next);
      if (name) windowMemory.keep(name, String(next));
      focusGuide(guide);
    },
  ] as const;
}
