import { SectionCard } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { StreamDetailProps } from '../StreamDetail.tsx';
import { ChatSpikes } from './ChatSpikes.tsx';
import { QuietStretches } from './QuietStretches.tsx';

/** When chat went wild, and when nobody wrote. */
export const MomentsTab = (props: StreamDetailProps) => (
  <div className="stats-pair">
    <SectionCard title={t('Chat spikes')}>
      <ChatSpikes {...props} />
    </SectionCard>
    <SectionCard title={t('Quiet stretches')}>
      <QuietStretches {...props} />
    </SectionCard>
  </div>
);
