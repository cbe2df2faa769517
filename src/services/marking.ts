/** Somebody is marking text in there, to copy it: a click ends that, and means nothing else. */
export function isMarking(box: Element | null) {
  const selection = getSelection();
  return Boolean(box && selection && !selection.isCollapsed && selection.containsNode(box, true));
}
