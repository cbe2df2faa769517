/*
 * Shows Electron's message, error and file boxes and hands back plain values: the index of the
 * pressed button, or the chosen paths.
 */
import { BrowserWindow, dialog, type OpenDialogOptions } from 'electron';
import type { Dialogs } from '../types.ts';

/** Boxes belong to the window that the streamer looks at. */
const owner = () => BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows()[0];

export const dialogs: Dialogs = {
  async ask({ kind, title, message, detail, buttons, preferred, cancel }) {
    const box = {
      type: kind,
      title,
      message,
      detail,
      buttons,
      defaultId: preferred,
      cancelId: cancel,
      // Plain buttons, never large command links.
      noLink: true,
    };
    // A question takes no unfocused window as its owner, as the file picker does: while no window
    // has focus, the box stands on its own.
    const window = BrowserWindow.getFocusedWindow();
    const { response } = await (window ? dialog.showMessageBox(window, box) : dialog.showMessageBox(box));
    return response;
  },
  showError: (title, text) => dialog.showErrorBox(title, text),
  async pickFiles({ title, folder, many, startIn, filters }) {
    const options: OpenDialogOptions = {
      title,
      defaultPath: startIn,
      filters,
      properties: [
        ...(folder ? (['openDirectory', 'createDirectory'] as const) : (['openFile'] as const)),
        ...(many ? (['multiSelections'] as const) : []),
      ],
    };
    const window = owner();
    const { filePaths } = await (window
      ? dialog.showOpenDialog(window, options)
      : dialog.showOpenDialog(options));
    // A cancelled picker gives an empty list, so callers see no difference between cancelling and
    // choosing nothing.
    return filePaths;
  },
};
