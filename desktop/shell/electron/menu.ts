import { app, Menu, type MenuItemConstructorOptions, type WebContents } from 'electron';
import type { MenuItem, RightClick } from '../types.ts';

export function toElectron(item: MenuItem): MenuItemConstructorOptions {
  if (item.kind === 'separator') return { type: 'separator' };
  if (item.kind === 'role') return { role: item.role, label: item.label };
  return { label: item.label, accelerator: item.keys, click: () => item.run() };
}

const KEYS = ['reload', 'resetZoom', 'zoomIn', 'zoomOut', 'togglefullscreen'] as const;

/** Electron's own menu closes a window at Ctrl+W, and the overlays on stream with it. This one is never seen. */
export function keepOnlyKeys() {
  Menu.setApplicationMenu(null);
  const submenu = KEYS.map(role => ({ role }));
  void app.whenReady().then(() => Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: '', submenu }])));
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
