import { useEffect, useState } from 'react';
import { completed } from '#shared/completed.ts';
import { siteApiRequest, sitePost } from '../../../services/siteApi.ts';
import { toast } from '../../../services/toast.ts';
import { useAnswer } from '../../../services/useAnswer.ts';

interface Entitled {
  role: string;
  perms?: string[];
  custom?: boolean;
}
export interface TeamMember extends Entitled {
  id: string;
  email: string;
  name: string;
  /** "invited" until they have joined, then "active". */
  state: string;
  invitedAt: string | number;
  acceptedAt: string | number;
}
/** A streamer whom this account helps. */
export interface HelpedTeam extends Entitled {
  ownerId: string | number;
  name: string;
  state: string;
}
export interface TeamInvite extends Entitled {
  id: string;
  name: string;
}
export interface TeamLogEntry {
  id: string | number;
  you: boolean;
  actorName: string;
  actorEmail: string;
  action: string;
  detail: string;
  at: string | number;
}
export interface TeamState {
  /** What teammates see; where it is empty, `shownName`. */
  name: string;
  shownName: string;
  seats: number;
  used: number;
  /** In the order of their seats. */
  members: TeamMember[];
  helping: HelpedTeam[];
  invites: TeamInvite[];
  /** Somebody has invited this account, whose e-mail address isn't confirmed yet. */
  unconfirmed: boolean;
  log: TeamLogEntry[];
}

const PERSON = { name: '', state: '', role: '' };
/** What every team has. An older service may leave some of it out. */
const TEAM = {
  name: '',
  shownName: '',
  seats: 0,
  used: 0,
  unconfirmed: false,
  members: [{ ...PERSON, email: '' }],
  helping: [PERSON],
  invites: [PERSON],
  log: [{ actorName: '', actorEmail: '', action: '', detail: '' }],
};

/** What a change answers, as far as it concerns it. */
export interface TeamAnswer {
  team: TeamState;
  link?: string;
  /** The service has mailed the invite. */
  sent?: boolean;
  alreadyJoined?: boolean;
  joined?: { name?: string };
}

export const changeTeam = (path: string, body?: object) =>
  sitePost<TeamAnswer>(`/api/team/${path}`, body, { team: {} });

/** The account's team, and who is signed in. */
export function useTeam() {
  const { value, error, isAsking, ask, set } = useAnswer(() =>
    siteApiRequest<TeamState>('/api/team', { method: 'GET' }),
  );
  const { value: me, ask: askMe } = useAnswer(() =>
    siteApiRequest<{ email: string }>('/api/auth/me', { method: 'GET', shape: { email: '' } }).catch(() => ({
      email: '',
    })),
  );
  useEffect(() => {
    void ask();
    void askMe();
  }, [ask, askMe]);
  return {
    team: value && completed<typeof TEAM, TeamState>(value, TEAM),
    error,
    isAsking,
    ask,
    take: set,
    email: me?.email ?? null,
  };
}

/** One change at a time. `busy` names the one under way. */
export function useTeamChange(take: (team: TeamState) => void) {
  const [busy, setBusy] = useState('');

  /** Null for a failure, which is shown. */
  async function change(name: string, path: string, body?: object) {
    setBusy(name);
    try {
      const answer = await changeTeam(path, body);
      take(answer.team);
      return answer;
    } catch (error) {
      toast.error((error as Error).message);
      return null;
    } finally {
      setBusy('');
    }
  }
  return { busy, change };
}
