import { type ReactNode, useEffect } from 'react';
import { StatusPill } from '../../../components/controls/index.ts';
import { comma, formatNumber, msg, t, tp } from '../../../i18n/index.ts';
import { say } from '../../../services/say.ts';
import { type Option, type Poll, percentOf } from './cards.ts';

const STATES: Record<Poll['status'], string> = {
  active: msg('active'),
  locked: msg('locked'),
  ended: msg('ended'),
};

function votesOf(poll: Poll, option: Option) {
  const { votes, points } = option;
  const all = [formatNumber(votes), points ? tp(points, '{count} pt', '{count} pts') : ''];
  return `${t('{pct}%', { pct: percentOf(poll, option) })} (${all.filter(Boolean).join(' · ')})`;
}

/** Read out as it begins, and with its votes once it is over. */
function useHeard(poll: Poll) {
  const { question, status, options } = poll;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told anew with its state, and not with each vote.
  useEffect(() => {
    const votes = status === 'ended' ? options.map(option => `${option.label} ${votesOf(poll, option)}`) : [];
    say([question, t(STATES[status]), ...votes].join(comma()));
  }, [status]);
}

/** A vote that runs or has just ended, with what the streamer can do about it. */
export const PollCard = ({ poll, label, children }: { poll: Poll; label?: string; children?: ReactNode }) => {
  useHeard(poll);
  return (
    <article className="sd-well sd-list poll-card">
      {label && <span className="sd-hint">{label}</span>}
      <header>
        <h3 dir="auto">{poll.question}</h3>
        <StatusPill tone={poll.status === 'active' ? 'success' : 'neutral'} dot={poll.status === 'active'}>
          {t(STATES[poll.status])}
        </StatusPill>
      </header>
      <ul>
        {poll.options.map(option => (
          <li key={option.id} style={{ '--part': `${percentOf(poll, option)}%` }}>
            <span dir="auto">{option.label}</span>
            <span>{votesOf(poll, option)}</span>
          </li>
        ))}
      </ul>
      {children && <div className="sd-line">{children}</div>}
    </article>
  );
};
