import { type ComponentType, createContext, Suspense, use, useContext } from 'react';
import { retryChunkLoad } from '../services/chunks.ts';
import type { LoadPage } from '../services/onDemand.ts';
import { SlowNotice } from './FailureNotice.tsx';

/** How often the error boundary has put the page back. */
export const Recovery = createContext(0);

interface Try {
  outcome: { Page: ComponentType } | { error: unknown } | null;
  /** Never fails. */
  settled: Promise<void>;
}

/** Loads the page's module from now on, and anew for each recovery until it has arrived once. */
export function loadPage(load: LoadPage) {
  const tries: Try[] = [];

  function start(): Try {
    const one: Try = {
      outcome: null,
      settled: retryChunkLoad('page', load)
        .then(({ default: Page }) => {
          one.outcome = { Page };
        })
        .catch(error => {
          one.outcome = { error };
        }),
    };
    return one;
  }

  /** React may draw one recovery several times; it still loads once. */
  function tryOf(recovery: number): Try {
    tries[recovery] ??= tries.find(({ outcome }) => outcome && 'Page' in outcome) ?? start();
    return tries[recovery];
  }

  return { settled: tryOf(0).settled, tryOf };
}
export type PageLoad = ReturnType<typeof loadPage>;

/** A module that can't be had is thrown here, where the error boundary catches it. */
function Loaded({ page }: { page: PageLoad }) {
  const { outcome, settled } = page.tryOf(useContext(Recovery));
  if (!outcome) {
    use(settled);
    return null;
  }
  if ('error' in outcome) throw outcome.error;
  return <outcome.Page />;
}

export const LoadedPage = ({ page }: { page: PageLoad }) => (
  <Suspense fallback={<SlowNotice />}>
    <Loaded page={page} />
  </Suspense>
);
