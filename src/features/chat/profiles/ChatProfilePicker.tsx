/*
 * Offers Global and each custom chat profile in a menu, and marks the one being edited. A choice
 * goes to the app window, and `useEditedProfile` tells which profile is current; this component
 * keeps no state of its own. No edited profile means Global.
 */
import { StatusPill } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { useEditedProfile } from './chatProfiles.ts';
import { ProfileEntry, ProfileMenu } from './ProfileMenu.tsx';

/** Chooses whose look the pages of the chat overlay edit. The profiles themselves are made where their links are. */
export function ChatProfilePicker() {
  const { chooseProfile } = useAppWindow();
  const profiles = useSetting('chatProfiles');
  const edited = useEditedProfile();

  return (
    <ProfileMenu
      title={t('Editing profile')}
      editing={edited?.name ?? t('Global')}
      foot={t(
        'Pick Global to edit defaults every profile inherits. Pick a custom profile to edit its own overrides. Sounds and the word censor are the same for all.',
      )}
    >
      {close => {
        // The id `null` stands for Global. The menu closes after either kind of choice, also when
        // the current entry is picked again.
        const choose = (id: string | null) => {
          chooseProfile('chat', id);
          close();
        };
        return (
          <ul>
            <ProfileEntry
              name={t('Global')}
              address="/?obs=1"
              isEdited={!edited}
              onChoose={() => choose(null)}
            />
            {profiles.map(profile => {
              // Counts the top-level keys of the overrides, so a nested group counts once. At 0
              // the badge is left out.
              const count = Object.keys(profile.overrides).length;
              // The edited entry is found by identity, which needs `useEditedProfile` to return
              // the very object from this list. A copy with the same id would leave no entry
              // marked.
              return (
                <ProfileEntry
                  key={profile.id}
                  name={
                    <>
                      {profile.name}
                      {count > 0 && (
                        <StatusPill
                          tone="accent"
                          dot={false}
                          title={tp(count, '{count} override', '{count} overrides')}
                        >
                          {count}
                        </StatusPill>
                      )}
                    </>
                  }
                  address={`/?obs=1&profile=${profile.id}`}
                  isEdited={profile === edited}
                  onChoose={() => choose(profile.id)}
                />
              );
            })}
          </ul>
        );
      }}
    </ProfileMenu>
  );
}
