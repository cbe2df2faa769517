import type { Express } from 'express';
import { verbatim } from '#shared/msg.ts';
import { STORED_FILES } from '#shared/storedFiles.ts';
import { overlayImages, ownFileHeaders, type PictureFolder } from '../media/index.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  pictures: () => PictureFolder | null;
  storedFile: Store['storedFile'];
}

/** The streamer's own pictures and sounds: inside the settings they made every frame megabytes large. */
export function mountOwnFiles(app: Express, { pictures, storedFile }: Deps) {
  app.get('/api/overlay-images/:name', (req, res) => {
    const { name } = req.params;
    const file = pictures()?.path(name);
    if (file) overlayImages.serve(res, file, name);
    else res.status(404).type('text').send(verbatim('No such picture.'));
  });

  app.get(`${STORED_FILES}:name`, (req, res) => {
    const file = storedFile(req.params.name);
    if (file) res.set(ownFileHeaders(file.type)).send(file.bytes);
    else res.status(404).type('text').send(verbatim('No such file.'));
  });
}
