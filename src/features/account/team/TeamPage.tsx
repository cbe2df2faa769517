/*
 * Puts the team page together: invites and helped streams, the streamer's own crew, and the
 * activity log. Teams loads the state with useTeam and passes `take` down as onTeam, so a change
 * made in one section reaches them all. Crew turns the members into a fixed row of seats and shows
 * a panel for the chosen one: TeamMemberPanel if it is taken, InviteForm if it is open. A `join`
 * code in the address adds the panel that answers that invite.
 */
import './team.css';
import { useEffect, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { windowMemory } from '../../../services/stored.ts';
import { toast } from '../../../services/toast.ts';
import { useMask } from '../../streamerMode/index.ts';
import { AccountTab } from '../AccountTab.tsx';
import { ABOUT } from '../about.ts';
import { LoadErrorPanel } from '../LoadErrorPanel.tsx';
import { followTeamLink } from './helpedTeam.ts';
import { InitialAvatar } from './InitialAvatar.tsx';
import { InviteAnswerPanel } from './InviteAnswerPanel.tsx';
import { InviteForm } from './InviteForm.tsx';
import { InvitesAndHelpedStreams } from './InvitesAndHelpedStreams.tsx';
import { SeatTile } from './SeatTile.tsx';
import { TeamActivityLog } from './TeamActivityLog.tsx';
import { TeamMemberPanel } from './TeamMemberPanel.tsx';
import { TeamNameLine } from './TeamNameLine.tsx';
import { type TeamAnswer, type TeamMember, type TeamState, useTeam } from './useTeam.ts';

// Runs once, when this module is first loaded and before the page renders, not each time the page
// is opened.
followTeamLink();

/**
 * Used when the team state gives no seat count, or zero, so that the row is never empty.
 */
const USUAL_SEATS = 3;
/**
 * A `join` value that isn't 20 to 64 letters, digits, underscores or hyphens opens no answer
 * panel.
 */
const INVITE_CODE = /^[\w-]{20,64}$/;
/** The website leaves a word under it when a streamer has ended this account's help. */
const ENDED = 'sd-team-ended';

/**
 * Expects `seats` with the fallback already filled in, as Crew does. More members than seats, such
 * as 4 of 3, also counts as full.
 */
function headline({ used, seats }: TeamState) {
  if (!used) return t('You have {n} seats for helpers. Invite your first one.', { n: seats });
  return used >= seats
    ? t('Your crew is full: {used} of {seats} seats used.', { used, seats })
    : t('Your crew: {used} of {seats} seats used.', { used, seats });
}

const sameAddress = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

const OwnSeat = ({ name }: { name: string }) => (
  <div className="team-seat" data-own>
    <InitialAvatar name={name} />
    <span>
      <b>{t('You')}</b>
      <span className="sd-hint">{t('Owner')}</span>
    </span>
  </div>
);

interface CrewProps {
  team: TeamState;
  email: string;
  onTeam: (team: TeamState) => void;
}

/** The streamer's own team: who sits where, and what they may do. */
function Crew({ team, email, onTeam }: CrewProps) {
  const mask = useMask('email');
  // Null until a seat is pressed or an invite goes out. Till then the choice follows the first
  // open seat.
  const [picked, setPicked] = useState<number | null>(null);
  // The link of the latest invite that couldn't be mailed, with its address, so that only that
  // member's panel receives it.
  const [unsent, setUnsent] = useState({ email: '', link: '' });
  const seats = team.seats || USUAL_SEATS;
  // Exactly one entry per seat, undefined where nobody sits: 3 seats and 1 member give `[member,
  // undefined, undefined]`.
  const members = Array.from({ length: seats }, (_, index) => team.members[index]);
  const open = members.findIndex(member => !member);
  // A picked seat counts only while it exists, so a smaller team falls back to the first open one.
  // With seats 1 and 2 taken, `open` is 2 and the third seat is chosen. In a full team it is -1,
  // which Math.max turns into the first seat.
  const chosen = picked !== null && picked < seats ? picked : Math.max(0, open);
  const member = members[chosen];
  const nameOf = (one: TeamMember) => one.name || mask(one.email);
  const ownName = team.name || team.shownName || email;

  // setUnsent comes before onTeam because the new member's panel reads its link only when it
  // mounts. The seat is looked up in `answer.team`, since the `team` prop here is still the old
  // one. The search ignores case, so an address that comes back in lower case is still found, and
  // if there is no match the first seat is chosen.
  function invited(answer: TeamAnswer, to: string) {
    const { sent, link = '' } = answer;
    setUnsent(sent ? { email: '', link: '' } : { email: to, link });
    onTeam(answer.team);
    setPicked(
      Math.max(
        0,
        answer.team.members.findIndex(one => sameAddress(one.email, to)),
      ),
    );
    const said = { email: mask(to) };
    toast(
      sent ? t('Invite sent to {email}.', said) : t('Invite ready. Send {email} the link.', said),
      'success',
    );
  }

  // The keys make the panels start afresh: one per member, so no link or open dialog carries over,
  // and one per open seat, so a half-filled invite is dropped when another seat is picked.
  return (
    <>
      <div className="team-head">
        <h2 className="ui-section-title">{headline({ ...team, seats })}</h2>
        <TeamNameLine team={team} onTeam={onTeam} />
      </div>
      <div className="team-seats">
        <OwnSeat name={ownName} />
        {members.map((one, index) => (
          <SeatTile
            key={index}
            member={one}
            name={one ? nameOf(one) : ''}
            email={one && mask(one.email)}
            seat={index + 1}
            chosen={index === chosen}
            onPick={() => setPicked(index)}
          />
        ))}
      </div>
      <div className="team-panel">
        {member ? (
          <TeamMemberPanel
            key={member.id}
            member={member}
            name={nameOf(member)}
            firstLink={sameAddress(unsent.email, member.email) ? unsent.link : ''}
            onTeam={onTeam}
          />
        ) : (
          <InviteForm
            key={chosen}
            seat={chosen + 1}
            needsName={!team.name && !team.shownName}
            onInvited={invited}
          />
        )}
      </div>
    </>
  );
}

function Teams() {
  const { team, error, isAsking, ask, take, email } = useTeam();
  // Read once into state, so the notice stays up after the effect below has cleared the mark. The
  // next visit no longer finds it.
  const [hasEnded] = useState(() => Boolean(windowMemory.recall(ENDED)));
  useEffect(() => windowMemory.forget(ENDED), []);
  // Both the team and the email are needed below, so the panel for loading and errors stays until
  // they are there.
  if (!team || email === null)
    return <LoadErrorPanel error={error} isAsking={isAsking} onRetry={ask} what={t('Your team')} />;

  const code = new URLSearchParams(location.search).get('join');
  function joined({ team: next, joined }: TeamAnswer) {
    // Takes in the new team first, so the stream just joined can appear in the list below.
    take(next);
    toast(t("You joined {name}'s team", { name: joined?.name || t('this streamer') }), 'success');
  }
  return (
    <div className="team-page">
      {hasEnded && (
        <Notice tone="warning">
          {t("You're back on your own account: you're no longer on that streamer's team.")}
        </Notice>
      )}
      {code && INVITE_CODE.test(code) && <InviteAnswerPanel code={code} email={email} onJoined={joined} />}
      <InvitesAndHelpedStreams team={team} onTeam={take} hidesInvites={code !== null} />
      <Crew team={team} email={email} onTeam={take} />
      <TeamActivityLog log={team.log} />
    </div>
  );
}

const HELPER = { state: 'active', email: '', invitedAt: 0, acceptedAt: 0 };
/**
 * The missing third member makes SeatTile draw an open seat, so the sample shows both kinds.
 */
const SAMPLE: readonly (TeamMember | undefined)[] = [
  { ...HELPER, id: '1', name: verbatim('Robin'), role: 'mod' },
  { ...HELPER, id: '2', name: verbatim('Sam'), role: 'producer' },
  undefined,
];

const SampleCrew = () => (
  <div className="team-seats" translate="no">
    <OwnSeat name={t('You')} />
    {SAMPLE.map((member, index) => (
      <SeatTile key={index} member={member} name={member?.name ?? ''} seat={index + 1} />
    ))}
  </div>
);

/** Who helps this streamer, and whom this streamer helps. */
export default function TeamPage() {
  // Teams is a component of its own, so useTeam runs only if AccountTab renders its children. The
  // sample needs no team state at all.
  return (
    <AccountTab about={t(ABOUT.team)} sample={<SampleCrew />}>
      <Teams />
    </AccountTab>
  );
}
