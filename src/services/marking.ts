import type { ClipboardEvent, MouseEvent } from 'react';

/** A double click beside a line marks the end of the line alone, which nobody means. */
const isText = (selection: Selection) => !selection.isCollapsed && /\S/.test(String(selection));

/** Somebody is marking text in there, to copy it. */
export function isMarking(box: Element | null) {
  const selection = getSelection();
  return Boolean(box && selection && isText(selection) && selection.containsNode(box, true));
}

/** Whether a click on a line is meant for the line, and not for its text. */
export const isPress = ({ currentTarget, detail }: MouseEvent, isChosen: boolean) =>
  // The first click of two has chosen it, and the second one marks a word.
  !isMarking(currentTarget) || (detail === 2 && isChosen);

/** By keyboard alone, nobody can mark a text: all of the chosen line is copied. */
export function copyLine(event: ClipboardEvent, text: string) {
  const selection = getSelection();
  if (!text || (selection && isText(selection))) return;
  event.preventDefault();
  event.clipboardData.setData('text/plain', text);
}
