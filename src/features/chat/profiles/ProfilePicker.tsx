/*
 * Lists an overlay's profiles in a menu and lets the user choose, add, rename, delete and copy the
 * address of each. The list and the id being edited belong to the caller, and every change goes
 * out as a whole new list through `onChange` or as an id through `onSelect`. Only the id of the
 * profile being renamed is kept here; its row is replaced by a text box until that reports a name.
 */
import { Pencil, Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { MOST_PROFILES } from '#shared/settings/profiles.ts';
import { CopyButton, DeleteButton, IconButton, tellIfFull } from '../../../components/controls/index.ts';
import { useLayer } from '../../../components/layers/stack.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { type ConfigProfile, newConfigProfile } from './lists.ts';
import { ProfileEntry, ProfileMenu } from './ProfileMenu.tsx';

interface ProfilePickerProps {
  title: string;
  profiles: readonly ConfigProfile[];
  /** Null for the overlay's main settings. */
  editingId: string | null;
  onSelect: (id: string | null) => void;
  onChange: (profiles: ConfigProfile[]) => void;
  /** The settings of which each profile has a copy, and their name in it. */
  section: string;
  /**
   * A new profile starts as a deep copy of this, so later edits to either don't reach the other.
   */
  config: unknown;
  /** The address of a profile's overlay, without the server. */
  addressOf: (id: string | null) => string;
}

interface RenameBoxProps {
  label: string;
  onDone: (label: string) => void;
}

/** Leaving it keeps the new name, Escape the old one. */
function RenameBox({ label, onDone }: RenameBoxProps) {
  const [typed, setTyped] = useState(label);
  // A box that goes away is left, too.
  const isDone = useRef(false);
  // Several events can end the box, such as Enter followed by the blur when it goes away, and only
  // the first one counts. After Escape, a late blur therefore can't save the typed text. A name of
  // nothing but spaces falls back to the old label.
  function finish(name: string) {
    if (!isDone.current) onDone(name.trim() || label);
    isDone.current = true;
  }
  // Escape closes the box only, and not the list around it.
  useLayer(true, { parts: () => [], onEscape: () => finish(label), isTip: true });
  return (
    <input
      className="ui-input"
      aria-label={t('Profile name')}
      // biome-ignore lint/a11y/noAutofocus: it takes the place of the button that was just pressed.
      autoFocus
      maxLength={200}
      value={typed}
      onFocus={event => event.target.select()}
      onChange={event => setTyped(event.target.value)}
      onBlur={() => finish(typed)}
      onKeyDown={event => {
        // While an input method is composing, Enter confirms the characters and must not close the
        // box.
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) finish(typed);
      }}
    />
  );
}

/** Chooses, makes, names and removes the profiles of an overlay, each with an address of its own. */
export function ProfilePicker({
  title,
  profiles,
  editingId,
  onSelect,
  onChange,
  section,
  config,
  addressOf,
}: ProfilePickerProps) {
  // The id of the profile whose row is a text box, or null when none is.
  const [renamed, setRenamed] = useState<string | null>(null);
  // Undefined for a null id, and also for an id that is no longer in the list; the menu then marks
  // the default as edited.
  const edited = profiles.find(({ id }) => id === editingId);

  // Adds a profile at the end, selects it and opens its name for typing. The menu isn't closed, as
  // the text box appears within it. With two profiles the numbering tries `profile-3` first and
  // counts on while an id is taken.
  function add() {
    if (tellIfFull(profiles, MOST_PROFILES)) return;
    const profile = newConfigProfile(profiles, section, config, n => t('Profile {n}', { n }));
    onChange([...profiles, profile]);
    onSelect(profile.id);
    setRenamed(profile.id);
  }
  // Deleting the profile that is being edited goes back to the main settings, so that no id
  // without a profile stays selected. Deleting another one leaves the selection alone.
  function remove(id: string) {
    onChange(removeById(profiles, id));
    if (id === editingId) onSelect(null);
  }

  // The row shows only the path, but the button copies it with the server's origin in front.
  const copy = (id: string | null) => (
    <CopyButton className="ui-btn-ghost ui-btn-sm" title={t('Copy URL')} value={PC_ORIGIN + addressOf(id)} />
  );
  const tools = ({ id, label }: ConfigProfile) => (
    <>
      {copy(id)}
      <IconButton small icon={Pencil} title={t('Rename')} onClick={() => setRenamed(id)} />
      <DeleteButton
        small
        title={t('Delete profile')}
        confirmTitle={t('Click again to delete. The link goes back to the default')}
        ariaLabel={t('Delete {name}', { name: label || id })}
        onConfirm={() => remove(id)}
      />
    </>
  );

  return (
    <ProfileMenu
      wide
      title={title}
      editing={edited ? edited.label || edited.id : t('Default')}
      foot={t(
        "Each profile is a fully independent config. Pick one to edit: your changes on this module's tabs save to that profile.",
      )}
    >
      {close => {
        // Returns a handler for one id, so that choosing a row selects it and shuts the menu,
        // while the tools beside it leave the menu open.
        const choose = (id: string | null) => () => {
          onSelect(id);
          close();
        };
        return (
          <>
            <ul data-usage-ignore>
              <ProfileEntry
                name={t('Default')}
                address={addressOf(null)}
                isEdited={!edited}
                onChoose={choose(null)}
                tools={copy(null)}
              />
              {profiles.map(profile =>
                profile.id === renamed ? (
                  <li key={profile.id}>
                    <RenameBox
                      label={profile.label}
                      onDone={label => {
                        // The text box goes away whether or not the name changed.
                        setRenamed(null);
                        // Escape hands back the old label, so it causes no write here.
                        if (label !== profile.label) onChange(changeById(profiles, profile.id, { label }));
                      }}
                    />
                  </li>
                ) : (
                  <ProfileEntry
                    key={profile.id}
                    name={profile.label || profile.id}
                    address={addressOf(profile.id)}
                    isEdited={profile === edited}
                    onChoose={choose(profile.id)}
                    tools={tools(profile)}
                  />
                ),
              )}
            </ul>
            <button type="button" className="ui-btn-secondary" onClick={add}>
              <Plus size={14} aria-hidden="true" />
              {t('New profile')}
            </button>
          </>
        );
      }}
    </ProfileMenu>
  );
}
