import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';
import type { Lack } from './standing.ts';

export const toPlatforms = (platform?: PlatformId): Lack['way'] => ({
  label: t('Open Platforms'),
  go: () => tell('sendaro:open-connections', { platform }),
});

/**
 * From which chats a feature hears, of those that are chosen for it, and what is missing while there is none.
 * `whileOthers`: what helps somebody who is connected elsewhere, in place of another sign-in.
 */
export function whoFeeds(
  chosen: Readonly<Partial<Record<PlatformId, boolean>>>,
  connected: readonly PlatformId[],
  whileOthers?: (names: string) => Lack,
): { names: string; lacks: readonly Lack[] } {
  const fed = connected.filter(id => chosen[id]);
  if (fed.length > 0) return { names: formatList(fed.map(platformLabel)), lacks: [] };
  if (whileOthers && connected.length > 0) {
    return { names: '', lacks: [whileOthers(formatList(connected.map(platformLabel)))] };
  }
  const waiting = (Object.keys(chosen) as PlatformId[]).filter(id => chosen[id]);
  if (waiting.length === 0) {
    return { names: '', lacks: [{ says: t('No platform is chosen. Switch one on below.') }] };
  }
  const [platform, another] = waiting;
  const says = another
    ? t('None of the chosen platforms is connected yet.')
    : t("{platform} isn't connected yet.", { platform: platformLabel(platform!) });
  return { names: '', lacks: [{ says, way: toPlatforms(another ? undefined : platform) }] };
}
