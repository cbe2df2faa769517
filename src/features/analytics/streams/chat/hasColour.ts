/**
 * Finds out whether a text is drawn in colour here by painting it on a small canvas that is never
 * put on the page, then looking for a pixel whose red, green and blue differ. `known` keeps each
 * answer, so a text is painted only once.
 */
const SIZE = 24;
const known = new Map<string, boolean>();

function paint(text: string) {
  const canvas = document.createElement('canvas');
  canvas.width = SIZE;
  canvas.height = SIZE;
  const ink = canvas.getContext('2d', { willReadFrequently: true });
  // Without a context nothing can be measured, and the text counts as coloured, so it isn't
  // filtered out.
  if (!ink) return true;
  ink.textBaseline = 'top';
  ink.font = "20px 'Segoe UI Emoji', sans-serif";
  ink.fillText(text, 0, 0);
  const { data } = ink.getImageData(0, 0, SIZE, SIZE);
  for (let at = 0; at < data.length; at += 4) {
    const [red, green, blue, alpha] = data.subarray(at, at + 4);
    // Black and grey have three equal parts; fully transparent pixels are passed over.
    if (alpha && (red !== green || green !== blue)) return true;
  }
  return false;
}

/** Whether this computer draws it as a picture: words and plain signs come out black. */
export function hasColour(text: string) {
  const isColour = known.get(text) ?? paint(text);
  known.set(text, isColour);
  return isColour;
}
