/*
 * Checks a link before anything is sent to it, and gives its normalized form or a sentence for the
 * streamer. The first check that fails decides the sentence. Targets of redirects pass through
 * here as well.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';

const HOSTS = ['rumble.com', 'www.rumble.com'];
const PATH_PREFIX = '/-livestream-api/get-data';

export type CheckedLink = { ok: true; url: string } | { ok: false; error: string };

/** The link that a streamer copies from Rumble's Live Stream API page. It carries a key, so it may lead nowhere else. */
export function validateUrl(pasted: string, t: Translate): CheckedLink {
  const refuse = (error: string) => ({ ok: false as const, error });
  const text = pasted.trim();
  if (!text) return refuse(t('Paste your Live Stream API link from Rumble.'));
  const link = URL.parse(text);
  if (!link) return refuse(t('That is not a link. Copy it from Rumble: Account, Live Stream API.'));
  if (link.protocol !== 'https:') return refuse(t('The link must start with https.'));
  if (!HOSTS.includes(link.hostname)) {
    return refuse(t('That link is not from Rumble. Copy the one on your Live Stream API page.'));
  }
  // Only the beginning has to match, so `get-data-2` passes too.
  if (!link.pathname.startsWith(PATH_PREFIX)) {
    return refuse(
      t('That is a Rumble link, but not the Live Stream API one. Copy it from Account, Live Stream API.'),
    );
  }
  if (!link.searchParams.get('key')) {
    return refuse(t('The link has no key in it. Copy the whole link from Rumble.'));
  }
  return { ok: true, url: link.href };
}
