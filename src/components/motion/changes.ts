import { hasOwnMotion, isGhost } from './boxes.ts';

interface Changes {
  removed: Element[];
  added: Element[];
  /** Elements whose words changed; a ticking clock or counter isn't among them. */
  reworded: Set<Element>;
  /** Only an element with a motion of its own changed. */
  onlyOwnMotion: boolean;
}

const words = (text: string | null) => (text ?? '').replace(/[\d.,:\s]+/g, '#');
/** A clock or a counter went on, and takes the room that it had. */
const hasTicked = ({ oldValue, target }: MutationRecord) =>
  oldValue?.length === target.textContent?.length && words(oldValue) === words(target.textContent);

/** What React replaces by the very same markup only looks new. */
function dropTwins(removed: Set<Element>, added: Set<Element>) {
  if (!removed.size || !added.size) return;
  const byMarkup = new Map([...added].map(element => [element.outerHTML, element]));
  for (const element of removed) {
    const twin = byMarkup.get(element.outerHTML);
    if (!twin) continue;
    byMarkup.delete(element.outerHTML);
    removed.delete(element);
    added.delete(twin);
  }
}

/** Null when nothing happened that anyone should see move. */
export function readChanges(container: HTMLElement, records: readonly MutationRecord[]): Changes | null {
  const removed = new Set<Element>();
  const added = new Set<Element>();
  const reworded = new Set<Element>();
  let ownMotion = false;
  let seen = false;

  for (const record of records) {
    const { type, target, attributeName, oldValue, removedNodes, addedNodes } = record;
    if (type === 'characterData' && hasTicked(record)) continue;
    if (target !== container && hasOwnMotion(target)) {
      ownMotion = true;
      continue;
    }
    if (isGhost(target) || (target === container && attributeName === 'style')) continue;
    const nodes = [...removedNodes, ...addedNodes];
    if (nodes.length && nodes.every(isGhost)) continue;
    seen = true;
    if (type === 'characterData') {
      if (target.parentElement && words(oldValue) !== words(target.textContent))
        reworded.add(target.parentElement);
      continue;
    }
    for (const node of removedNodes) if (node instanceof Element && !isGhost(node)) removed.add(node);
    for (const node of addedNodes) {
      if (node instanceof Element && !isGhost(node)) added.add(node);
      else if (
        node instanceof Text &&
        words(node.data) !== words([...removedNodes].map(old => old.textContent).join(''))
      )
        reworded.add(target as Element);
    }
  }
  if (!seen && !ownMotion) return null;

  // A reordered element was taken out and put back: it slides, and neither leaves nor enters.
  for (const element of removed) {
    if (!container.contains(element)) continue;
    removed.delete(element);
    added.delete(element);
  }
  for (const element of added) if (!container.contains(element)) added.delete(element);
  dropTwins(removed, added);
  return { removed: [...removed], added: [...added], reworded, onlyOwnMotion: !seen };
}
