import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Shell } from '../shell/index.ts';

interface Deps {
  shell: Pick<Shell, 'dialogs' | 'quit'>;
  port: number;
  t: Translate;
}

function whyRefused(code: string | undefined, port: number, t: Translate) {
  if (code === 'EADDRINUSE') {
    return [
      t('Another program is already using port {port} on this PC, which Sendaro needs for its overlays.', {
        port,
      }),
      t('Close that program (or a second copy of Sendaro) and start again. Your settings are not affected.'),
      t('If others use this PC too, Sendaro may still be open for one of them. Sign them out first.'),
    ];
  }
  // Each start of Windows sets other ports aside for Hyper-V, WSL and Docker.
  if (code === 'EACCES') {
    return [
      t('Windows keeps port {port} for itself right now, which Sendaro needs for its overlays.', { port }),
      t('Restart your PC and open Sendaro again. Your settings are not affected.'),
    ];
  }
  return null;
}

/** Says that the server's port isn't free and ends the app: its windows would show nothing, or the other program. */
export const portTaken =
  ({ shell, port, t }: Deps) =>
  (error: NodeJS.ErrnoException) => {
    console.warn('[http] server error:', error.code, error.message);
    const why = whyRefused(error.code, port, t);
    if (!why) return;
    shell.dialogs.showError(t("Sendaro can't start"), why.join('\n\n'));
    shell.quit();
  };
