import { useEffect } from 'react';
import { giveFocus } from '../../components/widgets/goThere.ts';
import { listen } from '../../services/pageEvents.ts';
import { keep, recall } from '../../services/stored.ts';
import { useLatest } from '../../services/useLatest.ts';

const ASKED = 'actions:open';

/** Shows the action that a notice is about. The page may be open already, or only about to be drawn. */
export function useAskedAction(show: (id: string) => void) {
  const newest = useLatest(show);
  useEffect(() => {
    function answer() {
      const id = recall(ASKED);
      if (!id) return;
      keep(ASKED, '');
      newest.current(id);
      requestAnimationFrame(() => {
        const row = document.querySelector('.action-row[data-open]');
        row?.scrollIntoView({ block: 'start' });
        giveFocus(row);
      });
    }
    answer();
    return listen(ASKED, answer);
  }, []);
}
