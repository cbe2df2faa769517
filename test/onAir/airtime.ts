import type { App, Setup } from './app.ts';
import type { Site, World } from './world.ts';

const MINUTE = 60_000;
/** After a longer break it is another stream. */
const BREAK_MS = 3 * MINUTE;

/** Since when somebody but the streamer has a stream, as somebody would say who sees all of it. */
export function createAirtime(world: World, { hasObs }: Setup) {
  const { obs, simulcast } = world;
  /** `isClear`: the app is able to know it. */
  let air = { since: 0, until: 0, isClear: true };
  /** OBS had viewers with the stream that it sends. */
  let hadViewers = false;
  let sentUntil = 0;
  /** How the last stream ended, where the app saw it. */
  let brokeOff: boolean | null = null;
  let seenOn = '';

  const isSent = () => simulcast.sendsTo.size > 0;
  /** Platforms are sent what stands in for the stream. */
  const isHeld = () => isSent() && !world.isFed();
  /** No platform has it now, and each may again in the next moment. */
  function comesBack(isPrivate: boolean) {
    const isPast = obs.stream?.to === 'twitch';
    if (isHeld()) return true;
    if (!hadViewers || (!isPast && (isPrivate || simulcast.on.size === 0))) return false;
    return isSent() || (hasObs && !world.arrives());
  }

  return {
    now: () => air,
    brokeOff: () => brokeOff,
    follow(has: readonly Site[], app: App | null, now: number) {
      const breakMs = now - air.until;
      if (has.some(id => id !== 'tiktok')) sentUntil = now;
      hadViewers = obs.stream !== null && (hadViewers || now - sentUntil < BREAK_MS);
      if (has.length === 0 && !comesBack(app?.isPrivate() === true)) return;
      const isOnTiktokAlone = has.join() === 'tiktok';
      const isVague = isOnTiktokAlone || has.includes('youtube');
      const isOther = has.length > 0 && has.join() !== seenOn;
      const isNew = breakMs > BREAK_MS;
      // A chat connection doesn't say which stream it stands for, nor does YouTube, which may have stayed open.
      const isUnclearBreak = breakMs > 2 * MINUTE && breakMs < (isVague ? 16 : 5) * MINUTE;
      const isMissed = !app && (isOther || isOnTiktokAlone || now - sentUntil > BREAK_MS);
      air = {
        since: isNew ? now : air.since,
        until: now,
        isClear: (isNew || air.isClear) && !isUnclearBreak && !isMissed,
      };
      seenOn = has.join();
      if (obs.stream || world.phone.isOn) brokeOff = null;
    },
    /** What the app can't know from here on: it was closed, or nobody tells it. */
    blur() {
      air.isClear = false;
    },
    /** `isBroken`: null where the app can't say so. */
    ends(isBroken: boolean | null, now: number) {
      if (isBroken === null || now - air.until <= 1000) brokeOff = hadViewers ? isBroken : null;
    },

    /** How the record may call it. */
    phases(has: readonly Site[], isPrivate: boolean) {
      if (isHeld()) return ['held'];
      if (has.length > 0) return ['live'];
      if (!obs.stream) return ['off', 'ended'];
      if (world.arrives() && !isSent()) return ['private'];
      if (comesBack(isPrivate)) return isSent() ? ['live', 'connecting'] : ['live'];
      if (world.arrives()) return ['connecting'];
      return hasObs ? ['connecting', 'private'] : ['off', 'ended'];
    },
  };
}
