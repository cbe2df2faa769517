import { Menu, type MenuItemConstructorOptions, type WebContents } from 'electron';
import type { MenuItem, RightClick } from '../types.ts';

export function toElectron(item: MenuItem): MenuItemConstructorOptions {
  if (item.kind === 'separator') return { type: 'separator' };
  if (item.kind === 'role') return { role: item.role, label: item.label };
  return { label: item.label, accelerator: item.keys, click: () => item.run() };
}

let itemsFor: (click: RightClick) => MenuItem[] = () => [];
export const setRightClickMenu = (items: typeof itemsFor) => {
  itemsFor = items;
};

/** Electron shows nothing at a right-click by itself. */
export function answerRightClicks(page: WebContents) {
  page.on('context-menu', (_, { isEditable, selectionText, misspelledWord, dictionarySuggestions }) => {
    const items = itemsFor({
      isEditable,
      hasSelection: selectionText.trim() !== '',
      suggestions: misspelledWord ? dictionarySuggestions : [],
      replaceWord: word => page.replaceMisspelling(word),
    });
    if (items.length > 0) Menu.buildFromTemplate(items.map(toElectron)).popup();
  });
}
