export { createPictureFolder, type PictureFolder } from './folder.ts';
export { expand, extract, kindOf, nameIn, nameOf, namesIn, parse, refs } from './pictures.ts';
export { serve } from './serve.ts';
