// Each start of the main process makes its windows anew: they go back to where they stood.
const key = `place:${location.search}`;

function place() {
  const { screenX, screenY, outerWidth, outerHeight } = window;
  return [screenX, screenY, outerWidth, outerHeight];
}

// A browser source in OBS has no place, and a tab keeps its own.
if (navigator.userAgent.includes('Electron/')) {
  const kept = JSON.parse(localStorage.getItem(key) ?? 'null');
  if (kept) {
    moveTo(kept[0], kept[1]);
    resizeTo(kept[2], kept[3]);
  }
  // Nothing tells of a window that is moved.
  setInterval(() => {
    if (!document.hidden) localStorage.setItem(key, JSON.stringify(place()));
  }, 500);
}
