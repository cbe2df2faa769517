/*
 * Serves the public page's settings, checks a wished name and counts the mails asked for. The
 * page, the names taken and the switches sit in one state object that is returned as it is, so a
 * test changes the answers by changing it.
 */
import { type Members, own, toText } from '#shared/settings/rules.ts';
import type { SignIns } from './signIns.ts';

const SITES = {
  twitch: 'twitch.tv',
  youtube: 'youtube.com',
  kick: 'kick.com',
  tiktok: 'tiktok.com',
  x: 'x.com',
};
const LABELS: Record<string, string> = { x: 'X', youtube: 'YouTube', tiktok: 'TikTok' };
/**
 * Names without an entry get a capital letter: "kick" becomes "Kick".
 */
const label = (id: string) => LABELS[id] ?? id[0]!.toUpperCase() + id.slice(1);

/** The streamer's public page. */
export function createChannelPage({ answer }: SignIns) {
  const state = {
    page: {
      name: '',
      title: '',
      bio: '',
      links: [] as unknown[],
      mode: 'channels',
      enabled: false,
      theme: 'indigo',
    } as Members,
    suggestions: [{ platform: 'twitch', url: 'https://www.twitch.tv/owlcasts', label: 'Twitch' }],
    emailVerified: true,
    /** Of other streamers. */
    taken: new Set(['sendaro']),
    mailsSent: 0,
  };
  // Taken is overwritten with undefined so that JSON leaves it out. The address stays empty until
  // the page has a name.
  const view = () => ({
    ...state,
    taken: undefined,
    platforms: Object.entries(SITES).map(([id, host]) => ({ id, host, label: label(id) })),
    url: state.page.name ? `https://sendaro.test/u/${state.page.name}` : '',
    base: 'https://sendaro.test/u/',
    limits: { title: 40, bio: 160, links: 12 },
  });
  const problemOf = (name: string) => {
    if (name.length < 3) return 'Use at least 3 letters.';
    return state.taken.has(name) ? 'Somebody else has that address.' : '';
  };

  answer('GET /channel-page', () => ({ body: view() }));
  answer('GET /channel-page/name', ({ query }) => ({ body: { problem: problemOf(query.get('n') ?? '') } }));
  answer('POST /channel-page', ({ body }) => {
    // A refused name leaves the former page as it was. An accepted body replaces the page whole.
    const error = problemOf(toText(own(body, 'name')));
    if (error) return { status: 400, body: { error } };
    state.page = body as Members;
    return { body: view() };
  });
  answer('POST /account/verify-email', () => {
    state.mailsSent += 1;
    return { body: { ok: true } };
  });
  return state;
}
