import { SectionCard, SwitchRow } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { BackupCard } from './BackupCard.tsx';
import { ImportCommandsCard } from './ImportCommandsCard.tsx';
import { ShareCodesCard } from './ShareCodesCard.tsx';

function ReportsCard() {
  const { updateSetting } = useAppWindow();
  return (
    <SectionCard title={t('Usage and error reports')}>
      <SwitchRow
        label={t('Share usage and error reports')}
        hintInline={t(
          'Which features and settings you use, what kinds of sources your OBS has, and errors you hit, so we can fix problems faster. Never your chat, screen, keys, typing or the names of your scenes.',
        )}
        checked={useSetting('shareUsageReports')}
        onChange={on => updateSetting('shareUsageReports', on)}
      />
    </SectionCard>
  );
}

/** What the streamer keeps, moves and shares. */
export default function DataPage() {
  return (
    <div className="panel-columns">
      <div>
        <BackupCard />
        <ReportsCard />
      </div>
      <div>
        {/* The bot's commands lead here. */}
        <div id="import-commands">
          <ImportCommandsCard />
        </div>
        <ShareCodesCard />
      </div>
    </div>
  );
}
