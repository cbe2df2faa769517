/**
 * Measures now and with every font that arrives, but only while somebody looks: once a hidden page is measured, it keeps
 * every element that is removed from it until it is seen again, which may take hours. Answers what ends it.
 */
export function keepMeasured(measure: () => void): () => void {
  const look = () => {
    if (!document.hidden) measure();
  };
  look();
  const listeners = new AbortController();
  const { signal } = listeners;
  document.fonts.addEventListener('loadingdone', look, { signal });
  document.addEventListener('visibilitychange', look, { signal });
  return () => listeners.abort();
}
