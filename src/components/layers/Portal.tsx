import type { ReactNode, SyntheticEvent } from 'react';
import { createPortal } from 'react-dom';

const stop = (event: SyntheticEvent) => event.stopPropagation();

const SEALED = {
  onClick: stop,
  onDoubleClick: stop,
  onContextMenu: stop,
  onMouseDown: stop,
  onMouseUp: stop,
  onPointerDown: stop,
  onPointerUp: stop,
  onTouchStart: stop,
  onTouchEnd: stop,
  onKeyDown: stop,
  onKeyUp: stop,
  onFocus: stop,
  onBlur: stop,
  onInput: stop,
  onChange: stop,
  onPaste: stop,
  onSubmit: stop,
  onDragStart: stop,
};

/**
 * Draws into the document's body. Events stay inside: React would carry them on to whatever opened the layer, and a
 * form in a dialog would submit the form around its button, a press in a menu drag the row that holds it.
 */
export function Portal({ children }: { children: ReactNode }) {
  return createPortal(
    <div className="ui-portal" {...SEALED}>
      {children}
    </div>,
    document.body,
  );
}
