/*
 * Manages one member or pending invite: role, permissions, invite link and removal. Every action
 * goes through `act`, which builds the member's path and gives the request a busy key, and one
 * running request disables the other controls. Edits are saved at once instead of being gathered
 * in a draft, and the controls show what `member` says, so they change when the parent passes a
 * new one. An invite link is kept only in local state, for when it has to be passed on by hand.
 */
import { useState } from 'react';
import { copyToClipboard, SectionCard, StatusPill } from '../../../components/controls/index.ts';
import { ConfirmFormDialog } from '../../../components/layers/index.ts';
import { SwapLabel } from '../../../components/motion/index.ts';
import { CopyField } from '../../../components/widgets/index.ts';
import { formatRelative, t } from '../../../i18n/index.ts';
import { toast } from '../../../services/toast.ts';
import { useMask } from '../../streamerMode/index.ts';
import { InitialAvatar } from './InitialAvatar.tsx';
import { PermissionPanel, RolePicker } from './Permissions.tsx';
import { effectivePermissions, flipPermission, type Permission, type Role } from './permissions.ts';
import { type TeamMember, type TeamState, useTeamChange } from './useTeam.ts';

const saved = () => toast(t('Saved'), 'success');

interface TeamMemberPanelProps {
  member: TeamMember;
  /**
   * The member's name or, without one, the masked address. That is why the address gets its own
   * line under a joined member only when `member.name` is set; otherwise it would appear twice.
   */
  name: string;
  /** Of an invite that the service couldn't mail. */
  firstLink: string;
  onTeam: (team: TeamState) => void;
}

/** Somebody in a seat, or on the way there. */
export function TeamMemberPanel({ member, name, firstLink, onTeam }: TeamMemberPanelProps) {
  const { busy, change } = useTeamChange(onTeam);
  // firstLink is read only when the panel mounts. TeamPage keys the panel by member id, so picking
  // another member starts with that member's own link.
  const [link, setLink] = useState(firstLink);
  const [isAsking, setAsking] = useState(false);
  const mask = useMask('email');
  const email = mask(member.email);
  const isInvited = member.state === 'invited';
  // Worked out from the member on each render, so both the switches and the next flip start from
  // the permissions that are in force.
  const permissions = effectivePermissions(member);
  // `key` is what `busy` holds during the request, `what` the last part of the path. The id is
  // encoded so that a character such as a slash can't split the path. A falsy answer means the
  // change didn't go through, and the callers below then skip their success message.
  const act = (key: string, what: string, body?: object) =>
    change(key, `members/${encodeURIComponent(member.id)}/${what}`, body);

  async function pickRole(role: Role) {
    if (await act('role', 'role', { role })) saved();
  }
  // The permission id doubles as the busy key, which makes PermissionPanel show loading on just
  // that switch. The whole new list is sent, not the single change. If flipPermission refuses,
  // nothing is sent.
  async function flip(id: Permission, on: boolean) {
    const perms = flipPermission(permissions, id, on);
    if (!perms) return toast.error(t('Leave at least one on, or remove them from the team.'));
    if (await act(id, 'perms', { perms })) saved();
  }
  // There are three outcomes: sent gives a toast, an answer without `sent` shows the link to pass
  // on by hand, and no answer changes nothing here.
  async function sendAgain() {
    const answer = await act('send', 'link', { send: true });
    if (answer?.sent) toast(t('Invite sent to {email} again.', { email }), 'success');
    else if (answer) setLink(answer.link ?? '');
  }
  // Asks for the link without `send`, so this request doesn't ask for an email.
  async function copyLink() {
    const answer = await act('copy', 'link');
    if (!answer) return;
    try {
      await copyToClipboard(answer.link);
      toast(t('Invite link copied. Send it to {email}.', { email }), 'success');
      // The link is on the clipboard now, so the field that may have shown it can go.
      setLink('');
    } catch {
      // A browser can refuse to write to the clipboard, for instance when the page has lost focus.
      // The link then appears in a field to be copied by hand.
      setLink(answer.link ?? '');
    }
  }
  // An invite may be accepted while this dialog is open. `onlyInvite` limits the request to the
  // invite, and `alreadyJoined` in the answer means that the person has kept their seat. Removing
  // a joined member sends no body.
  async function remove() {
    setAsking(false);
    const answer = await act('remove', 'remove', isInvited ? { onlyInvite: true } : undefined);
    if (answer?.alreadyJoined) toast(t("They've already joined, so they're still on your team."), 'info');
  }

  return (
    <>
      <SectionCard>
        {isInvited ? (
          <div>
            <h2 className="ui-section-title">{t('Waiting for them to join')}</h2>
            <p translate="no">{email}</p>
            <p className="sd-hint">
              {t(
                "Invited {when}. They join from the email we sent. You can still change what they'll be able to do.",
                { when: formatRelative(member.invitedAt) },
              )}
            </p>
          </div>
        ) : (
          <div className="team-person">
            <InitialAvatar name={name} />
            <div>
              <h2 className="ui-section-title">
                <span translate="no">{name}</span>{' '}
                {member.state === 'active' && <StatusPill tone="success">{t('Joined')}</StatusPill>}
              </h2>
              <p className="sd-hint">
                {member.name && <span translate="no">{email} · </span>}
                {t('Joined {when}', { when: formatRelative(member.acceptedAt) })}
              </p>
            </div>
          </div>
        )}
        <RolePicker role={member.role} permissions={permissions} disabled={busy !== ''} onPick={pickRole} />
        {link && (
          <CopyField
            label={t('Their invite link')}
            name={t('invite link')}
            value={link}
            mono={false}
            copyText
          />
        )}
        {isInvited ? (
          <div className="sd-line">
            <button type="button" className="ui-btn-secondary" disabled={busy !== ''} onClick={sendAgain}>
              <SwapLabel active={busy === 'send' ? 1 : 0} labels={[t('Send again'), t('Sending…')]} />
            </button>
            <button type="button" className="ui-btn-secondary" disabled={busy !== ''} onClick={copyLink}>
              <SwapLabel active={busy === 'copy' ? 1 : 0} labels={[t('Copy invite link'), t('Copying…')]} />
            </button>
          </div>
        ) : (
          <p className="sd-hint">{t('Changes save as you make them.')}</p>
        )}
        <button
          type="button"
          className="ui-btn-ghost team-remove"
          disabled={busy !== ''}
          onClick={() => setAsking(true)}
        >
          {isInvited ? t('Take back the invite') : t('Remove from the team')}
        </button>
      </SectionCard>
      <PermissionPanel permissions={permissions} who={isInvited ? '' : name} busy={busy} onSwitch={flip} />
      <ConfirmFormDialog
        open={isAsking}
        danger
        title={isInvited ? t('Take back the invite?') : t('Remove {email}?', { email: name })}
        body={
          isInvited
            ? t('Their link stops working.')
            : t("They can't help on your dashboard from now on. Your stream isn't affected.")
        }
        confirmLabel={isInvited ? t('Take back') : t('Remove')}
        onConfirm={remove}
        onClose={() => setAsking(false)}
      />
    </>
  );
}
