import { isText } from '#shared/settings/rules.ts';

/** Whether one of these texts says what plays on Spotify, which is looked up for nothing else. */
export const namesSong = (texts: readonly unknown[]) =>
  texts.some(text => isText(text) && /\{\s*nowPlaying\./i.test(text));
