import { vi } from 'vitest';
import { isOnAir } from '#shared/live.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { createAirtime } from './airtime.ts';
import { type App, type Disk, openApp, type Setup } from './app.ts';
import { createWorld, SITES, type Site } from './world.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
/** Whoever is asked now and then tells so late at most. */
const LATE_MS = MINUTE;
/** Until everybody had time to tell, and platforms to notice an end. */
const SETTLED_MS = 8 * MINUTE;
const NOT_LIVE = 'Not live on';

/** One streamer's evening: what they do, what happens to them, and what Sendaro says of it that isn't so. */
export function createEvening(setup: Setup) {
  const world = createWorld();
  const { obs, simulcast, phone } = world;
  const disk: Disk = new Map();
  const air = createAirtime(world, setup);
  const faults = new Set<string>();
  let app: App | null = openApp(world, disk, setup);
  let wokeAt = 0;

  const complain = (isWrong: boolean, fault: string) => void (isWrong && faults.add(fault));

  function follow() {
    const now = Date.now();
    const has = world.viewers();
    world.pass(has, now);
    air.follow(has, app, now);
    if (!app) return;
    const isShown = SITES.some(id => id !== 'youtube' && world.shownSince(id) > 0);
    const isUnseen = !isShown && now - Math.max(air.now().until, wokeAt) > LATE_MS;
    const isGreeted = app.told.splice(0).includes('stream_session_start');
    complain(isUnseen && isOnAir(app.live.view().phase), 'what nobody sees counts as a stream');
    complain(isUnseen && isGreeted, 'actions greet viewers of what nobody sees');
  }
  async function pass(ms: number) {
    for (let passed = 0; passed < ms; passed += SECOND) {
      await vi.advanceTimersByTimeAsync(SECOND);
      follow();
    }
  }

  function endObs(isCrash: boolean) {
    const isWatched = obs.stream?.to === 'twitch' || simulcast.on.size > 0;
    const isTold = app && setup.hasObs && isWatched && !phone.isOn;
    if (obs.stream) air.ends(isTold ? isCrash : null, Date.now());
    Object.assign(obs, { stream: null, hasLine: true });
  }
  const steps = {
    async start() {
      const isTaken = obs.target === 'twitch' || simulcast.isUp;
      if (!obs.isOpen || obs.stream || !isTaken) return;
      // To whoever can't ask OBS, Twitch only hasn't noticed the last end.
      if (!setup.hasObs && obs.target === 'twitch' && world.shownSince('twitch') > 0) air.blur();
      app?.obsSays('STARTING');
      obs.stream = { to: obs.target, countedMs: 0, isCut: false };
      await pass(SECOND);
      app?.obsSays('STARTED');
      // Of what is shorter, nobody hears.
      await pass(5 * SECOND);
    },
    async stop() {
      app?.obsSays('STOPPING');
      endObs(false);
      app?.obsSays('STOPPED');
      await pass(3 * SECOND);
    },
    loseLine() {
      if (!obs.stream) return;
      obs.hasLine = false;
      app?.obsSays('RECONNECTING');
    },
    getLine() {
      if (obs.hasLine) return;
      obs.hasLine = true;
      app?.obsSays('RECONNECTED');
    },
    /** OBS tries no more. */
    async giveUp() {
      if (obs.hasLine) return;
      endObs(true);
      app?.obsSays('STOPPED');
      await pass(3 * SECOND);
    },
    /** The streamer closes it, and agrees that its stream ends so. */
    async closeObs() {
      app?.obsCloses();
      endObs(false);
      obs.isOpen = false;
      await app?.followLink();
      await pass(3 * SECOND);
    },
    async crash() {
      endObs(true);
      obs.isOpen = false;
      await app?.followLink();
      await pass(3 * SECOND);
    },
    openObs() {
      obs.isOpen = true;
      return app?.followLink();
    },
    /** To Sendaro, or past it. */
    turnObs() {
      if (!obs.stream) obs.target = obs.target === 'twitch' ? 'sendaro' : 'twitch';
    },

    beginTest() {
      if (!obs.stream || world.arrives()) app?.beginTest();
    },
    goLive: () => app?.goLive(),
    usePhone() {
      phone.isOn = !phone.isOn;
    },
    switchOnOrOff(id: Site) {
      if (obs.stream && !world.arrives()) return;
      if (!simulcast.on.delete(id)) simulcast.on.add(id);
    },
    refuseOrTake(id: Site) {
      if (!simulcast.refused.delete(id)) simulcast.refused.add(id);
    },
    endThere(id: Site) {
      if (!world.viewers().includes(id)) world.endOn(id);
    },

    /** The PC sleeps till tomorrow, and the app may stay open. */
    async sleep() {
      if (obs.stream || phone.isOn) return;
      await pass(MINUTE);
      simulcast.sendsTo.clear();
      vi.setSystemTime(Date.now() + 10 * 60 * MINUTE);
      wokeAt = Date.now();
      world.pass([], wokeAt);
      await pass(5 * SECOND);
    },
    closeApp() {
      if (!app) return;
      // It has heard of no stream yet.
      if (!isOnAir(app.live.view().phase)) air.blur();
      air.ends(null, Date.now());
      app.close();
      app = null;
    },
    openApp() {
      app ??= openApp(world, disk, setup);
    },
  };

  function compareHome(has: readonly Site[], { live, home, isPrivate }: App) {
    const { phase } = live.view();
    const { key, sub = '', pill = '' } = home();
    const isLive = key === 'live' || key === 'livetrouble';
    // It also tells why nobody gets what is on its way.
    const isWhy = key === 'livetrouble' && phase === 'connecting';
    // Then it names the platform that OBS streams the test to itself.
    const isSeenTest = key === 'test' && isPrivate() && obs.stream?.to === 'twitch';
    complain(!isSeenTest && isLive !== (isOnAir(phase) || isWhy), `Home says "${key}" of what is ${phase}`);

    const [, named = ''] = /^On (.+?)\. /.exec(sub) ?? [];
    for (const id of SITES) {
      const label = platformLabel(id);
      const isSeen = has.includes(id);
      const isLeftOut = named !== '' && isSeen && !named.includes(label) && !setup.silent.includes(id);
      complain(isLeftOut || (!isSeen && named.includes(label)), `Home says "${sub}" of ${has}`);
      // One trouble hides another, and an OBS that nobody can ask may well stream there itself.
      const isTold = pill.includes(label) || (key === 'livetrouble' && !pill.startsWith(NOT_LIVE));
      const isWanted = simulcast.on.has(id) && !isPrivate() && (setup.hasObs || obs.target !== id);
      complain(phase === 'live' && isWanted && !isSeen && !isTold, `Home has no word of ${label}`);
    }
  }
  function compare(now: App) {
    const { phase, startedAt, brokeOff } = now.live.view();
    const has = world.viewers();
    const wanted = air.phases(has, now.isPrivate());
    complain(!wanted.includes(phase), `the record says "${phase}" of what is ${wanted.join(' or ')}`);
    const isOn = isOnAir(phase);
    const { since, isClear } = air.now();
    const aheadMs = since - startedAt;
    complain(
      isOn && isClear && Math.abs(aheadMs) > LATE_MS,
      `the clock is ${aheadMs / SECOND} seconds ahead`,
    );
    const isBroken = air.brokeOff() ?? brokeOff;
    complain(
      phase === 'ended' && brokeOff !== isBroken,
      `the record says ${isBroken ? 'not ' : ''}that it broke off`,
    );
    complain(isOn === (now.uptime() === 'Stream is offline.'), '!uptime says otherwise');
    complain(isOn !== ['onair', 'paused'].includes(now.deck() ?? ''), `the deck says "${now.deck()}"`);
    compareHome(has, now);
  }

  return {
    steps,
    pass,
    /** Once everybody had time to tell. */
    async faults() {
      steps.openApp();
      await pass(SETTLED_MS);
      compare(app!);
      return [...faults];
    },
    end: steps.closeApp,
  };
}
export type Step = keyof ReturnType<typeof createEvening>['steps'];
