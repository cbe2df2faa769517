import type { Shell } from '../shell/index.ts';

interface Deps {
  shell: Pick<Shell, 'openExternal'>;
  /** The local server's port. */
  port: number;
}

const read = (address: string) => (URL.canParse(address) ? new URL(address) : null);

/** Which addresses are the app's own, and which may leave it. */
export function createLinks({ shell, port }: Deps) {
  return {
    /** Any other scheme could start a program of this computer. */
    openExternalSafe(address: string) {
      const link = read(address);
      if (!link) return;
      if (link.protocol !== 'http:' && link.protocol !== 'https:') {
        console.warn(`[windows] not opening a non-web link: ${address.slice(0, 80)}`);
        return;
      }
      shell
        .openExternal(address)
        .catch(error => console.warn("[windows] couldn't open the browser:", error.message));
    },

    isOwnPage(address: string) {
      const link = read(address);
      return (
        link?.protocol === 'http:' &&
        (link.hostname === '127.0.0.1' || link.hostname === 'localhost') &&
        Number(link.port || 80) === port
      );
    },
  };
}
export type Links = ReturnType<typeof createLinks>;
