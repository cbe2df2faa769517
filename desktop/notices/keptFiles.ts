/*
 * Turns the keeper's lists of files that can't be written and of files found damaged into two
 * notices for the streamer. A call of the trouble listener reads both lists afresh and compares
 * them with what was last told, so that an unchanged state raises nothing. Lists inside the
 * sentences stay `Written` until the language is known. The unsaved notice ends once nothing is
 * stuck, while nothing here ends the one about damage.
 */
import { dirname } from 'node:path';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { sentences } from '#shared/sentences.ts';
import { Written } from '#shared/written.ts';
import { LOCKED } from '../lib/files.ts';
import type { Keeper, Stuck, Subject } from '../lib/keeper.ts';
import type { Notifications } from './notifications.ts';

/**
 * Stays the same across runs, so that a new start can end the notice an earlier one left.
 * `DAMAGED` is a mere prefix that gets the start time added.
 */
const UNSAVED = 'settings:unsaved';
const DAMAGED = 'files:damaged';

const NAMES: Record<Subject, string> = {
  settings: msg('settings [saved-data]'),
  points: msg("viewers' points"),
  notes: msg('notes on viewers'),
  chat: msg('chat log'),
  streams: msg('stream statistics'),
  rest: msg('other data'),
};

const listed = (items: readonly (string | Written)[]) =>
  new Written(language => {
    // Several stuck files of one folder would name it several times, hence the set below. British
    // English gives "a, b and c", where plain `en` puts a comma before the "and".
    const texts = items.map(item => (item instanceof Written ? item.in(language) : item));
    return new Intl.ListFormat(language === 'en' ? 'en-GB' : language).format(new Set(texts));
  });

const timeFormat = (language: string) =>
  new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeStyle: 'short' });

const inFolders = (stuck: readonly Stuck[]) => listed(stuck.map(({ path }) => dirname(path)));

/** Each reason by itself: who has room enough looks for no other drive. */
function reasons(stuck: readonly Stuck[], t: Translate) {
  const full = stuck.filter(({ why }) => why === 'ENOSPC');
  const locked = stuck.filter(({ why }) => LOCKED.includes(why));
  // The remainder, so that a file with an unexpected code is still mentioned.
  const others = stuck.filter(one => !full.includes(one) && !locked.includes(one));
  return [
    full.length > 0 && t('There is no room left on the drive for {folder}.', { folder: inFolders(full) }),
    locked.length > 0 &&
      t('Write-protected, or held by another program: {files}.', {
        files: listed(locked.map(({ path }) => path)),
      }),
    others.length > 0 &&
      t('The drive may be full, or another program may hold the files in {folder}.', {
        folder: inFolders(others),
      }),
  ];
}

/** What waits for the disk, and what keeps it. Null when nothing does. */
export function unsavedWords(stuck: readonly Stuck[], t: Translate): string | null {
  if (stuck.length === 0) return null;
  const what = listed(stuck.map(({ subject }) => t(NAMES[subject])));
  const said = [
    t('Not saved yet: {what}.', { what }),
    ...reasons(stuck, t),
    t('Leave Sendaro open: everything is saved as soon as that is over.'),
  ];
  return sentences(said);
}

/** Nobody would see that a full disk takes nothing, nor that a file was damaged and gave way to its copy. */
export function tellOfKeptFiles(
  keeper: Pick<Keeper, 'stuck' | 'damages' | 'onTrouble'>,
  { add, resolveByKey }: Pick<Notifications, 'add' | 'resolveByKey'>,
  t: Translate,
) {
  let told: string | null = null;
  let toldDamages = 0;
  // What an earlier start has told stays until it is read.
  const damaged = `${DAMAGED}:${Date.now()}`;

  function tellUnsaved() {
    const words = unsavedWords(keeper.stuck(), t);
    // With nothing stuck and `told` still null this returns as well, so it can't end a notice from
    // an earlier run.
    if (words === told) return;
    told = words;
    if (!words) return resolveByKey(UNSAVED);
    add({
      title: t("Sendaro can't save everything"),
      body: words,
      category: 'alert',
      desktopNotify: true,
      dedupKey: UNSAVED,
    });
  }

  function tellDamaged() {
    const damages = keeper.damages();
    if (damages.length === toldDamages) return;
    toldDamages = damages.length;
    const lost: string[] = [];
    const copied: Written[] = [];
    // Its advice needs both paths, so it gets a sentence of its own and stays out of the two lists
    // below.
    const gone = damages.find(({ leftAt }) => leftAt);
    for (const { subject, copyFrom } of damages.filter(one => one !== gone)) {
      const name = t(NAMES[subject]);
      if (copyFrom === null) lost.push(name);
      else copied.push(new Written(language => `${name} (${timeFormat(language).format(copyFrom)})`));
    }
    // Covers every damage of this run, not just the new ones, because the body replaces the
    // earlier one under the same key.
    const body = [
      gone?.leftAt &&
        t(
          'Your settings were gone, so Sendaro began with new ones. To get yours back, close Sendaro and copy {file} to {place}.',
          { file: gone.leftAt, place: gone.path },
        ),
      copied.length > 0 &&
        t('Sendaro opened their last copies: {copies}. What changed after that is missing.', {
          copies: listed(copied),
        }),
      lost.length > 0 && t('There was no copy of these, so they begin anew: {what}.', { what: listed(lost) }),
    ];
    add({
      title: t('Damaged or missing files'),
      body: sentences(body),
      category: 'alert',
      dedupKey: damaged,
    });
  }

  // An earlier run may have ended before it was over.
  resolveByKey(UNSAVED);
  keeper.onTrouble(() => {
    tellUnsaved();
    tellDamaged();
  });
  // Damages known by now are told without waiting for the listener; stuck files wait for its first
  // call.
  tellDamaged();
}
