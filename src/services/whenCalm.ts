const CALM_MS = 250;
/** Some pages never rest. */
const PATIENCE_MS = 2000;

/**
 * For what a screen reader is told of a new page: while hundreds of buttons come and go, it passes over the words.
 * Answers what calls it off.
 */
export function whenCalm(tell: () => void) {
  const end = () => {
    stop();
    tell();
  };
  let calm = setTimeout(end, CALM_MS);
  const patience = setTimeout(end, PATIENCE_MS);
  const watcher = new MutationObserver(() => {
    clearTimeout(calm);
    calm = setTimeout(end, CALM_MS);
  });
  watcher.observe(document.querySelector('main') ?? document.body, { childList: true, subtree: true });
  function stop() {
    watcher.disconnect();
    clearTimeout(calm);
    clearTimeout(patience);
  }
  return stop;
}
