/** What the address may ask for alone: the widgets, and editors. */
export const PIECES = [
  ...(['chat', 'alerts', 'joins', 'nowplaying', 'connections'] as const),
  ...(['vroverlay', 'tiktoklikes', 'carrousel', 'triggers'] as const),
];
export type Piece = (typeof PIECES)[number];

/** The piece that a dock inside OBS shows; nothing for the whole page. */
export function pieceOf(search = location.search): Piece | undefined {
  const wanted = new URLSearchParams(search).get('only')?.toLowerCase();
  return PIECES.find(piece => piece === wanted);
}
