// Colours are texts: "#rrggbb", or "#rrggbbaa" where an alpha is allowed.

const HEX = /^[\da-f]+$/i;
const OPAQUE = /^#[\da-f]{6}$/i;

export const isOpaqueHex = (value: unknown): value is string =>
  typeof value === 'string' && OPAQUE.test(value);

/** Six or eight hex digits, short forms widened; null for anything else. */
function digitsOf(text: string) {
  if (!HEX.test(text)) return null;
  const wide = text.length === 3 || text.length === 4 ? text.replace(/./g, '$&$&') : text;
  return wide.length === 6 || wide.length === 8 ? wide : null;
}

/** What is no colour draws black. */
export function hexToRgba(color: string | null | undefined, alpha = 1) {
  const digits = digitsOf((color ?? '').replace('#', ''));
  if (!digits) return `rgba(0, 0, 0, ${alpha})`;
  const [red = 0, green = 0, blue = 0, own = 255] = digits
    .match(/../g)!
    .map(pair => Number.parseInt(pair, 16));
  return `rgba(${red}, ${green}, ${blue}, ${Math.min(1, Math.max(0, alpha)) * (own / 255)})`;
}

export function normalizeHexColor(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const digits = digitsOf(value.trim().replace(/^#+/, ''));
  return digits && `#${digits.toLowerCase().replace(/^(.{6})ff$/, '$1')}`;
}

export function splitHexAlpha(value: unknown) {
  const color = normalizeHexColor(value) ?? '#000000';
  const alpha = color.length > 7 ? Number.parseInt(color.slice(7), 16) / 255 : 1;
  return { color: color.slice(0, 7), alpha };
}

const TILE = 'conic-gradient(#3a3a40 25%, #18181c 0 50%, #3a3a40 0 75%, #18181c 0)';
/** Shows through a colour that has an alpha. */
export const CHECKERBOARD = `${TILE} 0 0 / 10px 10px`;

type Rgb = [red: number, green: number, blue: number];

/** Null for what isn't written with three or six digits. */
function rgbOf(color: string) {
  const digits = /^#[\da-f]{3}$/i.test(color)
    ? color.slice(1).replace(/./g, '$&$&')
    : color.replace(/^#/, '');
  if (!/^[\da-f]{6}$/i.test(digits)) return null;
  return digits.match(/../g)!.map(pair => Number.parseInt(pair, 16)) as Rgb;
}
const luminanceOf = ([red, green, blue]: Rgb) => (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255;

/** A brand's colour, lightened until it can be read on the dark ground. */
export function readableColor(color: string) {
  const rgb = rgbOf(color);
  if (!rgb) return '#c9c1ff';
  const luminance = luminanceOf(rgb);
  const share = luminance < 0.5 ? Math.min(0.75, (0.5 - luminance) * 1.4) : 0;
  return `rgb(${rgb.map(one => Math.round(one + (255 - one) * share)).join(',')})`;
}

const INK = '#0b0b10';
/** Closer than this, words of one colour are lost on the other. */
const LEAST_CONTRAST = 0.35;

/** The colour of words on a ground: the wanted one where it can be read there, or else black or white. */
export function inkOn(ground: string, wanted: string) {
  const [under, words] = [ground, wanted].map(color => rgbOf(normalizeHexColor(color)?.slice(0, 7) ?? ''));
  if (!under || !words) return wanted;
  const luminance = luminanceOf(under);
  if (Math.abs(luminance - luminanceOf(words)) >= LEAST_CONTRAST) return wanted;
  return luminance > 0.5 ? INK : '#ffffff';
}

/** The edge that lets letters of a colour stand out from any picture: dark, or light round dark ones. */
export function edgeFor(color: string) {
  const rgb = rgbOf(normalizeHexColor(color)?.slice(0, 7) ?? '');
  return rgb && luminanceOf(rgb) < 0.3 ? 'rgba(255, 255, 255, 0.85)' : 'rgba(11, 11, 16, 0.85)';
}
