/*
 * Draws the running polls and the prediction on stream, one Slot for each key of SLOTS. The state
 * comes from a first request and then from pollUpdate events, and each Slot gets its own poll or
 * null. A Slot keeps the last poll it had, so the card stays filled while it leaves. Card and
 * OptionRow work out the clock, percentages, leaders and winners from that poll on each render. A
 * preview with nothing running shows a sample.
 */
import '../../../overlay/page.css';
import '../../../overlay/narrow.css';
import './poll.css';
import { Trophy } from 'lucide-react';
import { useState } from 'react';
import { countdownTime } from '#shared/clockTime.ts';
import type { PollState } from '#shared/contract/polls.ts';
import type { Settings } from '#shared/settings/index.ts';
import { edgeFor, hexToRgba } from '../../../components/controls/colors.ts';
import { useLastShown, usePresence } from '../../../components/motion/presence.tsx';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { MessageTransition } from '../../../overlay/MessageTransition.tsx';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { useFeed } from '../../../overlay/useFeed.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { apiRequest } from '../../../services/api.ts';
import { Filled } from '../Filled.tsx';
import { isRefunded, leadersOf, type Option, type Poll, percentOf, SLOTS, winnersOf } from './cards.ts';

type Look = Settings['polls']['overlay'];

/**
 * How long a Slot stays mounted after its poll is gone. Keep it above MOVE_MS, or the card may
 * vanish before its exit has finished.
 */
const LEAVE_MS = 420;
const MOVE_MS = 400;
/**
 * Looked up by an option's color; one that isn't listed gets the fill color of the look.
 */
const OUTCOME_COLORS: Partial<Record<string, string>> = { PINK: '#f472b6', BLUE: '#38bdf8' };

/**
 * Comes before the outcome's own color once the poll has ended.
 */
const WON = '#22c55e';

/**
 * Reads the clock at render time, so the countdown moves only when Card renders again. Without
 * endsAt there is no countdown and the place stays empty.
 */
function stateOf(poll: Poll) {
  if (poll.status === 'locked') return t('Locked');
  if (poll.status === 'ended') return isRefunded(poll) ? t('Refunded') : t('Final');
  return poll.endsAt ? countdownTime(poll.endsAt - Date.now()) : '';
}

interface CardProps {
  poll: Poll;
  label: string;
  look: Look;
}

function OptionRow({ poll, option, look }: Omit<CardProps, 'label'> & { option: Option }) {
  const { id, label, votes, points, color: outcome = '' } = option;
  const lang = useCjkLanguage(label);
  // Each share is rounded by itself, so they needn't add up to 100: three options with 1 vote each
  // show 33% three times.
  const percent = percentOf(poll, option);
  const winners = winnersOf(poll);
  // Empty before the first vote and when voting is locked or over. Then isBehind is false for
  // every option and no bar is dimmed.
  const leaders = look.highlightLeader ? leadersOf(poll) : [];
  // Compares objects, not ids. It works because winnersOf and leadersOf filter this same poll's
  // options, so option has to come from the poll passed in.
  const isWinner = winners.includes(option);
  const isLeader = leaders.includes(option);
  const color = isWinner ? WON : (OUTCOME_COLORS[outcome] ?? look.fillColor);
  // Viewers still vote for it: only its bar steps back, and never its words.
  const isBehind = leaders.length > 0 && !isLeader;
  // False becomes undefined to leave the attribute off, as React would write data-lost="false" and
  // a [data-lost] selector would still match. After a refund or a poll without votes, every row
  // counts as lost.
  return (
    <li data-lost={(poll.status === 'ended' && !isWinner) || undefined} data-leads={isLeader || undefined}>
      <Filled
        percent={percent}
        color={isBehind ? hexToRgba(color, 0.4) : color}
        textColor={look.textColor}
        figures={
          <>
            <b>{t('{pct}%', { pct: percent })}</b>
            {look.showVoteCounts && ` (${formatNumber(votes)})`}
            {look.showVoteCounts && points !== undefined && (
              <small>{tp(points, '{count} pt', '{count} pts')}</small>
            )}
          </>
        }
      >
        {/* Twitch's own ids are long, and nobody votes with them. */}
        {id.length <= 2 && <span className="poll-number">{id}.</span>}
        <span className="poll-option" dir="auto" lang={lang}>
          {label}
          {isWinner && (
            <Trophy size="1.05em" strokeWidth={2.5} role="img" aria-label={t('Winner [option]')} />
          )}
        </span>
      </Filled>
    </li>
  );
}

function Card({ poll, label, look }: CardProps) {
  // The countdown has no other reason to render again between votes. Once the poll is locked or
  // ended its text stands still, so no tick is asked for.
  useTick(poll.status === 'active' ? 500 : null);
  return (
    <>
      <header>
        <span>{label}</span>
        <span className="poll-state">{stateOf(poll)}</span>
      </header>
      <h2 dir="auto" lang={useCjkLanguage(poll.question)}>
        {poll.question}
      </h2>
      <ul>
        {poll.options.map(option => (
          <OptionRow key={option.id} poll={poll} option={option} look={look} />
        ))}
      </ul>
    </>
  );
}

/** One of the three places: a poll that ends there is still seen while it leaves. */
function Slot({ poll, ...rest }: Omit<CardProps, 'poll'> & { poll: Poll | null }) {
  const { mounted, closing } = usePresence(poll !== null, LEAVE_MS);
  // The poll prop is already null while the card leaves, so the card is drawn from the one shown
  // last.
  const last = useLastShown(poll !== null, poll);
  if (!mounted || !last) return null;
  const { look } = rest;
  // Keyed by the poll's id, so another poll in the same place gets a card of its own and not the
  // old card with new words.
  return (
    <MessageTransition key={last.id} exiting={closing} duration={MOVE_MS} exitDuration={MOVE_MS} gap={12}>
      <section
        className="poll over-game"
        data-leaving={closing || undefined}
        style={{
          '--round': `${Math.max(4, look.borderRadius - 6)}px`,
          '--mark': look.fillColor,
          borderRadius: look.borderRadius,
          background: look.bgColor,
        }}
      >
        <Card poll={last} {...rest} />
      </section>
    </MessageTransition>
  );
}

const samplePoll = (): Poll => ({
  id: 'sample',
  status: 'active',
  question: t('Which map next?'),
  options: [
    { id: '1', label: 'Dust II', votes: 42 },
    { id: '2', label: 'Mirage', votes: 27 },
    { id: '3', label: 'Inferno', votes: 15 },
  ],
  endsAt: Date.now() + 45_000,
});

/**
 * An update carries all three places, so it replaces the old state whole.
 */
const changes = { pollUpdate: (_: PollState, polls: PollState) => polls };

/** Whichever poll or prediction runs, in OBS. */
export default function PollOverlay() {
  const { value, frames } = useFeed<PollState>(() => apiRequest('GET /api/polls'), changes);
  const look = useOverlay(({ polls }) => polls.overlay, { frames });
  // Passed as a function so React calls it once. A new sample on each render would push endsAt
  // forward and hold the countdown at 45 seconds.
  const [sample] = useState(samplePoll);
  // Stays below the hooks, which React needs in the same order on every render.
  if (!look) return null;

  const slots = Object.keys(SLOTS) as (keyof PollState)[];
  // Also true while the first answer is still on its way, since a missing value counts as three
  // empty places.
  const hasSample = isPreview && !slots.some(slot => value?.[slot]);
  return (
    <div className="overlay-page">
      <div
        className="polls leaves-in-place"
        style={{
          width: look.width,
          '--edge': edgeFor(look.textColor),
          color: look.textColor,
          fontFamily: fontStack(look.fontFamily),
          fontSize: look.fontSize,
        }}
      >
        {slots.map(slot => (
          <Slot
            key={slot}
            label={t(SLOTS[slot])}
            look={look}
            poll={value?.[slot] ?? (hasSample && slot === 'chatPoll' ? sample : null)}
          />
        ))}
      </div>
      <SampleTag show={hasSample} />
    </div>
  );
}
