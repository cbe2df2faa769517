/*
 * Builds the menu bar, the menus' language setting and the chip's name from Electron's calls for
 * macOS.
 */
import { app, Menu, systemPreferences } from 'electron';
import type { MacOnly } from '../types.ts';
import { toElectron } from './menu.ts';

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
    // A translated x64 build reports x64 as its own architecture, so the translation is what gives
    // the arm64 chip away.
    chip: () => (process.arch === 'arm64' || app.runningUnderARM64Translation ? 'arm64' : 'x64'),
  };
}
