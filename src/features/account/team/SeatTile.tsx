/*
 * Draws one seat of the team as a button, whether it is open, invited or taken. The member decides
 * the title, icon and state text, and the parent decides which seat is chosen. The title and state
 * are also joined into the aria-label, so a screen reader hears both as one phrase.
 */
import { Plus, Send } from 'lucide-react';
import { comma, t } from '../../../i18n/index.ts';
import { InitialAvatar } from './InitialAvatar.tsx';
import { roleText } from './permissions.ts';
import type { TeamMember } from './useTeam.ts';

interface SeatTileProps {
  /** Undefined for an open seat. */
  member: TeamMember | undefined;
  name: string;
  /**
   * Shown as the tooltip exactly as given, so the caller has to mask it first.
   */
  email?: string;
  /** Counted from 1. */
  seat: number;
  chosen?: boolean;
  /**
   * Without it the tile is still a button, but pressing it does nothing, as in the sample crew of
   * TeamPage.
   */
  onPick?: () => void;
}

/**
 * The order matters: a waiting invite says so even when its permissions are custom, and `chosen`
 * changes the words only for an open seat.
 */
function stateOf(member: TeamMember | undefined, chosen: boolean) {
  if (!member) return chosen ? t('Setting up') : t('Open [seat]');
  if (member.state === 'invited') return t('Invited · waiting');
  return member.custom ? t('Custom') : roleText(member);
}

export function SeatTile({ member, name, email, seat, chosen = false, onPick }: SeatTileProps) {
  const title = member ? name : t('Seat {n}', { n: seat });
  const state = stateOf(member, chosen);
  return (
    <button
      type="button"
      className="team-seat"
      aria-pressed={chosen}
      aria-label={title + comma() + state}
      title={email}
      data-open={!member || undefined}
      onClick={onPick}
    >
      {member?.state === 'active' ? (
        <InitialAvatar name={name} />
      ) : (
        <span className="team-face" data-open={!member || undefined} aria-hidden="true">
          {member ? <Send size={15} /> : <Plus size={16} />}
        </span>
      )}
      <span>
        <b translate={member && 'no'}>{title}</b>
        <span className="sd-hint">{state}</span>
      </span>
    </button>
  );
}
