import { type ComponentType, createContext, Suspense, use, useContext } from 'react';
import { retryChunkLoad } from '../services/chunks.ts';
import type { LoadPage } from '../services/onDemand.ts';
import { SlowNotice } from './FailureNotice.tsx';

/** How often the error boundary has put the page back. */
export const Recovery = createContext(0);

type Outcome = { Page: ComponentType } | { error: unknown };

/** Never fails. React reads the value of a settled one at once, instead of waiting for a promise again. */
type Try = Promise<Outcome> & { value?: Outcome };

/** Loads the page's module from now on, and anew for each recovery until it has arrived once. */
export function loadPage(load: LoadPage) {
  const tries: Try[] = [];

  function start(): Try {
    const one: Try = retryChunkLoad('page', load).then(
      ({ default: Page }) => ({ Page }),
      error => ({ error }),
    );
    one.then(value => Object.assign(one, { status: 'fulfilled', value }));
    return one;
  }

  /** React may draw one recovery several times; it still loads once. */
  function tryOf(recovery: number): Try {
    tries[recovery] ??= tries.find(({ value }) => value && 'Page' in value) ?? start();
    return tries[recovery];
  }

  return { settled: tryOf(0), tryOf };
}
export type PageLoad = ReturnType<typeof loadPage>;

/** A module that can't be had is thrown here, where the error boundary catches it. */
function Loaded({ page }: { page: PageLoad }) {
  const outcome = use(page.tryOf(useContext(Recovery)));
  if ('error' in outcome) throw outcome.error;
  return <outcome.Page />;
}

export const LoadedPage = ({ page }: { page: PageLoad }) => (
  <Suspense fallback={<SlowNotice />}>
    <Loaded page={page} />
  </Suspense>
);
