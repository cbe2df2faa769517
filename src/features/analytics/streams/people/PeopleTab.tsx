import { SectionCard } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { StreamDetailProps } from '../StreamDetail.tsx';
import { Alerts } from './Alerts.tsx';
import { Everyone } from './Everyone.tsx';
import { FirstTimers } from './FirstTimers.tsx';
import { Gifts } from './Gifts.tsx';
import { TiktokJoiners } from './TiktokJoiners.tsx';

/** Who was there, and what they gave. */
export const PeopleTab = ({ stream, before }: StreamDetailProps) => (
  <>
    <div className="stats-pair">
      <SectionCard title={t('First-time chatters')}>
        <FirstTimers stream={stream} />
      </SectionCard>
      <SectionCard title={t('Everyone who chatted')}>
        <Everyone stream={stream} />
      </SectionCard>
    </div>
    <div className="stats-pair">
      <SectionCard title={t('Gifts')}>
        <Gifts stream={stream} />
      </SectionCard>
      <SectionCard title={t('Alerts')}>
        <Alerts stream={stream} />
      </SectionCard>
    </div>
    {stream.tiktokJoiners > 0 && (
      <SectionCard title={t('TikTok joiners who chatted')}>
        <TiktokJoiners stream={stream} before={before} />
      </SectionCard>
    )}
  </>
);
