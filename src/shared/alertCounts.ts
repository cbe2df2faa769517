interface Counted {
  subs: number;
  /** Gifts, and the subscriptions in them. Older versions only counted the gifts, and a timeline counts them all at once. */
  giftSubs: number;
  giftSubsTotal?: number;
  follows: number;
  raids: number;
  cheers: number;
  tips: number;
  rewards: number;
  superchats: number;
  shares: number;
  members: number;
}

export const giftedSubsOf = ({ giftSubs, giftSubsTotal = 0 }: Pick<Counted, 'giftSubs' | 'giftSubsTotal'>) =>
  Math.max(giftSubs, giftSubsTotal);

export const subsOf = (counts: Pick<Counted, 'subs' | 'giftSubs' | 'giftSubsTotal'>) =>
  counts.subs + giftedSubsOf(counts);

/** What counts as an alert of a stream, by the kind under which they are listed. */
export const ALERT_COUNTS = {
  subs: subsOf,
  follows: ({ follows }: Counted) => follows,
  raids: ({ raids }: Counted) => raids,
  cheers: ({ cheers }: Counted) => cheers,
  tips: ({ tips }: Counted) => tips,
  rewards: ({ rewards }: Counted) => rewards,
  superchats: ({ superchats }: Counted) => superchats,
  shares: ({ shares }: Counted) => shares,
  members: ({ members }: Counted) => members,
} as const;

export const alertsOf = (counts: Counted) =>
  Object.values(ALERT_COUNTS).reduce((sum, count) => sum + count(counts), 0);
