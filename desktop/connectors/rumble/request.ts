/*
 * Puts one question to Rumble and gives the parsed answer, or throws an error whose message can be
 * shown as it is. `ask` follows redirects itself, then the status and the content are checked in
 * turn. Failures of the link have their own class, by which the caller tells them from passing
 * trouble.
 */
import { whyInsecure } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { clockAhead } from '../../lib/clockAhead.ts';
import { askOutside, type OutsideAnswer } from '../../lib/outside.ts';
import { isStandIn, type ServiceAddresses } from '../serviceAddresses.ts';
import { parse, type RumbleParsed } from './answer.ts';
import { validateUrl } from './link.ts';

/**
 * Three redirects make four requests at most.
 */
const REDIRECTS_MAX = 3;

/** Only another link helps. */
export class LinkRefused extends Error {}

interface Options {
  addresses: Pick<ServiceAddresses, 'rumble'>;
  t: Translate;
  timeoutMs: number;
}

/** Asks Rumble once. `aheadMs`: of this PC's clock. Fails with a sentence for the streamer, which never holds the link. */
export async function fetchState(
  link: string,
  options: Options,
): Promise<RumbleParsed & { aheadMs: number }> {
  const { addresses, t, timeoutMs } = options;

  /** The key travels along, so a redirect may lead only where the link itself might. */
  async function ask(url: string, redirects = REDIRECTS_MAX): Promise<OutsideAnswer> {
    const { origin, pathname, search } = new URL(url);
    const base = isStandIn('rumble', addresses) ? addresses.rumble : origin;
    // With `manual`, a redirect comes back as an answer, so its target can be checked before the
    // key is sent there.
    const answer = await askOutside(base + pathname + search, {
      headers: { accept: 'application/json' },
      redirect: 'manual',
      timeoutMs,
    });
    if (answer.status < 300 || answer.status > 399 || redirects === 0) return answer;
    // A relative target is resolved against the address just asked. A refused one is not followed:
    // the 302 itself is returned and ends below as an error with its status.
    const next = validateUrl(URL.parse(answer.headers.get('location') ?? '', url)?.href ?? '', t);
    return next.ok ? ask(next.url, redirects - 1) : answer;
  }

  const answer = await ask(link).catch((error: Error) => {
    const isLate = (error.cause as Error | undefined)?.name === 'TimeoutError';
    if (isLate) throw new Error(t('Rumble did not answer in time.'));
    throw new Error(
      whyInsecure(error, 'Rumble') ?? t('Could not reach Rumble. Check your internet connection.'),
    );
  });
  const { ok, status, body, text, headers } = answer;
  // What stands before Rumble's website answers with a page, whatever the link.
  if (status === 403 && text.trimStart().startsWith('<')) {
    throw new Error(
      t('Rumble lets no programs in just now. Your link may well be right; Sendaro keeps trying.'),
    );
  }
  // A 403 gets here only if its body is no page; checked earlier, a page would blame the link.
  if (status === 401 || status === 403) {
    throw new LinkRefused(t('Rumble did not accept this link. It may have been reset.'));
  }
  if (status === 429) throw new Error(t('Rumble asked the app to slow down.'));
  if (!ok) throw new Error(t('Rumble answered with an error ({status}).', { status }));
  const state = parse(body);
  // A good status is not enough: `{ message: 'hello' }` has no streams, followers or user id.
  if (!state.ok) {
    throw new LinkRefused(
      t('Rumble answered, but not with stream data. Check the link is the Live Stream API one.'),
    );
  }
  return { ...state, aheadMs: clockAhead(headers) };
}
