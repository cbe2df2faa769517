import type { Express } from 'express';
import { overlayImages, type PictureFolder } from '../media/index.ts';

/** Overlays show the streamer's own pictures from files: inside the settings they made every frame megabytes large. */
export function mountPictures(app: Express, { pictures }: { pictures: () => PictureFolder | null }) {
  app.get('/api/overlay-images/:name', (req, res) => {
    const { name } = req.params;
    const file = pictures()?.path(name);
    if (file) overlayImages.serve(res, file, name);
    else res.status(404).type('text').send('No such picture.');
  });
}
