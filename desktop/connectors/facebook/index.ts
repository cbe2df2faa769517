import type { FacebookReaderStatus, FacebookState } from '#shared/contract/facebook.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut } from '#shared/settings/rules.ts';
import { createTimers } from '../../lib/timers.ts';
import type { Shell, WebRequest } from '../../shell/index.ts';
import { createSignedInPage } from '../signedInPage/index.ts';
import { ASKS_FOR_PASSWORD } from './pageScripts.ts';
import { createReading } from './reading.ts';
import { searchLive } from './search.ts';
import { type FacebookTarget, isLoginUrl, landingUrls, parseTarget } from './target.ts';

interface Deps {
  shell: Pick<Shell, 'app' | 'createWindow' | 'partition'>;
  t: Translate;
  /** Facebook's own, or a stand-in's. */
  address: string;
  breadcrumb: (kind: string, payload?: Record<string, unknown>) => void;
  onMessage: Parameters<typeof createReading>[0]['onMessage'];
  onStateChange: (status: FacebookReaderStatus) => void;
}

const LIVE_LOOK_MS = 30_000;
const IDLE_LOOK_MS = 5 * 60_000;
const READ_MS = 1000;
const NOT_FOUND_AFTER = 4;
const MAX_ERROR = 200;

const VIDEO_HOST = /^video[.-].*\bfbcdn\.net$/i;
const isPicture = ({ type, address }: WebRequest) =>
  type === 'media' || (URL.canParse(address) && VIDEO_HOST.test(new URL(address).hostname));

/**
 * Reads the comments of the streamer's own Facebook live as a signed-in visitor sees them: Facebook has no other way
 * for an app. It never writes anything there.
 */
export function createFacebook({ shell, t, address, breadcrumb, onMessage, onStateChange }: Deps) {
  const timers = createTimers();
  let enabled = false;
  let typed = '';
  let target: FacebookTarget = { kind: 'self' };
  let streaming = false;
  let phase: FacebookReaderStatus['phase'] = 'idle';
  let liveUrl = '';
  let loginWall = false;
  let looks = 0;
  let looksWithoutLive = 0;
  let startedAt = 0;
  let lastError = '';
  let stopped = false;
  /** A look or a read: never two at once, since they share the window. */
  let running: Promise<void> | null = null;
  let lastLook = 0;
  let cancelLook = () => {};
  let reads: NodeJS.Timeout | undefined;
  let idleLooks: NodeJS.Timeout | undefined;

  const facebook = createSignedInPage({
    shell,
    t,
    area: 'facebook',
    name: 'Facebook',
    address,
    partition: 'persist:facebook-page',
    cookie: 'c_user',
    signInWindow: {
      path: '/login/',
      title: msg('Sign in to Facebook'),
      width: 520,
      height: 760,
      async isPast(window) {
        const shown = window.address();
        const isOther = site.owns(shown) && !isLoginUrl(shown, site);
        return isOther && !(await window.run(ASKS_FOR_PASSWORD, 'isolated'));
      },
    },
    hiddenWindow: { title: msg('Facebook chat reader'), width: 1280, height: 900 },
    blocks: (request, fromHiddenWindow) => fromHiddenWindow && isPicture(request),
    isWorking: () => phase !== 'idle',
    onCrash(reason) {
      lastError = `page crashed: ${reason}`;
    },
    onSignIn(signedIn) {
      breadcrumb(`facebook:${signedIn ? 'signed-in' : 'signed-out'}`);
      if (signedIn) loginWall = false;
      reconcile();
      emitState();
    },
    onSignInClosed() {
      // A look while the streamer still typed may have met the wall again.
      loginWall = false;
      reconcile();
      lookNow();
      emitState();
    },
  });
  const { page, site } = facebook;
  const reading = createReading({ page, site, onMessage });

  const wantsToLook = () =>
    enabled && facebook.user() !== '' && !loginWall && !stopped && target.kind !== 'error';

  function state(): FacebookState {
    if (!enabled) return 'off';
    if (!facebook.isKnown()) return 'waiting';
    if (!facebook.user()) return 'signed_out';
    if (loginWall) return 'login_wall';
    if (target.kind === 'error') return 'bad_target';
    if (phase === 'reading' && reading.isOn()) return 'reading';
    if (streaming && looksWithoutLive >= NOT_FOUND_AFTER) return 'not_found';
    return streaming || phase !== 'idle' ? 'looking' : 'waiting';
  }

  const getStatus = (): FacebookReaderStatus => ({
    state: state(),
    enabled,
    signedIn: facebook.user() !== '',
    signingIn: facebook.isSigningIn(),
    streaming,
    phase,
    target: typed,
    targetError: target.kind === 'error' ? t(target.error, { example: `${site.domain}/YourPage` }) : '',
    liveUrl,
    available: true,
    startedAt,
    looks,
    ...reading.stats,
    lastError,
    lastUrl: page.lastAddress(),
  });
  const emitState = () => onStateChange(getStatus());

  /** Its failure costs the others nothing: the next one is due soon. */
  async function alone(step: () => Promise<void>) {
    running = step().catch(error => {
      if (phase !== 'idle') lastError = cut(String((error as Error).message), MAX_ERROR);
    });
    await running;
    running = null;
  }

  function noteLoginWall(shown: string) {
    if (!loginWall) {
      loginWall = true;
      console.log('[facebook] Facebook is asking to sign in again');
      breadcrumb('facebook:login-wall', { url: shown.slice(0, 80) });
    }
    goIdle('Facebook wants you to sign in again');
  }

  function leaveWindow() {
    cancelLook();
    clearInterval(reads);
    phase = 'idle';
    liveUrl = '';
    page.close();
  }

  function goIdle(reason: string) {
    if (phase !== 'idle') console.log(`[facebook] stopped (${reason})`);
    leaveWindow();
    emitState();
  }

  async function startReading(url: string) {
    const wall = await reading.begin(url);
    if (wall) return noteLoginWall(wall);
    phase = 'reading';
    liveUrl = url;
    cancelLook();
    clearInterval(reads);
    reads = setInterval(readOnce, READ_MS);
  }

  async function search() {
    looks++;
    if (target.kind === 'video') return startReading(target.url);
    const pages = landingUrls(target, facebook.user(), site);
    const found = await searchLive({ page, site, pages, goesOn: wantsToLook });
    if (found && 'loginWall' in found) return noteLoginWall(found.loginWall);
    if (!found) return void looksWithoutLive++;
    looksWithoutLive = 0;
    console.log('[facebook] found the live:', found.live);
    breadcrumb('facebook:live-found');
    await startReading(found.live);
  }

  /** The first look after a stop waits for what was stopped. Of several that wait, the last one counts. */
  async function look() {
    phase = 'looking';
    const mine = ++lastLook;
    while (running) await running;
    if (mine !== lastLook || phase !== 'looking') return;
    await alone(search);
    if (mine !== lastLook) return;
    if (phase === 'looking') {
      if (streaming) scheduleLook(LIVE_LOOK_MS);
      else leaveWindow();
    }
    emitState();
  }

  const scheduleLook = (ms: number) => {
    cancelLook();
    cancelLook = timers.after(ms, look);
  };

  /** For a live that began on the phone. */
  function lookNow() {
    if (!streaming && phase === 'idle' && wantsToLook()) void look();
  }

  /** Without a stream, Facebook is opened only now and then. */
  function restartIdleLooks() {
    clearInterval(idleLooks);
    if (!streaming && wantsToLook()) idleLooks = setInterval(lookNow, IDLE_LOOK_MS);
  }

  function endLive() {
    if (reading.isOn()) {
      console.log('[facebook] the live ended');
      breadcrumb('facebook:live-ended', { chats: reading.stats.chats });
    }
    if (!streaming) {
      goIdle('live ended');
      return restartIdleLooks();
    }
    clearInterval(reads);
    liveUrl = '';
    phase = 'looking';
    // A pasted link may have been early, and there is nothing else to look at.
    scheduleLook(target.kind === 'video' ? IDLE_LOOK_MS : LIVE_LOOK_MS);
    emitState();
  }

  async function readOnce() {
    if (running || phase !== 'reading') return;
    await alone(async () => {
      const wasOn = reading.isOn();
      const found = await reading.read();
      if (found === 'loginWall') noteLoginWall(page.address());
      else if (found === 'over') endLive();
      else if (reading.isOn() !== wasOn) emitState();
    });
  }

  /** Brings what runs in line with the switch, the sign-in and the stream. */
  function reconcile() {
    restartIdleLooks();
    if (!wantsToLook()) {
      if (phase !== 'idle') goIdle(enabled ? 'not signed in' : 'turned off');
    } else if (streaming) {
      if (phase !== 'idle') return;
      looksWithoutLive = 0;
      startedAt ||= Date.now();
      void look();
    } else if (phase === 'looking' && !running) leaveWindow();
  }

  return {
    getStatus,
    openSignIn() {
      loginWall = false;
      facebook.openSignIn();
    },
    showReader: page.show,

    /** Reads whether somebody is signed in, and starts. */
    async init() {
      await facebook.open();
      reconcile();
      // The app may have been started again in the middle of a live.
      lookNow();
      emitState();
    },

    configure(wanted: { enabled: boolean; target: string }) {
      const text = wanted.target.trim();
      const moved = text !== typed;
      const isNew = moved || (wanted.enabled && !enabled);
      enabled = wanted.enabled;
      typed = text;
      target = parseTarget(text, site);
      if (moved && phase !== 'idle') goIdle('page changed');
      reconcile();
      if (isNew) lookNow();
      emitState();
    },

    noteStreaming(on: boolean) {
      if (on === streaming) return;
      streaming = on;
      reconcile();
      emitState();
    },

    /** After sleep the page's own connection may be dead while it still looks alive. */
    wake() {
      if (phase === 'reading') page.close();
    },

    async signOut() {
      goIdle('signed out');
      try {
        await facebook.signOut();
      } catch (error) {
        console.warn('[facebook] sign-out: clearing session failed:', (error as Error).message);
      }
      loginWall = false;
      reconcile();
      emitState();
    },

    stop() {
      stopped = true;
      goIdle('app quit');
      clearInterval(idleLooks);
      facebook.stop();
    },
  };
}
export type Facebook = ReturnType<typeof createFacebook>;
