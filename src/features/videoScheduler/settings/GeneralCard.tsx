import { useState } from 'react';
import type { SchedulerSettings } from '#shared/contract/videoScheduler.ts';
import { Field, SecretInput, SectionCard, SelectMenu, ToldLine } from '../../../components/controls/index.ts';
import { isSourceRun } from '../../../experimental.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAppInfo } from '../../../services/appInfo.ts';
import { CONTENT_CATEGORIES } from '../categories.ts';
import { useSaving } from './useSaving.ts';

const NEW_YORK = 'America/New_York';
const ZONES = Intl.supportedValuesOf('timeZone');

interface GeneralCardProps {
  settings: SchedulerSettings;
  onSave: () => Promise<void>;
}

export function GeneralCard({ settings: saved, onSave }: GeneralCardProps) {
  const { isSaving, told, save } = useSaving();
  // The key is saved by itself.
  const { claudeApiKey: _, ...others } = saved;
  const [settings, setSettings] = useState(others);
  const change = (fields: Partial<SchedulerSettings>) => setSettings({ ...settings, ...fields });
  const hasAi = isSourceRun(useAppInfo());
  const zone = settings.timezone || NEW_YORK;

  async function store(fields: Partial<SchedulerSettings>) {
    const isDone = await save(async () => {
      await apiRequest('POST /api/video-scheduler/settings', { body: { settings: fields } });
      return t('Settings saved');
    });
    if (isDone) await onSave();
  }
  return (
    <SectionCard title={t('General settings')}>
      <Field label={t('Timezone')}>
        <SelectMenu
          value={zone}
          options={[...new Set([zone, NEW_YORK, ...ZONES])].sort().map(value => ({ value, label: value }))}
          onChange={timezone => change({ timezone })}
        />
      </Field>
      <Field label={t('Default content category')}>
        <SelectMenu
          value={settings.contentCategory || 'gaming'}
          options={CONTENT_CATEGORIES.map(({ value, label }) => ({ value, label: t(label) }))}
          onChange={contentCategory => change({ contentCategory })}
        />
      </Field>
      {hasAi && (
        <Field
          label={t('Claude API key (for best time analysis)')}
          hintInline={t('The global Claude key from your app settings is used if this is empty.')}
        >
          <SecretInput
            saved={saved.claudeApiKey}
            placeholder={t('sk-ant-… (leave blank to use the global key)')}
            onSave={claudeApiKey => store({ claudeApiKey })}
          />
        </Field>
      )}
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={isSaving} onClick={() => store(settings)}>
          {isSaving ? t('Saving…') : t('Save settings')}
        </button>
        <ToldLine told={told} />
      </div>
    </SectionCard>
  );
}
