/*
 * Lets the streamer choose the BRB clip, either with the computer's file picker or by upload, and
 * keeps a library of clips beside it. Changes to the clip in use run inside `change` and go to
 * `relay.brb`; changes to the library go to `shelf` and answer with the whole new list, so the
 * page needn't ask again. Uploads for both are first received into the same folder, and both kinds
 * of file go out through `send`.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Request, Response } from 'express';
import { toText } from '#shared/settings/rules.ts';
import type { Relay } from '../../features/relay/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { brbClips } from '../../media/index.ts';
import { receiveFile } from '../receiveFile.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { createChange } from './relay.ts';

/**
 * Only narrows what the picker shows. "All files" lets others through, so this list is no check of
 * what was picked.
 */
const KINDS = ['mp4', 'mov', 'mkv', 'webm', 'flv', 'avi', 'gif', 'png', 'jpg', 'jpeg', 'webp', 'bmp'];

interface Deps extends Pick<Ground, 'shell' | 't'> {
  relay: Relay;
}

/** What viewers see while the stream is gone, and the shelf of clips to choose from. */
export function mountBrbRoutes(route: Route, { relay, shell, t }: Deps) {
  const change = createChange({ relay, t });
  const userData = shell.paths.userData();
  const shelf = brbClips.createBrbLibrary(join(userData, 'brb-library'));

  // The file is on the disk before its name or kind is looked at, so whoever calls this has to
  // deal with the file when a later step fails.
  const receive = (req: Request) => receiveFile(req, join(userData, 'relay'), brbClips.MAX_BYTES);

  // An empty path means there is no such clip and gives 404. The same address can show another
  // clip after a change, so nothing is stored; `cacheControl: false` keeps `sendFile` from putting
  // its own header in place of that one.
  function send(res: Response, file: string) {
    res.set('Cache-Control', 'no-store');
    if (!file) return void res.status(404).end();
    // On Linux the user data folder lies in a hidden one.
    res.sendFile(file, { dotfiles: 'allow', cacheControl: false });
  }

  route('POST /api/relay/brb/pick', () =>
    change(async () => {
      const picked = await shell.dialogs.pickFiles({
        title: t('Pick your BRB clip or image'),
        filters: [
          { name: t('Videos and images'), extensions: KINDS },
          { name: t('All files'), extensions: ['*'] },
        ],
      });
      // No picker and a closed picker end the same way here. Of several files only the first is
      // used.
      if (!picked?.[0]) return { canceled: true as const };
      relay.brb.use(picked[0]);
      return { started: true as const };
    }),
  );
  route('POST /api/relay/brb', ({ req }) =>
    change(async () => {
      const { path, size } = await receive(req);
      // If the name or size is refused, or the relay won't take the clip, the received file would
      // stay behind: it is removed, and the error goes on to `change`.
      try {
        relay.brb.use(path, { name: brbClips.checkClip(req.get('x-filename'), size), taken: true });
      } catch (error) {
        await rm(path, { force: true });
        throw error;
      }
      return { started: true as const };
    }),
  );
  route('DELETE /api/relay/brb', () => change(relay.brb.clear));
  route('GET /api/relay/brb/file', ({ res }) => send(res, relay.brb.file()));

  const clips = () => ({ clips: shelf.list() });
  route('GET /api/brb-library', clips);
  route('POST /api/brb-library', async ({ req }) => {
    // Stands outside the `try`: only the library's own errors become the translated 400 below.
    const { path } = await receive(req);
    try {
      await shelf.addFile(req.get('x-filename'), path);
      return clips();
    } catch (error) {
      return reply(400, { error: t(messageOf(error)) });
    }
  });
  route('GET /api/brb-library/:id/file', ({ params, res }) => send(res, shelf.fileOf(params.id)));
  route('POST /api/brb-library/:id/failed', ({ params, body }) => {
    shelf.markFailed(params.id, toText(body.error));
    return clips();
  });
  route('DELETE /api/brb-library/:id', ({ params }) => {
    shelf.remove(params.id);
    return clips();
  });
}
