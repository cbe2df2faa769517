import { cut } from '#shared/settings/rules.ts';

const TITLE_MAX = 100;

/** YouTube refuses every title with "<" or ">" in it, hearts included. */
export const titleForYoutube = (title: string) =>
  cut(title.replace(/<3+/g, '❤').replaceAll('<', '‹').replaceAll('>', '›'), TITLE_MAX);
