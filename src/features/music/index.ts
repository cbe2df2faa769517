export { SONG_REQUEST_LINKS } from './links.ts';
