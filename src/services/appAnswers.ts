import { pause } from './pause.ts';

const ASK_EVERY_MS = 1000;

const isThere = () =>
  fetch(location.href, { cache: 'no-store' }).then(
    ({ status }) => status < 500,
    () => false,
  );

/** A page that loads anew while the app is closed becomes the browser's error page, and no source in OBS comes back. */
export async function appAnswers() {
  while (!(await isThere())) await pause(ASK_EVERY_MS);
}
