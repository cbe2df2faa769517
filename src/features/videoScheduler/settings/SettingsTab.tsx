import './settings.css';
import type { SchedulerData } from '#shared/contract/videoScheduler.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { PLATFORM_LIST } from '../platforms.tsx';
import { CloudCard } from './CloudCard.tsx';
import { ConnectionRow } from './ConnectionRow.tsx';
import { GeneralCard } from './GeneralCard.tsx';
import { StorageCard } from './StorageCard.tsx';

interface SettingsTabProps {
  data: Pick<SchedulerData, 'settings' | 'connections'>;
  onSave: () => Promise<void>;
}

export const SettingsTab = ({ data, onSave }: SettingsTabProps) => (
  <div className="panel-columns">
    <div>
      <CloudCard onSave={onSave} />
      <StorageCard />
    </div>
    <div>
      <SectionCard title={t('Platform connections')}>
        <p className="sd-hint">
          {fillSlot(
            t('Click {x} on a platform to add your access token. YouTube uses your sign-in from Platforms.'),
            <b>{t('Connect')}</b>,
          )}
        </p>
        {PLATFORM_LIST.map(({ id }) => (
          <ConnectionRow key={id} platform={id} connection={data.connections[id]} onSaved={onSave} />
        ))}
      </SectionCard>
      <GeneralCard settings={data.settings} onSave={onSave} />
    </div>
  </div>
);
