import { useEffect, useState } from 'react';
import { listen } from '../../services/pageEvents.ts';

const QUERY = 'inbox';

const viewInAddress = () => new URLSearchParams(location.search).get(QUERY);

function addressOf(view: string | null) {
  const address = new URL(location.href);
  if (view === null) address.searchParams.delete(QUERY);
  else address.searchParams.set(QUERY, view);
  return address;
}

/** What the sheet shows; null while it is closed. It stands in the address, so that a reload finds it again. */
export function useHelpView() {
  const [view, setView] = useState(viewInAddress);

  function go(next: string | null, { replace = false } = {}) {
    // Neither opening nor closing is a step that the way back leads through.
    const isStep = next !== null && !replace && viewInAddress() !== null;
    history[isStep ? 'pushState' : 'replaceState'](history.state, '', addressOf(next));
    setView(next);
  }

  useEffect(() => {
    const follow = () => setView(viewInAddress());
    addEventListener('popstate', follow);
    const stop = listen('sd-inbox', wanted => {
      const next = String(wanted || 'list');
      history.replaceState(history.state, '', addressOf(next));
      setView(next);
    });
    return () => {
      removeEventListener('popstate', follow);
      stop();
    };
  }, []);

  return { view, go };
}
export type Go = ReturnType<typeof useHelpView>['go'];
