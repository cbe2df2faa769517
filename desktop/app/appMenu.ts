/*
 * Describes the macOS menu bar as plain data and hands it to the shell. `buildTemplate` makes the
 * whole bar for one language and touches nothing outside; `installMenu` builds it at the start and
 * again when stored settings are saved with a different language. Entries either carry out a role
 * of the system or open a page of the app.
 */
import { msg } from '#shared/msg.ts';
import * as i18n from '../../src/i18n/node.ts';
import type { MacOnly, Menu, MenuItem, MenuRole } from '../shell/index.ts';

/** Never translated. */
const APP_NAME = 'Sendaro';

type OpenPage = (page: string, elementId?: string) => void;

interface TemplateOptions {
  /**
   * Both have defaults, so a template can be built from a language alone; its page entries then do
   * nothing.
   */
  openPage?: OpenPage;
  devTools?: boolean;
}

interface Deps {
  /** Null on every other system, which has no menu bar. */
  mac: Pick<MacOnly, 'setMenu'> | null;
  openPage: OpenPage;
  devTools: boolean;
  store: { onPersist(listener: () => void): void };
  language: () => string;
}

/**
 * The menu bar in one language. It has no menus of the system's own kinds (Window, Services, Help): macOS would
 * fill those in the Mac's language.
 */
export function buildTemplate(
  language: string,
  { openPage = () => {}, devTools = false }: TemplateOptions = {},
): Menu[] {
  // Fills `{app}` in as well, so "Quit {app}" carries the name unchanged in every language.
  const t = (text: string) => i18n.t(text, { app: APP_NAME }, language);
  // One object serves for all the separators, so it must not be changed in place.
  const separator: MenuItem = { kind: 'separator' };
  const role = (name: MenuRole, text: string): MenuItem => ({ kind: 'role', role: name, label: t(text) });
  const page = (text: string, open: () => void, keys?: string): MenuItem => {
    return { kind: 'action', label: t(text), keys, run: open };
  };

  return [
    {
      label: APP_NAME,
      items: [
        page(msg('About {app}'), () => openPage('about')),
        separator,
        page(msg('Settings…'), () => openPage('language'), 'Cmd+,'),
        page(msg('Sign out…'), () => openPage('account', 'sendaro-account')),
        separator,
        role('hide', msg('Hide {app}')),
        role('hideOthers', msg('Hide Others')),
        role('unhide', msg('Show All')),
        separator,
        role('quit', msg('Quit {app}')),
      ],
    },
    {
      label: t('Edit [mac-menu]'),
      items: [
        role('undo', msg('Undo')),
        role('redo', msg('Redo')),
        separator,
        role('cut', msg('Cut')),
        role('copy', msg('Copy')),
        role('paste', msg('Paste')),
        role('selectAll', msg('Select All')),
      ],
    },
    {
      label: t('View [mac-menu]'),
      items: [
        role('reload', msg('Reload')),
        ...(devTools ? [role('toggleDevTools', msg('Developer Tools'))] : []),
        separator,
        role('resetZoom', msg('Actual Size')),
        role('zoomIn', msg('Zoom In')),
        role('zoomOut', msg('Zoom Out')),
        separator,
        role('togglefullscreen', msg('Toggle Full Screen')),
      ],
    },
    {
      label: t('Window [mac-menu]'),
      items: [
        role('minimize', msg('Minimize')),
        role('zoom', msg('Zoom [mac-window]')),
        separator,
        role('close', msg('Close Window')),
        separator,
        role('front', msg('Bring All to Front')),
      ],
    },
  ];
}

/** Sets the menu bar and keeps it in the app's language. Answers false where there is none to set. */
export function installMenu({ mac, openPage, devTools, store, language }: Deps): boolean {
  if (!mac) return false;
  // Empty until the first build, so that any real language differs from it and the menu is set.
  let shown = '';

  function rebuild() {
    const wanted = language();
    // The listener runs on every save, whatever was changed; without this the bar would be
    // replaced each time.
    if (wanted === shown) return;
    shown = wanted;
    // `mac` can't be null by now, but TypeScript doesn't carry the check above into a function
    // declaration.
    mac?.setMenu(buildTemplate(wanted, { openPage, devTools }));
  }

  store.onPersist(() => {
    // An error here is only logged, so that a failing menu doesn't disturb the saving that called
    // the listener. The first build below has no such guard, and its error reaches the caller.
    try {
      rebuild();
    } catch (error) {
      console.warn('[menu] rebuild:', (error as Error).message);
    }
  });
  rebuild();
  return true;
}
