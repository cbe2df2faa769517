import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Shell } from '../shell/index.ts';

interface Deps {
  shell: Pick<Shell, 'dialogs' | 'quit'>;
  port: number;
  t: Translate;
}

/** Says that the server's port isn't free and ends the app: its windows would show nothing, or the other program. */
export const portTaken =
  ({ shell, port, t }: Deps) =>
  (error: NodeJS.ErrnoException) => {
    console.warn('[http] server error:', error.code, error.message);
    // Windows says "access denied" for a port that it has set aside for Hyper-V, WSL or Docker.
    if (error.code !== 'EADDRINUSE' && error.code !== 'EACCES') return;
    shell.dialogs.showError(
      t("Sendaro can't start"),
      [
        t('Another program is already using port {port} on this PC, which Sendaro needs for its overlays.', {
          port,
        }),
        t(
          'Close that program (or a second copy of Sendaro) and start again. Your settings are not affected.',
        ),
      ].join('\n\n'),
    );
    shell.quit();
  };
