/*
 * Fills a dock with a single widget, or with an editor when no widget goes by that key.
 */
import { Editor } from './editors/index.tsx';
import type { DockLists } from './lists.ts';
import type { Piece as PieceKey } from './only.ts';
import { WIDGETS } from './widgets.tsx';

/** One widget or editor alone, as large as its dock. */
export function Piece({ piece, lists }: { piece: PieceKey; lists: DockLists }) {
  // Pieces are written in lower case, so the widget's key is lowered to match. What finds no
  // widget has to be a key of EDITORS, which the cast below doesn't check.
  const widget = WIDGETS.find(({ key }) => key.toLowerCase() === piece);
  return (
    <main className="dock-piece" data-editor={widget ? undefined : piece}>
      {widget ? <widget.Widget lists={lists} /> : <Editor editor={piece as never} />}
    </main>
  );
}
