/*
 * Builds the items for a right click: suggested words first, then the edit roles, whose labels go
 * through t.
 */
import { msg } from '#shared/msg.ts';
import type { MenuItem, MenuRole, RightClick } from '../shell/index.ts';

/** The usual edit commands, as far as they would do something. */
export function rightClickMenu(
  { isEditable, hasSelection, suggestions, replaceWord }: RightClick,
  t: (text: string) => string,
): MenuItem[] {
  const role = (name: MenuRole, text: string): MenuItem => ({ kind: 'role', role: name, label: t(text) });
  const words = suggestions.map(
    (word): MenuItem => ({ kind: 'action', label: word, run: () => replaceWord(word) }),
  );
  const copy = role('copy', msg('Copy'));
  // Outside an editable field only Copy can apply; without a selection the list is empty.
  if (!isEditable) return hasSelection ? [copy] : [];
  // The separator comes only with words above it.
  return [
    ...words,
    ...(words.length > 0 ? [{ kind: 'separator' } as const] : []),
    ...(hasSelection ? [role('cut', msg('Cut')), copy] : []),
    role('paste', msg('Paste')),
    role('selectAll', msg('Select All')),
  ];
}
