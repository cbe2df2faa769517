/*
 * Draws the pop-up list with which the profile pickers are built. The menu hands its `close`
 * function to its children, so whoever fills it decides which actions shut the panel. Each row is
 * a button that chooses the profile, with the caller's tools next to it.
 */
import './profiles.css';
import { Check, ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { MutedText } from '../../../components/controls/index.ts';
import { PopButton } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';

interface ProfileMenuProps {
  title: string;
  /** The name of the profile that is being edited. */
  editing: string;
  foot: string;
  /**
   * The panel is 380 pixels wide with it and 300 without.
   */
  wide?: boolean;
  children: (close: () => void) => ReactNode;
}

/** The small button beside an entry of the navigation that chooses which profile its pages edit. */
export function ProfileMenu({ title, editing, foot, wide = false, children }: ProfileMenuProps) {
  const label = t('Editing: {name}', { name: editing });
  return (
    <PopButton
      className="profile-toggle"
      title={label}
      aria-label={label}
      label={title}
      face={<ChevronDown className="sd-chevron" size={14} aria-hidden="true" />}
      panelClass="profile-menu"
      panelStyle={{ width: wide ? 380 : 300 }}
    >
      {close => (
        <>
          <h2>{title}</h2>
          {children(close)}
          <MutedText>{foot}</MutedText>
        </>
      )}
    </PopButton>
  );
}

interface ProfileEntryProps {
  name: ReactNode;
  address: string;
  isEdited: boolean;
  onChoose: () => void;
  /** What else can be done with it. */
  tools?: ReactNode;
}

/**
 * `|| undefined` leaves the attributes out for the other rows, where `false` would be written as
 * text and still match a selector for `data-edited`. The tools stand outside the button, because
 * HTML allows no button within another.
 */
export const ProfileEntry = ({ name, address, isEdited, onChoose, tools }: ProfileEntryProps) => (
  <li className="profile-entry" data-edited={isEdited || undefined}>
    <button type="button" aria-current={isEdited || undefined} onClick={onChoose}>
      <span className="profile-check">{isEdited && <Check size={14} aria-hidden="true" />}</span>
      <span className="profile-name">{name}</span>
      <code>{address}</code>
    </button>
    {tools}
  </li>
);
