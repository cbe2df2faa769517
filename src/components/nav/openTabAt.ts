import { openTab } from '../../services/pageEvents.ts';
import { pause } from '../../services/pause.ts';
import { unfoldCard } from '../controls/index.ts';
import { scrollToAnchor } from '../widgets/goThere.ts';

/** What stands above it may still be loading, and would push it away. */
const SETTLE_MS = 400;

/** Opens a page at one of its cards, however long the page takes to load. Whoever presses something has moved on. */
export function openTabAt(tab: string, id: string) {
  const given = new AbortController();
  const { signal } = given;
  const observer = new MutationObserver(look);
  signal.addEventListener('abort', () => observer.disconnect());

  function look() {
    const place = document.getElementById(id);
    if (!place?.offsetHeight) return;
    observer.disconnect();
    unfoldCard(place.querySelector('.ui-card'));
    void pause(SETTLE_MS).then(() => {
      if (!signal.aborted) void scrollToAnchor(id);
      given.abort();
    });
  }
  openTab(tab);
  for (const press of ['pointerdown', 'keydown', 'wheel'] as const) {
    window.addEventListener(press, () => given.abort(), { signal, capture: true });
  }
  observer.observe(document.body, { childList: true, subtree: true });
  look();
}
