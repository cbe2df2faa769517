export { createPictureFolder, type PictureFolder } from './folder.ts';
export { expand, extract, namesIn, refs } from './pictures.ts';
export { serve } from './serve.ts';
