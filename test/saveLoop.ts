import { mkdirSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { storeIn } from './store.ts';

/**
 * Saves in many data folders as busily as it can, in a process that the crash test kills: each folder is then cut
 * off at another moment of its write. A state is one number in three places: a setting, a sealed secret and a
 * sign-in. The output names what each folder held at the start, then the states that are on disk for certain.
 */
const [home = '', folders = ''] = process.argv.slice(2);
const say = (...words: unknown[]) => writeSync(1, `${words.join(' ')}\n`);
console.log = () => {};
// Nothing is damaged, so there is nothing to warn of.
console.warn = (...words) => say('all', 'warned', ...words);

function saveBusily(folder: number) {
  const userData = join(home, `${folder}`);
  mkdirSync(userData, { recursive: true });
  const store = storeIn(userData);
  store.init();
  const { settings, kofi, twitchAuth } = store;
  say(folder, 'holds', settings.keywords[0], kofi.verificationToken, twitchAuth.tokens?.access_token);

  // A longer write is cut off more often.
  store.updateSettings({ customSwatches: Array(100).fill('x'.repeat(2000)) });
  let state = Number(settings.keywords[0]) || 0;

  return function save() {
    state++;
    store.updateSettings({ keywords: [String(state)] });
    store.updateKofi({ verificationToken: String(state) });
    store.updateTwitchAuth({ tokens: { access_token: String(state) } });
    // Now and then at once, as a backup does; in between the delayed write runs beside it.
    if (Math.random() < 0.02) {
      store.flushNow();
      say(folder, 'wrote', state);
    }
    setTimeout(save, Math.random() * 10);
  };
}

const loops = Array.from({ length: Number(folders) }, (_, folder) => saveBusily(folder));
say('all', 'loaded');
for (const save of loops) save();
