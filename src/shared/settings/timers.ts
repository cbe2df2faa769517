import { asText, group, type Kept, list, notFalse, oneOf, plainId, record, truthy, whole } from './rules.ts';
import { section } from './schema.ts';

/** The longest countdown: 30 days. */
export const MAX_SEC = 2_592_000;
/** The most that one event may add. */
export const DAY_SEC = 86_400;

const seconds = whole(0, MAX_SEC, 0);
const added = whole(0, DAY_SEC, 0);
const milliseconds = whole(0, Number.MAX_SAFE_INTEGER, 0);

/** Holds its runtime state too, so that a running countdown survives a restart. */
export const timer = record(
  {
    id: plainId,
    name: asText(80, 'Timer'),
    durationSec: value => seconds(value) || 300,
    showOnOverlay: notFalse,
    finishedText: asText(120),
    state: oneOf(['idle', 'running', 'paused', 'finished']),
    endsAt: milliseconds,
    remainingMs: milliseconds,
    /** 0: events may add time without end. */
    maxSec: seconds,
    /** Seconds that an event adds. */
    addTime: group({
      enabled: truthy,
      sub: added,
      giftSub: added,
      per100Bits: added,
      perTip: added,
      per100Coins: added,
      follow: added,
      raid: added,
    }),
  },
  ({ id }) => id !== '',
);
export type StreamTimer = Kept<typeof timer>;

export const timeLeft = (
  { state, endsAt, remainingMs }: Pick<StreamTimer, 'state' | 'endsAt' | 'remainingMs'>,
  now: number,
) => Math.max(0, state === 'running' ? endsAt - now : remainingMs);

export const sanitizeTimerItems = list(20, timer);

export const timers = section({
  enabled: true,
  items: sanitizeTimerItems,
  overlay: {
    fontFamily: 'Nunito',
    fontSize: 72,
    fontWeight: 800,
    textColor: '#ffffff',
    labelColor: '#d6d0ff',
    labelSize: 22,
    showLabel: true,
    align: 'center',
    shadow: true,
    bgColor: '#0b0b10',
    bgOpacity: 0,
    borderRadius: 16,
    hideWhenIdle: false,
    hideWhenFinished: false,
  },
});
