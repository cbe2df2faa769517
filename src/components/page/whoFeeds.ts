import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';
import type { Lack } from './standing.ts';

/** From which chats a feature hears, of those that are chosen for it, and what is missing while there is none. */
export function whoFeeds(
  chosen: Readonly<Partial<Record<PlatformId, boolean>>>,
  connected: readonly PlatformId[],
): { names: string; lacks: readonly Lack[] } {
  const fed = connected.filter(id => chosen[id]);
  if (fed.length > 0) return { names: formatList(fed.map(platformLabel)), lacks: [] };
  const lack: Lack = Object.values(chosen).some(Boolean)
    ? {
        says: t('None of the chosen platforms is connected yet.'),
        way: { label: t('Open Platforms'), go: () => tell('sendaro:open-connections') },
      }
    : { says: t('No platform is chosen. Switch one on below.') };
  return { names: '', lacks: [lack] };
}
