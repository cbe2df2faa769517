/*
 * Lists what was done on the team and by whom, with times relative to now. Email addresses pass
 * through the streamer mode mask wherever they can turn up: as the actor's name, in the tooltip
 * and inside the detail text.
 */
import { SectionCard } from '../../../components/controls/index.ts';
import { formatRelative, t } from '../../../i18n/index.ts';
import { useMask } from '../../streamerMode/index.ts';
import { activityWords } from './activityWords.ts';
import type { TeamLogEntry } from './useTeam.ts';

const ADDRESSES = /[^\s@]+@[^\s@]+\.[^\s@:]+/g;

/**
 * An actor without a name is shown by masked address. For the account's own entries the word "You"
 * replaces the name and there is no tooltip.
 */
export function TeamActivityLog({ log }: { log: readonly TeamLogEntry[] }) {
  const mask = useMask('email');
  return (
    <SectionCard title={t('What your team did')}>
      {log.length === 0 && (
        <p className="sd-hint">
          {t('Nothing yet. Every change a teammate makes shows here, with who made it.')}
        </p>
      )}
      <ul className="team-log">
        {log.map(({ id, you, actorName, actorEmail, action, detail, at }) => (
          <li key={id}>
            <span>
              <b title={you ? undefined : mask(actorEmail)} translate={you ? undefined : 'no'}>
                {you ? t('You') : actorName || mask(actorEmail)}
              </b>{' '}
              {activityWords(action, detail.replace(ADDRESSES, mask))}
            </span>
            <time className="sd-hint">{formatRelative(at)}</time>
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
