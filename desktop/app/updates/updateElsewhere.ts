import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Shell } from '../../shell/index.ts';

export type Commanded = { ok: true; opened?: true } | { ok: false; error: string };

interface Deps {
  shell: Pick<Shell, 'mac' | 'openExternal'>;
  cloudUrl: () => string;
  t: Translate;
}

/** The Microsoft Store's name for the app, given when it was first handed in. */
const STORE_PRODUCT_ID = '9NSENDARO000';
const STORE_LINK = `ms-windows-store://pdp/?productid=${STORE_PRODUCT_ID}`;

/** Copies that can't update themselves send the streamer to the place where a new version is. */
export function createUpdateElsewhere({ shell, cloudUrl, t }: Deps) {
  return {
    async store(): Promise<Commanded> {
      try {
        await shell.openExternal(STORE_LINK);
        return { ok: true, opened: true };
      } catch (error) {
        console.warn("[updater] couldn't open the Microsoft Store:", (error as Error).message);
        const text = msg(
          "Couldn't open the Microsoft Store. Open it from the Start menu and choose Library, then Get updates.",
        );
        return { ok: false, error: t(text) };
      }
    },

    async macDownload(): Promise<Commanded> {
      try {
        await shell.openExternal(`${cloudUrl()}/download/mac?arch=${shell.mac?.chip() ?? 'x64'}`);
        return { ok: true, opened: true };
      } catch (error) {
        return {
          ok: false,
          error: t("Couldn't open the download: {error}", { error: (error as Error).message }),
        };
      }
    },
  };
}
