/*
 * Draws the chat card of Home: the head with its chips and counts, the lines or a hint in their
 * place, the bar for a chosen line, and the box to send from. The lines on show come from
 * useFrozenChat, which is held and let go by named reasons. Choosing a line here holds it as
 * 'chosen' and the button as 'pause', while the list reports its own reasons through the same
 * function. Choosing, letting go, resuming and sending have to keep the selected line and these
 * holds in step.
 */
import './chat.css';
import { Maximize2, Minimize2, Pause, Play } from 'lucide-react';
import { type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import { platformLabel } from '#shared/platforms/list.ts';
import { sentences } from '#shared/sentences.ts';
import { Notice } from '../../../components/controls/index.ts';
import { useLayer } from '../../../components/layers/index.ts';
import { comma, formatNumber, t, tp } from '../../../i18n/index.ts';
import { useReadOut } from '../../../live/chat/readOut.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { useLive } from '../../../live/index.tsx';
import { useLatest } from '../../../services/useLatest.ts';
import { seenFrom, useSilentSince } from '../../relay/index.ts';
import type { HomeConnectionRow } from '../connectionRows.ts';
import { useLogged, useStreamLog } from '../streamLog.ts';
import { ChatLines } from './ChatLines.tsx';
import { ModerationBar } from './ModerationBar.tsx';
import { SendBox } from './SendBox.tsx';
import { labelsOf, sortTargets, type Targets } from './targets.ts';
import { useFrozenChat } from './useFrozen.ts';

interface EmptyChatProps {
  isLive: boolean;
  targets: Targets;
}

/**
 * Tells what to expect while there are no lines. When live, one sentence is enough. Otherwise it
 * can take two: one for the chats that work already, one for those that open with the stream.
 */
function EmptyChat({ isLive, targets: { sendTargets, later } }: EmptyChatProps) {
  const hasTargets = sendTargets.length > 0;
  const inOneList = t('Messages from every platform land here, in one list.');
  function words() {
    if (isLive) {
      return hasTargets ? t('Say hi to get it going. Messages from every platform land here.') : inOneList;
    }
    const now = hasTargets
      ? t('{platforms} chat works now. Send a test message below to check it gets there.', {
          platforms: labelsOf(sendTargets),
        })
      : inOneList;
    // With one platform that can be written to and another that has to wait, both sentences show.
    // With neither, only the one about the single list is left.
    return sentences([
      now,
      later.length > 0 && t('{platforms} chat opens when you go live.', { platforms: labelsOf(later) }),
    ]);
  }
  return (
    <div className="home-empty">
      <b>{isLive ? t('No chat yet') : t('Your chat shows up here')}</b>
      <p className="sd-hint">{words()}</p>
    </div>
  );
}

interface ChatFeedProps {
  isLive: boolean;
  rows: readonly HomeConnectionRow[];
  needy: readonly HomeConnectionRow[];
  /** The chats that it is made of. */
  chips: ReactNode;
}

/** Every platform's chat in one list, and one box that answers them all. */
export function HomeChatFeed({ isLive, rows: platforms, needy, chips }: ChatFeedProps) {
  const { chat, heard, counts } = useStreamLog();
  const { rows, hasEarlier, hasChat, isFrozen, isSilent, missed, hold, goOn } = useFrozenChat();
  // Reads from the log itself and not from the rows on show. It is stopped by isSilent, which is a
  // separate flag from the isFrozen that turns the pause button.
  useReadOut({
    lines: useLogged(chat, lines => lines),
    support: useLogged(heard, events => events),
    isFrozen: isSilent,
  });
  // Holds the row itself, not its id, so the moderation bar keeps what it needs even when the line
  // has left the rows.
  const [selected, setSelected] = useState<FeedRow | null>(null);
  const [isBig, setBig] = useState(false);
  const silentSince = useSilentSince();
  const box = useRef<HTMLElement>(null);
  const isKickSignedIn = useLive('kickAuth', ({ connected }) => connected);
  // The page hands over the same array until a connection really changes, so the targets aren't
  // sorted again with each new message.
  const targets = useMemo(() => sortTargets(platforms, { isKickSignedIn }), [platforms, isKickSignedIn]);
  useLayer(isBig, { parts: () => [box.current], onEscape: () => setBig(false), trap: () => box.current });

  function letGo() {
    setSelected(null);
    // What was pressed beside the line goes with it. By keyboard one reads on from here, and the lines stand still. A mute
    // takes the line itself off.
    const line = (which: string) => box.current?.querySelector<HTMLElement>(`.home-line${which}`);
    // React hasn't drawn the cleared selection yet, so the chosen line can still be found by its
    // pressed state. If it is gone, focus goes to the line where the keyboard enters the list.
    (line('[aria-pressed="true"]') ?? line('[tabindex="0"]'))?.focus({ preventScroll: true });
    // Comes after the focus on purpose: a line focused by keyboard makes the list take its
    // 'keyboard' hold first, so the lines don't start moving in between.
    hold('chosen', false);
  }
  // Lets select below keep one identity for good and still see the current selection. The rows are
  // memoized, and a new function on each draw would make all of them draw again.
  const latest = useLatest({ selected, hold, letGo });
  const select = useCallback((row: FeedRow) => {
    const { selected: old, hold: stop, letGo: leave } = latest.current;
    // A second press on the chosen line lets it go. A press on another line moves the choice
    // there, and the hold simply stays.
    if (old?.id === row.id) return leave();
    // It would move away from under the pointer.
    stop('chosen', true);
    setSelected(row);
  }, []);

  function toggleFrozen() {
    if (!isFrozen) return hold('pause', true);
    // The hold of a chosen line ends with the rest, so the choice must go too, or its bar would
    // stay open over moving lines.
    setSelected(null);
    goOn();
  }
  /** With the answer, whoever has read back is done with it. */
  function onSend() {
    setSelected(null);
    goOn('pause');
  }

  return (
    <section
      ref={box}
      className="ui-card home-chat"
      aria-label={t('Chat')}
      data-big={isBig || undefined}
      data-usage-ignore
    >
      <header className="home-chat-head">
        <h2 className="ui-section-title">{t('Chat')}</h2>
        <div className="home-chats">
          <fieldset className="home-chips" aria-label={t('Chat from')}>
            {chips}
          </fieldset>
          <span className="home-chat-note">
            {counts
              .platforms()
              .map(([platform, count]) => `${platformLabel(platform)} ${formatNumber(count)}`)
              .join(comma())}
          </span>
        </div>
        {(hasChat || isFrozen) && (
          <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={toggleFrozen}>
            {isFrozen ? <Play size={13} aria-hidden="true" /> : <Pause size={13} aria-hidden="true" />}
            {isFrozen
              ? tp(missed, 'Resume, {n} new', 'Resume, {n} new', { n: formatNumber(missed) })
              : t('Pause scroll')}
          </button>
        )}
        <button
          type="button"
          className={isBig ? 'ui-btn-ghost ui-btn-sm' : 'ui-btn-icon ui-btn-sm'}
          title={isBig ? t('Back to the normal view') : t('Make chat fill the page')}
          aria-label={isBig ? t('Collapse chat') : t('Expand chat')}
          onClick={() => setBig(!isBig)}
        >
          {isBig ? <Minimize2 size={14} aria-hidden="true" /> : <Maximize2 size={14} aria-hidden="true" />}
          {isBig && t('Collapse')}
        </button>
      </header>
      {isBig && silentSince > 0 && <Notice tone="warning">{seenFrom(silentSince)}</Notice>}
      {rows.length > 0 ? (
        <ChatLines
          rows={rows}
          hasEarlier={hasEarlier}
          isMoving={!isFrozen}
          selected={selected?.id}
          onSelect={select}
          onHold={hold}
        />
      ) : (
        <EmptyChat isLive={isLive} targets={targets} />
      )}
      {selected && <ModerationBar key={selected.id} row={selected} close={letGo} />}
      <SendBox targets={targets} needy={needy} hasChat={hasChat} onSend={onSend} />
    </section>
  );
}
