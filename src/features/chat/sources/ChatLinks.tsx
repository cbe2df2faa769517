/*
 * Shows the row of the main chat overlay, with a button that adds a profile, and below it a row
 * for each profile. The profiles are in the settings, while the set of unfolded rows is kept here
 * by id and is gone once the component unmounts. Adding, changing and removing all go through
 * `updateSetting`, and the rows follow from the setting.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { MOST_PROFILES } from '#shared/settings/profiles.ts';
import { tellIfFull } from '../../../components/controls/index.ts';
import { CopyUrlRow } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useEditedProfile } from '../profiles/chatProfiles.ts';
import { newChatProfile } from '../profiles/lists.ts';
import type { SourceLink } from './links.ts';
import { ProfileRow } from './ProfileRow.tsx';
import { Still } from './Still.tsx';

/** The chat overlay, and its copies for further scenes. */
export function ChatLinks({ link: { address, label, hint } }: { link: SourceLink }) {
  const { updateSetting, chooseProfile } = useAppWindow();
  const profiles = useSetting('chatProfiles');
  const edited = useEditedProfile();
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  // Needs a query in `address` already, because the profiles' rows append `&profile=` and their
  // encoded id to it.
  const url = PC_ORIGIN + address;

  function add() {
    if (tellIfFull(profiles, MOST_PROFILES)) return;
    const profile = newChatProfile(profiles, n => t('Chat overlay custom {n}', { n }));
    updateSetting('chatProfiles', [...profiles, profile]);
    // The new profile starts with its editor unfolded. It has to be a new Set: React would take
    // the old one, even with an id added, for no change.
    setOpen(new Set([...open, profile.id]));
  }
  function remove(id: string) {
    // The next new profile may get its id, and must not find itself being edited.
    if (id === edited?.id) chooseProfile('chat', null);
    // Filters the list as it is when the update is applied, not the one from this render.
    updateSetting('chatProfiles', all => removeById(all, id));
  }
  // Rows fold independently: with a and b open, toggling a leaves b, and toggling c gives a, b and
  // c.
  function toggle(id: string) {
    const others = [...open].filter(one => one !== id);
    setOpen(new Set(open.has(id) ? others : [...others, id]));
  }

  return (
    <>
      <CopyUrlRow
        still={<Still of={address} />}
        label={t(label)}
        hint={t(hint)}
        url={url}
        extra={
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            title={t('Add a copy of the chat overlay with some settings changed, for a second scene')}
            onClick={add}
          >
            <Plus size={14} aria-hidden="true" />
            {t('Profile')}
          </button>
        }
      />
      {profiles.map(profile => (
        <ProfileRow
          key={profile.id}
          profile={profile}
          url={`${url}&profile=${encodeURIComponent(profile.id)}`}
          open={open.has(profile.id)}
          onToggle={() => toggle(profile.id)}
          onChange={patch => updateSetting('chatProfiles', all => changeById(all, profile.id, patch))}
          onDelete={() => remove(profile.id)}
        />
      ))}
    </>
  );
}
