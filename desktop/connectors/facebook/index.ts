/*
 * Finds a Facebook live in a hidden signed-in window and reports its new comments, driven by a
 * state machine. Whatever occurs, from a changed setting to a finished look, goes as an event
 * through `happened`, which asks `nextFacebookPhase` for the next phase and lets `enter` start
 * that phase's work or timer. Work that takes time runs through `alone`, one piece at a time, and
 * its result is dropped if the phase has changed meanwhile. The phase object itself is the token
 * for that, compared by identity and not by name.
 */
import type { FacebookReaderStatus, FacebookState } from '#shared/contract/facebook.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut } from '#shared/settings/rules.ts';
import type { Shell, WebRequest } from '../../shell/index.ts';
import { createSignedInPage } from '../signedInPage/index.ts';
import { ASKS_FOR_PASSWORD } from './pageScripts.ts';
import { type FacebookEvent, type FacebookPhase, isAtRest, nextFacebookPhase } from './phase.ts';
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
  /** `isOver`: Facebook says that the live has ended. */
  onStateChange: (status: FacebookReaderStatus, isOver: boolean) => void;
}

const READ_MS = 1000;
const NOT_FOUND_AFTER = 4;
const MAX_ERROR = 200;

/**
 * Events without an entry here end a phase without a line in the log.
 */
const STOPPED: { [event in FacebookEvent & string]?: string } = {
  newTarget: 'page changed',
  signOut: 'signed out',
  loginWall: 'Facebook wants you to sign in again',
  liveOver: 'live ended',
  stop: 'app quit',
};

/**
 * Matches hosts such as video.xx.fbcdn.net or video-a.xx.fbcdn.net, but not scontent.xx.fbcdn.net,
 * so ordinary pictures still load.
 */
const VIDEO_HOST = /^video[.-].*\bfbcdn\.net$/i;
const isPicture = ({ type, address }: WebRequest) =>
  type === 'media' || (URL.canParse(address) && VIDEO_HOST.test(new URL(address).hostname));

/**
 * Reads the comments of the streamer's own Facebook live as a signed-in visitor sees them: Facebook has no other way
 * for an app. It never writes anything there.
 */
export function createFacebook({ shell, t, address, breadcrumb, onMessage, onStateChange }: Deps) {
  const wanted = { enabled: false, typed: '', target: { kind: 'self' } as FacebookTarget };
  let streaming = false;
  let phase: FacebookPhase = { name: 'idle' };
  /** Ends the timer of the phase. */
  let leavePhase = () => {};
  /** A look or a read: never two at once, since they share the window. */
  let running: Promise<unknown> | null = null;
  const stats = { startedAt: 0, looks: 0, lastError: '' };

  // The callbacks use `site` and `reading`, which are declared only below. They must not be called
  // before this call has returned and both are set.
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
      // The address is checked first, so the script runs only on the site's own pages. A page can
      // ask for the password at an address that isn't a login one, hence the second check.
      async isPast(window) {
        const shown = window.address();
        const isOther = site.owns(shown) && !isLoginUrl(shown, site);
        return isOther && !(await window.run(ASKS_FOR_PASSWORD, 'isolated'));
      },
    },
    hiddenWindow: { title: msg('Facebook chat reader'), width: 1280, height: 900 },
    // The sign-in window is left alone; only the hidden one goes without video.
    blocks: (request, fromHiddenWindow) => fromHiddenWindow && isPicture(request),
    isWorking: () => !isAtRest(phase),
    onCrash(reason) {
      stats.lastError = `page crashed: ${reason}`;
    },
    onSignIn(signedIn) {
      breadcrumb(`facebook:${signedIn ? 'signed-in' : 'signed-out'}`);
      if (signedIn) happened('signIn');
      happened('changed');
      emitState();
    },
    // The order counts: the sign-in is told first, then the conditions are looked at anew, and
    // only then is a look asked for.
    onSignInClosed() {
      // A look while the streamer still typed may have met the wall again.
      happened('signIn', 'changed', 'look');
      emitState();
    },
  });
  const { page, site } = facebook;
  const reading = createReading({ page, site, onMessage });

  const mayLook = () => wanted.enabled && facebook.user() !== '' && wanted.target.kind !== 'error';

  // The first match wins, so the order ranks the reasons: a login wall hides a bad target, for
  // example. A phase of 'reading' whose reading isn't on yet falls through and shows as 'looking'.
  // Not finding a live is reported only while streaming, from the fourth miss on.
  function state(): FacebookState {
    if (!wanted.enabled) return 'off';
    if (!facebook.isKnown()) return 'waiting';
    if (!facebook.user()) return 'signed_out';
    if (phase.name === 'loginWall') return 'login_wall';
    if (wanted.target.kind === 'error') return 'bad_target';
    if (phase.name === 'reading' && reading.isOn()) return 'reading';
    if (streaming && 'misses' in phase && phase.misses >= NOT_FOUND_AFTER) return 'not_found';
    return streaming || !isAtRest(phase) ? 'looking' : 'waiting';
  }

  // Folds the phases into three names for the outside. The two `stats` are spread in as copies, so
  // a status that was handed out doesn't change later.
  function getStatus(): FacebookReaderStatus {
    const { enabled, typed, target } = wanted;
    return {
      state: state(),
      enabled,
      signedIn: facebook.user() !== '',
      signingIn: facebook.isSigningIn(),
      streaming,
      phase: isAtRest(phase) ? 'idle' : phase.name === 'reading' ? 'reading' : 'looking',
      target: typed,
      targetError: target.kind === 'error' ? t(target.error, { example: `${site.domain}/YourPage` }) : '',
      liveUrl: phase.name === 'reading' ? phase.liveUrl : '',
      available: true,
      ...stats,
      ...reading.stats,
      lastUrl: page.lastAddress(),
    };
  }
  const emitState = (isOver = false) => onStateChange(getStatus(), isOver);

  // The event 'changed' doesn't say what changed, so the reason is worked out from the present
  // settings. It is empty while looking is still allowed.
  function whyStopped(event: FacebookEvent) {
    if (event !== 'changed') return typeof event === 'string' ? STOPPED[event] : '';
    if (mayLook()) return '';
    return wanted.enabled ? 'not signed in' : 'turned off';
  }

  // The surroundings are gathered anew for each event, and each event starts from the phase that
  // the one before it left. Getting the same object back means that nothing happens; a new object
  // is entered even if its name is the same.
  function happened(...events: FacebookEvent[]) {
    for (const event of events) {
      const before = phase;
      const around = { mayLook: mayLook(), streaming, isOneVideo: wanted.target.kind === 'video' };
      phase = nextFacebookPhase(before, event, around);
      if (phase !== before) enter(phase, before, event);
    }
  }

  // The old phase's timer goes first, so that two phases never have timers at once. `phase` is
  // already the new one here, which the work started below relies on when it compares.
  function enter(next: FacebookPhase, before: FacebookPhase, event: FacebookEvent) {
    leavePhase();
    leavePhase = () => {};
    if (isAtRest(next)) {
      const why = whyStopped(event);
      if (why && !isAtRest(before)) console.log(`[facebook] stopped (${why})`);
      page.close();
    }
    if (next.name === 'searching') {
      if (streaming) stats.startedAt ||= Date.now();
      void search(next);
    } else if (next.name === 'reading') {
      // The phase is passed along to every read, so a read that outlives it can tell.
      const reads = setInterval(readOnce, READ_MS, next);
      leavePhase = () => clearInterval(reads);
    } else if ('nextLookMs' in next && next.nextLookMs) {
      // A `nextLookMs` of 0 sets no timer; the phase then lasts until another event.
      const look = setTimeout(happened, next.nextLookMs, 'look');
      leavePhase = () => clearTimeout(look);
    }
  }

  /** Answers what came of it, unless the phase is over by then. */
  async function alone(mine: FacebookPhase, step: () => Promise<FacebookEvent | null>) {
    // A loop, because several callers may wait for the same work: the first to wake takes
    // `running`, and the others must wait again. Nothing is awaited between this check and setting
    // `running`, which is what keeps the work single.
    while (running) await running;
    if (phase !== mine) return null;
    // Errors become the event 'failed', so `running` never rejects and those waiting for it
    // needn't catch. An error from a phase that is over isn't recorded.
    const going = step().catch((error: Error): FacebookEvent => {
      if (phase === mine) stats.lastError = cut(error.message, MAX_ERROR);
      return 'failed';
    });
    running = going;
    const event = await going;
    running = null;
    return phase === mine ? event : null;
  }

  function metLoginWall(shown: string): FacebookEvent {
    console.log('[facebook] Facebook is asking to sign in again');
    breadcrumb('facebook:login-wall', { url: shown.slice(0, 80) });
    return 'loginWall';
  }

  // The address of a single video is taken as the live without a search. For other targets
  // `goesOn` lets the search notice that its phase is over.
  async function findLive(goesOn: () => boolean) {
    const { target } = wanted;
    if (target.kind === 'video') return { live: target.url };
    const found = await searchLive({
      page,
      site,
      pages: landingUrls(target, facebook.user(), site),
      goesOn,
    });
    if (found && 'live' in found) {
      console.log('[facebook] found the live:', found.live);
      breadcrumb('facebook:live-found');
    }
    return found;
  }

  async function search(mine: FacebookPhase) {
    const event = await alone(mine, async () => {
      stats.looks++;
      const found = await findLive(() => phase === mine);
      if (!found) return 'missed';
      const wall = 'live' in found ? await reading.begin(found.live) : found.loginWall;
      // `wall` is the address at which Facebook asked for the sign-in. The second test is for a
      // `loginWall` that is empty, which is still a wall.
      return wall || !('live' in found) ? metLoginWall(wall) : { found: found.live };
    });
    // Without an event the phase was over before the look was done, and whoever ended it has
    // already set the next one.
    if (event) happened(event);
    emitState();
  }

  async function readOnce(mine: FacebookPhase) {
    // Skips this turn instead of queueing in `alone`. With a read each second, one that takes 3.5
    // seconds would otherwise leave others waiting behind it.
    if (running) return;
    const wasOn = reading.isOn();
    const event = await alone(mine, async () => {
      const found = await reading.read();
      if (found === 'loginWall') return metLoginWall(page.address());
      if (found !== 'over') return null;
      // A live that was over before its reading got going also gives 'liveOver', but isn't logged
      // as one that ended.
      if (reading.isOn()) {
        console.log('[facebook] the live ended');
        breadcrumb('facebook:live-ended', { chats: reading.stats.chats });
      }
      return 'liveOver';
    });
    // One read that fails costs nothing: the next one is due soon.
    if (event && event !== 'failed') happened(event);
    else if (reading.isOn() === wasOn) return;
    emitState(event === 'liveOver');
  }

  return {
    getStatus,
    openSignIn() {
      happened('signIn');
      facebook.openSignIn();
    },
    showReader: page.show,

    /** Reads whether somebody is signed in, and starts. */
    async init() {
      await facebook.open();
      // The app may have been started again in the middle of a live.
      happened('changed', 'look');
      emitState();
    },

    // Saving the same target again while enabled sends only 'changed', without asking for a new
    // look. `wanted` is updated before the events, since they are judged by it.
    configure({ enabled, target }: { enabled: boolean; target: string }) {
      const typed = target.trim();
      const moved = typed !== wanted.typed;
      const isNew = moved || (enabled && !wanted.enabled);
      Object.assign(wanted, { enabled, typed, target: parseTarget(typed, site) });
      if (moved) happened('newTarget');
      happened('changed');
      if (isNew) happened('look');
      emitState();
    },

    noteStreaming(on: boolean) {
      if (on === streaming) return;
      streaming = on;
      happened('changed');
      emitState();
    },

    /** After sleep the page's own connection may be dead while it still looks alive. */
    wake() {
      // The phase is left as it is, so its timer of reads goes on.
      if (phase.name === 'reading') page.close();
    },

    // The event goes out before the session is cleared, so that the work is told to stop first.
    // Clearing may fail; the events after it are sent either way.
    async signOut() {
      happened('signOut');
      try {
        await facebook.signOut();
      } catch (error) {
        console.warn('[facebook] sign-out: clearing session failed:', (error as Error).message);
      }
      happened('signIn', 'changed');
      emitState();
    },

    stop() {
      happened('stop');
      facebook.stop();
    },
  };
}
export type Facebook = ReturnType<typeof createFacebook>;
