import type { TikTokPageStatus } from '#shared/contract/tiktok.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import type { Members } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import type { Shell } from '../../shell/index.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { createSignedInPage } from '../signedInPage/index.ts';
import { openDecoder } from '../tiktok/decoder.ts';
import { createRun, noCounts, type Run } from './run.ts';
import { isVideoRequest } from './video.ts';

interface Deps {
  shell: Pick<Shell, 'app' | 'createWindow' | 'partition'>;
  addresses: Pick<ServiceAddresses, 'tiktokSite'>;
  breadcrumb: (kind: string, fields?: Members) => void;
  t: Translate;
  /** A line of chat, as the normal feed brings it. */
  onChat: (data: Members) => unknown;
  onStateChange: (status: TikTokPageStatus) => void;
}

const AREA = 'tiktok/page';

/**
 * The second way to the same chat: TikTok's own live page in a hidden window, signed in as the streamer. It can only
 * add lines: whatever happens to it, the normal feed goes on.
 */
export function createTiktokPage({ shell, addresses, breadcrumb, t, onChat, onStateChange }: Deps) {
  let username = '';
  let enabled = true;
  let available = true;
  let live: { isOn: boolean; since: number } = { isOn: false, since: 0 };
  let run: Run | null = null;
  /** The counts of a run outlast it. */
  let last: Pick<Run, 'counts' | 'types'> = { counts: noCounts(), types: new Map() };
  let toldSignedOut = false;

  const log = (...words: unknown[]) => console.log(`[${AREA}]`, ...words);
  const note = (name: string, fields?: Members) => breadcrumb(`tiktokPage:${name}`, fields);

  const site = createSignedInPage({
    shell,
    t,
    area: AREA,
    name: 'TikTok',
    address: addresses.tiktokSite,
    partition: 'persist:tiktok-page',
    cookie: 'sessionid',
    signInWindow: { path: '/login', title: msg('Sign in to TikTok'), width: 520, height: 800 },
    hiddenWindow: { title: msg('TikTok capture page'), width: 1280, height: 800 },
    blocks: isVideoRequest,
    isWorking: () => run !== null,
    onOpened: window => run?.listenTo(window),
    onCrash: reason => run?.noteCrash(reason),
    onSignIn(signedIn) {
      note(signedIn ? 'signed-in' : 'signed-out');
      if (signedIn) {
        toldSignedOut = false;
        void ensureRunning();
      } else stop('signed out');
      emit();
    },
  });

  function state(): TikTokPageStatus['state'] {
    if (!enabled) return 'off';
    if (!site.user()) return 'signed_out';
    return run ? run.state() : 'waiting';
  }

  const getStatus = (): TikTokPageStatus => ({
    state: state(),
    enabled,
    signedIn: site.user() !== '',
    running: run !== null,
    username,
    available,
    ...last.counts,
    types: Object.fromEntries(last.types),
  });

  const emit = () => void guard(AREA, 'telling its state', () => onStateChange(getStatus()));

  const isWanted = () => !run && enabled && username !== '' && live.isOn && site.isKnown();

  async function ensureRunning() {
    if (!isWanted()) return;
    if (!site.user()) {
      if (toldSignedOut) return;
      toldSignedOut = true;
      log('not signed in to TikTok: page feed stays off (primary feed unaffected)');
      return emit();
    }
    // The normal feed has loaded it by now.
    const decoder = await openDecoder().catch(() => null);
    available = decoder !== null;
    if (!decoder || !isWanted() || !site.user()) return;
    log(`starting capture for @${username}`);
    note('start', { username });
    run = createRun({
      page: site.page,
      address: `${site.site.root}/@${username}/live`,
      decoder,
      log,
      breadcrumb: note,
      primaryAwaySince: () => (live.isOn ? null : live.since),
      onChat,
      onNews: emit,
      onOver: stop,
    });
    last = run;
    run.start();
    emit();
  }

  function stop(reason: string) {
    if (!run) return;
    const ending = run;
    run = null;
    ending.stop(reason);
    emit();
  }

  return {
    getStatus,
    isCapturing: () => state() === 'capturing',
    refreshSignedIn: site.refresh,
    openSignIn: site.openSignIn,
    showCapturePage: site.page.show,

    /** Reads the sign-in; until then nothing starts. */
    async init() {
      await site.open();
      void ensureRunning();
      emit();
    },

    configure(next: { username: string; enabled: boolean }) {
      const name = next.username.trim().replace(/^@/, '').toLowerCase();
      const changed = name !== username;
      username = name;
      enabled = next.enabled;
      if (!enabled) stop('disabled');
      else if (changed) stop('channel changed');
      void ensureRunning();
      emit();
    },

    /**
     * The normal feed knows when the streamer is live, also where EulerStream doesn't let it in: then all chat comes
     * from here. Its drops don't matter, only that it was switched off.
     */
    notePrimary({ state: now, live: isShown = false }: Pick<ConnectionStatus, 'state' | 'live'>) {
      const wasOn = live.isOn;
      const isOn = now === 'connected' || (now === 'error' && isShown);
      if (isOn || wasOn) live = { isOn, since: Date.now() };
      if (isOn && !wasOn) void ensureRunning();
      if (now === 'idle') stop('tiktok disconnected');
    },

    /** Fails when the sign-in stays on disk; the status says so too. */
    async signOut() {
      stop('signed out');
      try {
        await site.signOut();
      } finally {
        emit();
      }
    },

    shutdown() {
      stop('app quit');
      site.stop();
    },
  };
}
export type TiktokPage = ReturnType<typeof createTiktokPage>;
