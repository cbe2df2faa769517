const SECOND = 1000;

/** So long each platform shows a stream that nobody sends any more. YouTube does until somebody ends it there. */
const LAGS = { twitch: 40 * SECOND, kick: 70 * SECOND, youtube: Number.POSITIVE_INFINITY, tiktok: 0 };
export type Site = keyof typeof LAGS;
export const SITES = Object.keys(LAGS) as Site[];
type Target = 'sendaro' | 'twitch';

/** What truly happens, whoever knows of it: who sends what where, and what platforms show. */
export function createWorld() {
  const obs = {
    isOpen: true,
    /** Where its button sends: to Sendaro, or past it. */
    target: 'sendaro' as Target,
    /** The stream that it sends, also while it only tries to. It counts anew each time its line is back. */
    stream: null as { to: Target; countedMs: number; isCut: boolean } | null,
    hasLine: true,
  };
  const simulcast = {
    /** Its media server takes what OBS sends. */
    isUp: false,
    /** The platforms that it sends that to, or what stands in for it. */
    sendsTo: new Set<Site>(),
    /** Those that are switched on, and those that refuse the streamer's key. */
    on: new Set<Site>(['twitch', 'kick']),
    refused: new Set<Site>(),
  };
  /** TikTok gets nothing from this PC. */
  const phone = { isOn: false };
  const sites = new Map(SITES.map(id => [id, { since: 0, sentAt: 0 }]));

  const arrives = () => obs.stream !== null && obs.hasLine && (obs.stream.to !== 'sendaro' || simulcast.isUp);

  return {
    obs,
    simulcast,
    phone,
    /** What OBS sends comes through. */
    arrives,
    /** It comes in here. */
    isFed: () => obs.stream?.to === 'sendaro' && arrives(),
    /** Who has a picture now. */
    viewers: () =>
      SITES.filter(id => {
        if (id === 'tiktok') return phone.isOn;
        const isDirect = obs.stream?.to === id && arrives();
        return isDirect || (simulcast.sendsTo.has(id) && !simulcast.refused.has(id));
      }),
    /** Since when a platform shows a stream; 0 while it shows none. */
    shownSince: (id: Site) => sites.get(id)!.since,
    endOn(id: Site) {
      sites.get(id)!.since = 0;
    },
    /** Platforms follow what they get. */
    pass(has: readonly Site[], now: number) {
      const { stream } = obs;
      if (stream) {
        const isCut = !arrives();
        if (!isCut) stream.countedMs = stream.isCut ? 0 : stream.countedMs + SECOND;
        stream.isCut = isCut;
      }
      for (const [id, site] of sites) {
        if (has.includes(id)) Object.assign(site, { since: site.since || now, sentAt: now });
        else if (now - site.sentAt >= LAGS[id]) site.since = 0;
      }
    },
  };
}
export type World = ReturnType<typeof createWorld>;
