/*
 * Draws one profile as a row with its name, the number of its changes, and buttons to edit, copy
 * and delete, with the editor folding out below. The row holds no state: name, changes and `open`
 * come from the parent, and edits go back to it as patches. The name field and the editor share
 * the same `onChange`.
 */
import { useId } from 'react';
import { CopyButton, DeleteButton, EditToggle, StatusPill } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { ChatProfile } from '../profiles/chatProfiles.ts';
import { ProfileOverridesEditor } from '../profiles/ProfileOverridesEditor.tsx';

interface ProfileRowProps {
  profile: ChatProfile;
  /**
   * Copied as it stands, so it has to name the profile already.
   */
  url: string;
  open: boolean;
  onToggle: () => void;
  /**
   * Gets just the fields that changed: typing a name sends `{ name }` and leaves the overrides
   * alone.
   */
  onChange: (patch: Partial<ChatProfile>) => void;
  onDelete: () => void;
}

/** A copy of the chat overlay with some settings changed, and an address of its own. */
export function ProfileRow({ profile, url, open, onToggle, onChange, onDelete }: ProfileRowProps) {
  // Ties the label to its input. Several rows are on the page at once, so a fixed id would point
  // every label at the first one.
  const id = useId();
  const { name, overrides } = profile;
  // Counts the keys, whatever their values. Two overrides show a 2; with none the pill is left
  // out.
  const count = Object.keys(overrides).length;
  return (
    <li className="source-profile">
      <div>
        <label htmlFor={id} className="ui-label">
          {t('Profile name')}
        </label>
        <input
          id={id}
          className="ui-input"
          maxLength={200}
          value={name}
          onChange={event => onChange({ name: event.target.value })}
        />
        <span className="source-changes">
          {count > 0 && (
            <StatusPill
              tone="accent"
              dot={false}
              title={tp(
                count,
                '{count} setting changed from the main overlay',
                '{count} settings changed from the main overlay',
              )}
            >
              {count}
            </StatusPill>
          )}
        </span>
        <EditToggle
          open={open}
          title={open ? t('Close') : t('Change settings for this profile')}
          onClick={onToggle}
        />
        <CopyButton
          value={url}
          name={name}
          title={t('Copy {url}', { url })}
          className="ui-btn-secondary ui-btn-sm"
        />
        <DeleteButton
          small
          title={t('Delete profile')}
          confirmTitle={t('Click again to delete "{name}"', { name })}
          onConfirm={onDelete}
        />
      </div>
      <Collapse show={open}>
        <ProfileOverridesEditor profile={profile} onChange={onChange} />
      </Collapse>
    </li>
  );
}
