/*
 * Reports on the app and its PC: whether test buttons are locked, the free space where chat is
 * kept, recent errors in the log, and recent alerts. The four parts don't depend on each other,
 * and results are added in that order. A disk or an error log that can't be read adds no result.
 */
import { statfs } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { decimal } from '#shared/written.ts';
import type { Notifications } from '../../../notices/notifications.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import { TWITCH_LOGIN } from './connections.ts';

const ERRORS_MS = 30 * 60_000;
const ALERTS_MS = 24 * 3_600_000;
const ALERTS_SHOWN = 5;

export interface SystemDeps {
  /** Where chat is kept; it grows with every stream. */
  chatLogFolder: () => string;
  /** Of the app's own log: how many there were, and the most frequent. Null where none is kept. */
  recentErrors: (ms: number) => Promise<{ count: number; top: readonly string[] } | null>;
  notifications: Pick<Notifications, 'list'>;
  t: Translate;
  tp: TranslateCount;
}

/** The app itself, and the PC that it runs on. */
export async function checkSystem(deps: SystemDeps, { settings }: Pick<Facts, 'settings'>, add: Add) {
  const { chatLogFolder, recentErrors, notifications, t, tp } = deps;

  if (settings.productionMode) add('pass', t('Tests are locked'));
  else {
    const detail = t(
      'Test buttons can send fake chat and alerts to your stream. Open Test mode in the top bar and press Lock tests before you stream.',
    );
    add('warn', t('Tests are unlocked'), { detail });
  }

  // Where the folder can't be read, its parent is measured instead, one level up and no further.
  const folder = chatLogFolder();
  // It is made with the first chat.
  const disk = await statfs(folder).catch(() => statfs(dirname(folder)).catch(() => null));
  if (disk) {
    // Free blocks times block size, in decimal gigabytes. For example, 400,000 blocks of 4096
    // bytes make 1.6384 GB, which lies between 0.5 and 2 and so warns.
    const gigabytes = (disk.bavail * disk.bsize) / 1e9;
    const value = (digits: number) => ({ value: decimal(gigabytes, digits) });
    if (gigabytes < 0.5)
      add('fail', t('Only {value} GB free on the log drive', value(2)), { detail: folder });
    else if (gigabytes < 2) add('warn', t('{value} GB free on the log drive', value(1)), { detail: folder });
    else add('pass', t('{value} GB free disk space', value(0)));
  }

  // Null and a count of 0 differ: null adds nothing, 0 adds a pass.
  const errors = await recentErrors(ERRORS_MS);
  if (errors?.count) {
    const detail = errors.top.join(' · ');
    add(
      'warn',
      tp(errors.count, '1 error logged in the last 30 min', '{count} errors logged in the last 30 min'),
      { detail },
    );
  } else if (errors) add('pass', t('No errors logged in the last 30 min'));

  const since = Date.now() - ALERTS_MS;
  // The limit of 100 applies before the filter, so it counts notifications of other categories
  // too.
  const alerts = notifications
    .list({ limit: 100 })
    .filter(({ category, createdAt }) => category === 'alert' && createdAt > since);
  for (const { title, body, link, _dedupKey } of alerts.slice(0, ALERTS_SHOWN)) {
    const fix = link && ('tab' in link ? { tab: link.tab, label: t('Open') } : openPage('platforms', t));
    // Links this alert to the Twitch login check, so both are known to have one cause.
    const causedBy = _dedupKey === 'auth_fail:twitch' ? TWITCH_LOGIN : undefined;
    add('warn', t('Open alert: {title}', { title }), { detail: body, fix, causedBy });
  }
}
