import { resolveCapability } from '#shared/platforms/capabilities.ts';
import { queryPlatforms } from '#shared/platforms/list.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { standingOf, usePlatformFacts } from '../../platforms/index.ts';

/** What a platform never tells, it tells in no state. */
const ANY_STATE = { enabled: true, connected: true, authed: true };

/** How a count of new followers reads. Where no platform that is on tells them, 0 would be a lie. */
export function useNewFollowers() {
  const facts = usePlatformFacts();
  const on = queryPlatforms({ kind: 'streaming' }).filter(({ id }) => {
    const { isSetUp, isOn } = standingOf(id, facts);
    return isSetUp && isOn;
  });
  const answers = on.map(platform => resolveCapability(platform, 'hasFollowerIdentity', ANY_STATE, t));
  const why = answers.some(({ supported }) => supported) ? '' : (answers[0]?.reason ?? '');
  return (count: number): { value: string; tip?: string } =>
    why && count === 0 ? { value: '–', tip: t(why) } : { value: `+${formatNumber(count)}` };
}
