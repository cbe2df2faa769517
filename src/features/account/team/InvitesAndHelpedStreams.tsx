/*
 * Draws two lists out of the team state: invites to accept or decline, and the streams this
 * account helps with. Each action goes through one shared `change` from useTeamChange, whose
 * `busy` key says which request is running. Joining and declining are sent at once, while leaving
 * first puts the chosen team into `leaving`, which opens the confirm dialog. An empty list leaves
 * out its section, except that an unconfirmed email still shows the invites one.
 */
import { useState } from 'react';
import { SectionCard } from '../../../components/controls/index.ts';
import { ConfirmFormDialog } from '../../../components/layers/index.ts';
import { SwapLabel } from '../../../components/motion/index.ts';
import { SiteLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { isInsideApp } from '../../../services/siteApi.ts';
import { openHelpedDashboard } from './helpedTeam.ts';
import { InitialAvatar } from './InitialAvatar.tsx';
import { PermissionList } from './Permissions.tsx';
import { effectivePermissions, offeredRole, roleText } from './permissions.ts';
import { type HelpedTeam, type TeamInvite, type TeamState, useTeamChange } from './useTeam.ts';

interface InvitesAndHelpedStreamsProps {
  team: TeamState;
  onTeam: (team: TeamState) => void;
  /** An opened invite link stands above, and may be one of these. */
  hidesInvites: boolean;
}

/** The teams of others: where this account is asked to help, and where it does. */
export function InvitesAndHelpedStreams({ team, onTeam, hidesInvites }: InvitesAndHelpedStreamsProps) {
  const { invites, helping, unconfirmed } = team;
  // One key covers both lists, so a single running request disables Join, Decline and Leave in
  // every row.
  const { busy, change } = useTeamChange(onTeam);
  // The team that the dialog asks about. Null keeps the dialog closed.
  const [leaving, setLeaving] = useState<HelpedTeam | null>(null);
  const isBusy = busy !== '';

  // The letter before the id tells the two actions of one invite apart: for id 7, `a7` turns the
  // label of Join into "Joining…", while `d7` only disables the buttons. `offer` is the invite
  // without its id and name, and both the role text and the permission list are worked out from
  // it.
  const invite = ({ id, name, ...offer }: TeamInvite) => (
    <li key={id} className="team-offer">
      <InitialAvatar name={name} />
      <div className="sd-stack">
        <div>
          <b>{t('{name} invited you', { name: name || t('A streamer') })}</b>
          <p className="sd-hint">{t("As {role}. You'll be able to:", { role: offeredRole(offer) })}</p>
        </div>
        <PermissionList permissions={effectivePermissions(offer)} />
        <div className="sd-line">
          <button
            type="button"
            className="ui-btn ui-btn-sm"
            disabled={isBusy}
            onClick={() => change(`a${id}`, 'accept', { id })}
          >
            <SwapLabel active={busy === `a${id}` ? 1 : 0} labels={[t('Join [team]'), t('Joining…')]} />
          </button>
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            disabled={isBusy}
            onClick={() => change(`d${id}`, 'decline', { id })}
          >
            {t('Decline')}
          </button>
        </div>
      </div>
    </li>
  );

  // Only an active team shows a role and a way into its dashboard; in any other state the row has
  // just the name and Leave. Inside the app the dashboard opens through a link with the owner's id
  // in `help`, encoded because it becomes part of a query. Elsewhere openHelpedDashboard gets the
  // id and the permissions. A missing name falls back to "A streamer", which may be translated,
  // while a real name is marked as not to be.
  const helped = (one: HelpedTeam) => (
    <li key={one.ownerId}>
      <InitialAvatar name={one.name} />
      <div>
        <b translate={one.name ? 'no' : undefined}>{one.name || t('A streamer')}</b>
        {one.state === 'active' && (
          <span className="sd-hint">{t('You help as {role}', { role: roleText(one) })}</span>
        )}
      </div>
      {one.state === 'active' &&
        (isInsideApp() ? (
          <SiteLink
            className="ui-btn-secondary ui-btn-sm"
            to={`/dashboard/team?help=${encodeURIComponent(one.ownerId)}`}
          >
            {t('Open their dashboard')}
          </SiteLink>
        ) : (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            onClick={() => openHelpedDashboard(one.ownerId, one.perms)}
          >
            {t('Open their dashboard')}
          </button>
        ))}
      <button
        type="button"
        className="ui-btn-ghost ui-btn-sm"
        disabled={isBusy}
        onClick={() => setLeaving(one)}
      >
        {t('Leave')}
      </button>
    </li>
  );

  // With `unconfirmed` set, the hint can stand above an empty list, as there may be an invite that
  // can't be shown yet.
  return (
    <>
      {(invites.length > 0 || unconfirmed) && !hidesInvites && (
        <SectionCard title={t('Invites to answer')}>
          {unconfirmed && (
            <p className="sd-hint">
              {t(
                'Someone invited you to their team. Confirm your email (we sent you a link) to see it here.',
              )}
            </p>
          )}
          <ul className="sd-stack">{invites.map(invite)}</ul>
        </SectionCard>
      )}
      {helping.length > 0 && (
        <SectionCard title={t('Streams you help with')}>
          <ul className="sd-rows">{helping.map(helped)}</ul>
        </SectionCard>
      )}
      <ConfirmFormDialog
        open={leaving !== null}
        danger
        title={t("Leave {name}'s team?", { name: leaving?.name || t('this streamer') })}
        body={t("You won't be able to help on their dashboard until they invite you again.")}
        confirmLabel={t('Leave')}
        onConfirm={() => {
          // Closes the dialog before the request starts. The next line can still read `leaving`,
          // because this handler keeps the value from the render it was made in.
          setLeaving(null);
          void change(`l${leaving?.ownerId}`, 'leave', { ownerId: leaving?.ownerId });
        }}
        onClose={() => setLeaving(null)}
      />
    </>
  );
}
