import type { Settings } from '#shared/settings/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { useEditedProfile } from '../profiles/chatProfiles.ts';

/** Lets the profile that is being edited follow the global value again, if it has one of its own. */
export function FollowGlobal({ name, label }: { name: keyof Settings; label: string }) {
  const { removeProfileOverride } = useAppWindow();
  const profile = useEditedProfile();
  if (!profile || !(name in profile.overrides)) return null;
  return (
    <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => removeProfileOverride(name)}>
      {label}
    </button>
  );
}
