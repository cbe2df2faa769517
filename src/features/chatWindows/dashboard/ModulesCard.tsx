/*
 * Gathers on/off pills that write in three ways. `SectionPill` flips the `enabled` field inside a
 * setting, `SettingPill` flips a setting that is itself a boolean, and `KofiPill` posts to an
 * endpoint and reads the config back into the live state. The first two go through `useSave`, so
 * their tick waits for the save.
 */
import { useEffect } from 'react';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../../../live/index.tsx';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { Card, Pill, Pills, useSave } from './Pill.tsx';

/** The switch of a whole section. */
function SectionPill({
  name,
  label,
}: {
  /**
   * Only settings that hold an object with an `enabled` flag fit here.
   */
  name: 'music' | 'triggers' | 'ttsPill' | 'nowPlaying';
  label: string;
}) {
  const { enabled } = useSetting(name);
  const save = useSave();
  return (
    <Pill
      label={label}
      on={enabled}
      onPress={() => save(page => page.updateNestedSetting(name, 'enabled' as never, !enabled as never))}
    />
  );
}

function SettingPill({ name, label }: { name: 'showAlerts' | 'tiktokShowJoins'; label: string }) {
  const on = useSetting(name);
  const save = useSave();
  return <Pill label={label} on={on} onPress={() => save(page => page.updateSetting(name, !on))} />;
}

function KofiPill() {
  const { live } = useAppWindow();
  const { enabled } = useLive('kofi');
  /** No frame tells of its switch. */
  async function ask() {
    // A failed read becomes null and leaves the known Ko-fi state as it was; a good one is merged
    // over it.
    const kofi = await apiRequest('GET /api/kofi/config').catch(() => null);
    if (kofi) live.kofi.change(old => ({ ...old, ...kofi }));
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once, when the card appears.
  useEffect(() => void ask(), []);
  return (
    <Pill
      label="Ko-fi"
      on={enabled}
      onPress={async () => {
        // The answer is held while the switch is read back, then returned, because the pill needs
        // it to show its tick and `ask` gives nothing.
        const answer = await apiPostWithToast('POST /api/kofi/config', { body: { enabled: !enabled } });
        await ask();
        return answer;
      }}
    />
  );
}

/** Parts of the app that a streamer turns on and off while live. */
export const ModulesCard = () => (
  <Card title={t('Modules')}>
    <Pills>
      <SectionPill name="music" label={t('Songs')} />
      <KofiPill />
      <SectionPill name="triggers" label={t('Webhooks')} />
      <SettingPill name="showAlerts" label={t('Alerts')} />
      <SectionPill name="ttsPill" label={t('TTS pill')} />
      <SettingPill name="tiktokShowJoins" label={t('Joins')} />
      <SectionPill name="nowPlaying" label={t('Now playing')} />
    </Pills>
  </Card>
);
