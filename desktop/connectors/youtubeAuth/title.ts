import { cut } from '#shared/settings/rules.ts';

const TITLE_MAX = 100;

/** "<30 minutes" and "<3.5 hours" are none. */
const HEART = /<3+(?![\p{L}\p{N}]|[.,:]\d)/gu;

/** YouTube refuses every title with "<" or ">" in it, hearts included. */
export const titleForYoutube = (title: string) =>
  cut(title.replace(HEART, '❤').replaceAll('<', '‹').replaceAll('>', '›'), TITLE_MAX);
