/*
 * Turns a pasted link into an address that gives the file itself, or throws a translated sentence
 * that the user can act on. Links that aren't plain web links go first, then sites that only play
 * videos; Google Drive and Dropbox links are rewritten, and other links pass as they were parsed.
 * Nothing is fetched here.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';

const DRIVE = ['drive.google.com', 'docs.google.com'];
const DRIVE_DOWNLOADS = 'https://drive.usercontent.google.com/download';
const DROPBOX = ['dropbox.com', 'www.dropbox.com'];
/** They show videos, and give a file only to whom it belongs. */
const PLAYERS = [
  { hosts: /(?:^|\.)(?:youtube\.com|youtu\.be)$/, site: 'YouTube', place: 'YouTube Studio' },
  { hosts: /(?:^|\.)twitch\.tv$/, site: 'Twitch', place: 'Creator Dashboard → Video Producer' },
];
const DRIVE_ID = /^[\w-]{10,}$/;

const NO_LINK = msg('Paste a link that starts with https://');

/** A share link opens a page; this is the address of the file behind it. */
export function directUrl(link: string, t: Translate): string {
  // URL.parse answers null where `new URL` would throw, so bad text gets the same sentence as a
  // wrong protocol.
  const url = URL.parse(link.trim());
  if (!url || !/^https?:$/.test(url.protocol)) throw new Error(t(NO_LINK));
  if (url.username || url.password) throw new Error(t('Use a link without a name and password in it.'));
  const player = PLAYERS.find(({ hosts }) => hosts.test(url.hostname));
  if (player) {
    const { site, place } = player;
    throw new Error(
      t('{site} gives no file at that link. Download your video in {place}, then pick it with Add videos.', {
        site,
        place,
      }),
    );
  }

  if (DRIVE.includes(url.hostname)) {
    // The id stands in the path after /d/ or in the `id` parameter. The parameter hasn't been
    // matched against anything yet, hence the test below; a folder link has neither and ends up as
    // an empty text, which fails it.
    const id = /\/d\/([\w-]{10,})/.exec(url.pathname)?.[1] ?? url.searchParams.get('id') ?? '';
    if (!DRIVE_ID.test(id)) {
      throw new Error(
        t("That Google Drive link isn't to a file. Open the file in Drive, click Share, and copy its link."),
      );
    }
    return `${DRIVE_DOWNLOADS}?${new URLSearchParams({ id, export: 'download', confirm: 't' })}`;
  }
  if (DROPBOX.includes(url.hostname)) {
    url.hostname = 'www.dropbox.com';
    // Removed first so that exactly one `dl` remains. The other parameters stay: "?rlkey=x&dl=0"
    // becomes "?rlkey=x&dl=1".
    url.searchParams.delete('dl');
    url.searchParams.append('dl', '1');
  }
  return url.href;
}
