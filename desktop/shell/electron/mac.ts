import { app, Menu, type MenuItemConstructorOptions, systemPreferences } from 'electron';
import type { MacOnly, MenuItem } from '../types.ts';

function toElectron(item: MenuItem): MenuItemConstructorOptions {
  if (item.kind === 'separator') return { type: 'separator' };
  if (item.kind === 'role') return { role: item.role, label: item.label };
  return { label: item.label, accelerator: item.keys, click: () => item.run() };
}

export function createMac(): MacOnly {
  return {
    setMenu(menus) {
      const template = menus.map(({ label, items }) => ({ label, submenu: items.map(toElectron) }));
      Menu.setApplicationMenu(Menu.buildFromTemplate(template));
    },
    setMenuLanguages(codes) {
      if (codes) systemPreferences.setUserDefault('AppleLanguages', 'array', codes);
      else systemPreferences.removeUserDefault('AppleLanguages');
    },
    chip: () => (process.arch === 'arm64' || app.runningUnderARM64Translation ? 'arm64' : 'x64'),
  };
}
