import './fields.css';
import { CHAT_SETTING_GROUPS, type ChatSettingGroup } from '#shared/chatSettingGroups.ts';
import { ResetConfirm } from '../../../components/controls/index.ts';
import { SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { useEditedProfile } from '../profiles/chatProfiles.ts';

/** The overlay that is being edited: all profiles', or one profile's own. */
export function ChatSource() {
  const profile = useEditedProfile();
  return (
    <SourceCard
      address={profile ? `/?obs=1&profile=${encodeURIComponent(profile.id)}` : '/?obs=1'}
      hint={t('Uses your Chat Overlay settings. The one most streams need.')}
    />
  );
}

/** What each tab of the look ends with. A profile that is being edited has a card of its own that puts it back. */
export function TabEnd({ group, label }: { group: ChatSettingGroup; label: string }) {
  const { resetGroupToDefaults } = useAppWindow();
  const isGlobal = !useEditedProfile();
  return (
    <>
      {isGlobal && (
        <div className="group-reset">
          <ResetConfirm label={label} onConfirm={() => resetGroupToDefaults(CHAT_SETTING_GROUPS[group])} />
        </div>
      )}
      <ChatSource />
    </>
  );
}
