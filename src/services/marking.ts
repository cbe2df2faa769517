import type { ClipboardEvent, MouseEvent } from 'react';

/** Somebody is marking text in there, to copy it. */
export function isMarking(box: Element | null) {
  const selection = getSelection();
  return Boolean(box && selection && !selection.isCollapsed && selection.containsNode(box, true));
}

/** Whether a click on a line is meant for the line, and not for its text. */
export const isPress = ({ currentTarget, detail }: MouseEvent, isChosen: boolean) =>
  // The first click of two has chosen it, and the second one marks a word.
  !isMarking(currentTarget) || (detail === 2 && isChosen);

/** By keyboard alone, nobody can mark a text: all of the chosen line is copied. */
export function copyLine(event: ClipboardEvent, text: string) {
  if (!text || !getSelection()?.isCollapsed) return;
  event.preventDefault();
  event.clipboardData.setData('text/plain', text);
}
