import type { Broadcast } from '#shared/contract/index.ts';
import type { SharedStreamInfo } from '#shared/contract/streamInfo.ts';
import { cut, isText, own, toText } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../connectors/cloudLink/index.ts';
import type { Store } from '../../../store/index.ts';
import type { StreamInfoEditor } from '../../streamInfo/index.ts';
import { createAgreement } from './agreement.ts';
import { createJobs } from './jobs.ts';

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
  /** What the account said last: only what differs from it was changed there. */
  said: Title | null;
}

interface Deps {
  cloud: CloudLink;
  store: Pick<Store, 'settings'>;
  path: string;
  streamInfo: Pick<StreamInfoEditor, 'apply'>;
  broadcast: Broadcast;
}

const isSame = (one: Title | null, other: Title) =>
  one?.title === other.title && one.category === other.category;

/** One stream title and category for the app and the website. */
export function createStreamInfoShare({ cloud, store, path, streamInfo, broadcast }: Deps) {
  const jobs = createJobs('infoShare');
  const agreement = createAgreement<State>({
    path,
    area: 'infoShare',
    start: () => ({ title: '', category: '', at: 0, said: null }),
    account: cloud.account,
  });
  const isSignedIn = () => cloud.status().signedIn;

  function view(): SharedStreamInfo {
    const { title, category, at } = agreement.now();
    return { title, category, at, signedIn: isSignedIn() };
  }
  function set({ title, category }: Title) {
    agreement.change({ title, category, at: Date.now() });
    broadcast('streamInfoShared', { info: view() });
  }

  async function send() {
    const { title, category, said } = agreement.now();
    const body = { streamTitle: title, ...(category && { streamCategory: { name: category } }) };
    const { status } = await cloud.forward({ method: 'POST', path: '/api/stream-info', body });
    // The next look finds that the account lacks it.
    if (status === 200) {
      // Without a category, the account keeps the one it has.
      const now = { title, category: category || (said?.category ?? '') };
      agreement.change({ ...now, said: now });
    } else console.warn(`[infoShare] the account didn't take the title (${status})`);
  }

  /** Where the app sends the stream itself, it also tells the platforms. */
  async function applyHere({ title, category }: Title) {
    const { relay, streamInfo: saved } = store.settings;
    const targets = TARGETS.filter(id => own(saved.applyTo, id) !== false);
    if (relay.where !== 'pc' || !title || targets.length === 0) return;
    const results = await streamInfo.apply({ title, ...(category && { category }), targets });
    const outcome = Object.entries(results).map(([platform, { ok }]) => `${platform} ${ok ? 'ok' : 'no'}`);
    console.log("[infoShare] the website's title applied:", outcome.join(', '));
  }

  const pull = () =>
    jobs.add('reading the title', async () => {
      if (!isSignedIn()) return;
      const { status, body } = await cloud.forward({ method: 'GET', path: '/api/relay/status' });
      const shown = own(body, 'status');
      const title = own(shown, 'streamTitle');
      if (status !== 200 || !isText(title)) return;
      const theirs = { title, category: toText(own(own(shown, 'streamCategory'), 'name')) };

      const { said: before, at, ...here } = agreement.now();
      const isFirst = before === null;
      agreement.change({ said: theirs });
      if (isSame(here, theirs)) return;
      // Set here while the account was out of reach.
      if (at > 0 && (isFirst || isSame(before, theirs))) return send();
      set(theirs);
      if (!isFirst) await applyHere(theirs);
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
        set({ title, category: toText(info.category).trim() || agreement.now().category });
        if (isSignedIn()) await send();
      }),
    stop: agreement.stop,
  };
}
export type StreamInfoShare = ReturnType<typeof createStreamInfoShare>;
