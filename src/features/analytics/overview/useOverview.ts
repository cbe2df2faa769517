import { useEffect, useRef, useState } from 'react';
import { apiRequest } from '../../../services/api.ts';
import { keep, recall } from '../../../services/stored.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { DAY, MINUTE } from '../formats.ts';
import { useAsked } from '../useAsked.ts';
import { RANGES, type RangeKey } from './ranges.ts';

const STORED = 'analytics:overviewRange';
const USUAL: RangeKey = '30d';
/** All of the range is read anew, so not as often as the running stream. */
const LIVE_MS = 5 * MINUTE;

const isRange = (value: string | null): value is RangeKey => value !== null && Object.hasOwn(RANGES, value);

export function useRange() {
  const [range, setRange] = useState(() => {
    const stored = recall(STORED);
    return isRange(stored) ? stored : USUAL;
  });
  return [
    range,
    (next: RangeKey) => {
      setRange(next);
      keep(STORED, next);
    },
  ] as const;
}

/**
 * The numbers of a range up to now, asked anew when a stream begins or ends, and now and then while one runs. `liveId`:
 * 0 while none does, and null as long as nobody knows.
 */
export function useOverview(range: RangeKey, liveId: number | null) {
  const overview = useAsked(range, () => {
    const to = Date.now();
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    const query = { from: String(to - RANGES[range].days * DAY), to: String(to), timeZone };
    return apiRequest('GET /api/metrics/overview', { query });
  });
  const { ask } = overview;
  const before = useRef(liveId);
  useEffect(() => {
    if (before.current !== null && before.current !== liveId) void ask();
    before.current = liveId;
  }, [liveId, ask]);
  usePoll(ask, liveId ? LIVE_MS : null, { atOnce: false });
  return overview;
}
