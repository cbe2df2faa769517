import { isObject, toText } from '#shared/settings/rules.ts';
import type { Notifications } from './notifications.ts';

const SITE_KINDS = ['drop', 'protect', 'ended'] as const;
const COOLDOWN_MS = 600_000;

/** A stream alert that the service sent to this PC: raised, or cleared once it is over. */
export function ingestSiteNotice(notice: unknown, centre: Pick<Notifications, 'add' | 'resolveByKey'>) {
  if (!isObject(notice)) return null;
  const kind = SITE_KINDS.find(one => one === notice.kind);
  if (!kind) return null;
  // Apart from the keys of the relay on this PC, which may report the same drop.
  const dedupKey = `site:${kind}:${toText(notice.key).slice(0, 80)}`;
  if (notice.resolved === true) return centre.resolveByKey(dedupKey);
  const title = toText(notice.title).slice(0, 120);
  if (!title) return null;
  return centre.add({
    kind,
    type: 'relay',
    category: 'alert',
    title,
    body: toText(notice.body).slice(0, 400),
    link: { tab: 'sendaroRelay' },
    dedupKey,
    cooldownMs: COOLDOWN_MS,
  });
}
