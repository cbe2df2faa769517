/*
 * Shows permissions in three ways: switches to change them, role buttons that fill in a preset,
 * and a plain list to read. None of these components keeps state. They draw the `permissions` they
 * are given and report a wish through onSwitch or onPick, so a switch moves only once the parent
 * passes a new list. InviteForm answers by changing its draft, TeamMemberPanel by sending a
 * request.
 */
import { Check } from 'lucide-react';
import { SectionCard, StatusPill, Switch } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import {
  inOrder,
  isCustomPermissions,
  PERMISSION_LABELS,
  type Permission,
  ROLE_LABELS,
  type Role,
  roleLabel,
  TEAM_PERMISSIONS,
} from './permissions.ts';

interface PermissionPanelProps {
  permissions: readonly Permission[];
  /** Empty while there is nobody to name. */
  who: string;
  /** A permission that is being saved, or anything else that is. */
  busy: string;
  /**
   * Gets the wanted state of one switch, not a new list. The parent works out the list and may
   * refuse.
   */
  onSwitch: (id: Permission, on: boolean) => void;
}

/** Everything that a teammate may do, or not. */
export function PermissionPanel({ permissions, who, busy, onSwitch }: PermissionPanelProps) {
  return (
    <SectionCard
      title={who ? t('What {who} can do', { who }) : t('What they can do')}
      action={
        <span className="sd-hint">
          {t('{n} of {all} on', { n: permissions.length, all: TEAM_PERMISSIONS.length })}
        </span>
      }
    >
      <ul className="sd-rows team-permissions">
        {TEAM_PERMISSIONS.map(id => {
          // Labels are stored untranslated and go through t() while rendering.
          const [title, description] = PERMISSION_LABELS[id];
          // Moderating chat depends on reading it, so without `chatRead` this row can't be
          // switched and its hint says what to turn on first. For the other rows, `busy` decides:
          // while it is `chatRead`, that switch shows as loading and the rest are disabled. A busy
          // value that is no permission id disables every row and marks none as loading.
          const isLocked = id === 'chatMod' && !permissions.includes('chatRead');
          return (
            <li key={id} data-off={isLocked || undefined}>
              <div>
                {t(title)}
                <span className="sd-hint">{isLocked ? t('Turn on Read chat first.') : t(description)}</span>
              </div>
              <Switch
                ariaLabel={t('{perm} for {who}', { perm: t(title), who: who || t('Their email') })}
                checked={permissions.includes(id)}
                disabled={isLocked || (busy !== '' && busy !== id)}
                loading={busy === id}
                onChange={on => onSwitch(id, on)}
              />
            </li>
          );
        })}
      </ul>
      <p className="sd-hint">{t('Teammates never get your stream keys, email address or password.')}</p>
    </SectionCard>
  );
}

interface RolePickerProps {
  /**
   * A plain string, so a role without an entry in ROLE_LABELS is possible; it leaves all the
   * buttons unpressed.
   */
  role: string;
  permissions: readonly Permission[];
  disabled: boolean;
  onPick: (role: Role) => void;
}

export function RolePicker({ role, permissions, disabled, onPick }: RolePickerProps) {
  // A changed mix takes the pressed state away from its role and marks that button with
  // `data-near` instead, so the starting point stays visible. Pressing it again calls onPick with
  // the same role, which brings the preset back.
  const isCustom = isCustomPermissions(role, permissions);
  return (
    <div className="sd-field">
      <span className="ui-label">{t('Start from [role]')}</span>
      <div className="team-roles">
        {(Object.keys(ROLE_LABELS) as Role[]).map(one => (
          <button
            key={one}
            type="button"
            aria-pressed={one === role && !isCustom}
            data-near={(one === role && isCustom) || undefined}
            disabled={disabled}
            onClick={() => onPick(one)}
          >
            <b>{t(ROLE_LABELS[one][0])}</b>
            <span className="sd-hint">{t(ROLE_LABELS[one][1])}</span>
          </button>
        ))}
      </div>
      {isCustom && (
        <span className="sd-line">
          <StatusPill tone="accent">{t('Custom')}</StatusPill>
          <span className="sd-hint">
            {t('Your own mix, starting from {role}.', { role: roleLabel(role) })}
          </span>
        </span>
      )}
    </div>
  );
}

/** What an invite allows, to read. */
export const PermissionList = ({ permissions }: { permissions: readonly string[] }) => (
  <ul className="team-allowed">
    {inOrder(permissions).map(id => (
      <li key={id}>
        <Check size={14} aria-hidden="true" />
        {t(PERMISSION_LABELS[id][0])}
      </li>
    ))}
  </ul>
);
