import type { Broadcast } from '#shared/contract/index.ts';
import type { SharedStreamInfo } from '#shared/contract/streamInfo.ts';
import { cut, isText, own, toText } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../connectors/cloudLink/index.ts';
import { createJobs } from '../../../lib/inTurn.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import type { Store } from '../../../store/index.ts';
import type { StreamInfoEditor } from '../../streamInfo/index.ts';
import { createAgreement } from './agreement.ts';

const TITLE_MAX = 140;
const TARGETS = ['twitch', 'youtube', 'kick'] as const;

interface Title {
  title: string;
  /** By its name. */
  category: string;
}
interface State extends Title {
  /** When it was last set here; 0 before that. */
  at: number;
  /** The account has yet to hear of it. */
  isOwed: boolean;
  /** What the account said last: only what differs from it was changed there. */
  said: Title | null;
}

interface Deps {
  cloud: CloudLink;
  store: Pick<Store, 'settings'>;
  keeper: Keeper;
  streamInfo: Pick<StreamInfoEditor, 'apply'>;
  broadcast: Broadcast;
}

const isSame = (one: Title | null, other: Title) =>
  one?.title === other.title && one.category === other.category;

/** One stream title and category for the app and the website. */
export function createStreamInfoShare({ cloud, store, keeper, streamInfo, broadcast }: Deps) {
  const jobs = createJobs('infoShare');
  const agreement = createAgreement<State>({
    keeper,
    name: 'stream-info-share.json',
    area: 'infoShare',
    start: () => ({ title: '', category: '', at: 0, isOwed: false, said: null }),
    account: cloud.account,
  });
  const isSignedIn = () => cloud.status().signedIn;

  function view(): SharedStreamInfo {
    const { title, category, at } = agreement.now();
    return { title, category, at, signedIn: isSignedIn() };
  }
  function set({ title, category }: Title, isOwed: boolean) {
    agreement.change({ title, category, at: Date.now(), isOwed });
    broadcast('streamInfoShared', { info: view() });
  }

  /** What the account holds; null while it can't be asked. */
  async function read(): Promise<Title | null> {
    const { status, body } = await cloud.forward({ method: 'GET', path: '/api/relay/status' });
    const shown = own(body, 'status');
    const title = own(shown, 'streamTitle');
    if (status !== 200 || !isText(title)) return null;
    return { title, category: toText(own(own(shown, 'streamCategory'), 'name')) };
  }

  async function send() {
    const { title, category, said } = agreement.now();
    const body = { streamTitle: title, ...(category && { streamCategory: { name: category } }) };
    const { status } = await cloud.forward({ method: 'POST', path: '/api/stream-info', body });
    // The next look finds that the account lacks it.
    if (status !== 200) return console.warn(`[infoShare] the account didn't take the title (${status})`);
    // Without a category it keeps the one it has, and it may have shortened the title: nobody changed that there.
    const kept = (await read()) ?? { title, category: category || said?.category || '' };
    agreement.change({ category: category || kept.category, isOwed: false, said: kept });
  }

  /** Where the app sends the stream itself, it also tells the platforms. */
  async function applyHere({ title, category }: Title, before: Title) {
    const { relay, streamInfo: saved } = store.settings;
    const chosen = TARGETS.filter(id => own(saved.applyTo, id) !== false);
    if (relay.where !== 'pc' || !title || chosen.length === 0) return;
    const isNew = category !== '' && category !== before.category;
    const hasOwnTitle = (id: string) => own(saved.custom, id) === true;
    const targets = chosen.filter(id => !hasOwnTitle(id));
    const followers = chosen.filter(id => isNew && hasOwnTitle(id) && own(saved.ownCategory, id) === '');
    const results = {
      ...(await streamInfo.apply({ title, ...(isNew && { category }), targets })),
      ...(followers.length > 0 && (await streamInfo.apply({ category, targets: followers }))),
    };
    // One that doesn't know the category refuses the title too.
    const refused = isNew ? targets.filter(id => results[id]?.ok === false) : [];
    if (refused.length > 0) Object.assign(results, await streamInfo.apply({ title, targets: refused }));
    const outcome = Object.entries(results).map(([platform, { ok }]) => `${platform} ${ok ? 'ok' : 'no'}`);
    console.log("[infoShare] the website's title applied:", outcome.join(', '));
  }

  const pull = () =>
    jobs.add('reading the title', async () => {
      if (!isSignedIn()) return;
      const theirs = await read();
      if (!theirs) return;
      const { said: before, isOwed, ...here } = agreement.now();
      const isNews = before !== null && !isSame(before, theirs);
      agreement.change({ said: theirs });
      if (isSame(here, theirs)) return;
      // Set here while the account was out of reach.
      if (isOwed && !isNews) return send();
      if (before && !isNews) return;
      set(theirs, false);
      if (isNews) await applyHere(theirs, before);
    });

  return {
    view,
    onOpen: pull,
    async onSync(change: unknown) {
      if (own(change, 'what') === 'stream-info') await pull();
    },
    /** The streamer set it here, and a platform took it. */
    pushLocal: (info: Title) =>
      jobs.add('sending the title', async () => {
        const title = cut(toText(info.title).trim(), TITLE_MAX);
        if (!title) return;
        set({ title, category: toText(info.category).trim() || agreement.now().category }, true);
        if (isSignedIn()) await send();
      }),
  };
}
export type StreamInfoShare = ReturnType<typeof createStreamInfoShare>;
