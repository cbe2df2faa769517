import { useLayoutEffect, useRef } from 'react';

/** Begins at the top of the page again when something else is shown there. The ref belongs to any part of the page. */
export function useTop(shown: unknown) {
  const part = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says when.
  useLayoutEffect(() => void part.current?.closest('main')?.scrollTo(0, 0), [shown]);
  return part;
}
