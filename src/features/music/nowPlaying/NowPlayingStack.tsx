import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { NowPlayingState } from '#shared/contract/music.ts';
import type { NowPlaying } from '#shared/settings/nowPlaying.ts';
import { MessageTransition } from '../../../overlay/MessageTransition.tsx';
import { NowPlayingCard, type RequesterLook } from './NowPlayingCard.tsx';
import { createMemory, mergeRows, type StackRow, wantedRows } from './stack.ts';

const MOVE_MS = 360;

/** True once the player has been paused for as long as the streamer set. */
function useLongPause(state: NowPlayingState | null, { hideWhenPaused, hideWhenPausedDelayMs }: NowPlaying) {
  const [isLong, setLong] = useState(false);
  const { id, isPlaying = true } = state?.current ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: another track is shown again, playing or not.
  useEffect(() => {
    setLong(false);
    if (isPlaying || !hideWhenPaused || !(hideWhenPausedDelayMs > 0)) return;
    const timer = setTimeout(() => setLong(true), hideWhenPausedDelayMs);
    return () => clearTimeout(timer);
  }, [id, isPlaying, hideWhenPaused, hideWhenPausedDelayMs]);
  return isLong;
}

/** The wanted rows, with those that still leave. */
function useRows(wanted: readonly StackRow[]) {
  const [{ from, rows }, setStack] = useState({ from: wanted, rows: [...wanted] });
  if (from !== wanted) setStack({ from: wanted, rows: mergeRows(rows, wanted) });
  const drop = (id: string) =>
    setStack(stack => ({
      ...stack,
      rows: stack.rows.filter(({ track, isLeaving }) => track.id !== id || !isLeaving),
    }));
  return { rows, drop };
}

interface PlaceProps {
  isNew: boolean;
  isLeaving: boolean;
  gap: number;
  onShown: () => void;
  onGone: () => void;
  children: ReactNode;
}

function Place({ isNew, isLeaving, gap, onShown, onGone, children }: PlaceProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once.
  useEffect(onShown, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the way out takes its time, whatever is drawn meanwhile.
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(onGone, MOVE_MS);
    return () => clearTimeout(timer);
  }, [isLeaving]);
  return (
    <MessageTransition enabled={isNew} duration={MOVE_MS} exiting={isLeaving} gap={gap}>
      {children}
    </MessageTransition>
  );
}

interface NowPlayingStackProps {
  settings: NowPlaying;
  state: NowPlayingState | null;
  /** The chat's look, which the requesters' names wear. */
  chat: RequesterLook;
}

/** The playing track, and the next ones further in. */
export function NowPlayingStack({ settings, state, chat }: NowPlayingStackProps) {
  const [memory] = useState(createMemory);
  const isHidden = useLongPause(state, settings);
  const most = Math.max(1, settings.queueDisplayCount || 3);
  const wanted = useMemo(() => (isHidden ? [] : wantedRows(state, most)), [isHidden, state, most]);
  const { rows, drop } = useRows(wanted);
  // The playing track is nearest to its edge: there it stays, however many wait.
  const isAtTop = settings.position.startsWith('top');
  const staying = rows.filter(({ isLeaving }) => !isLeaving);
  const lowest = isAtTop ? staying.at(-1) : staying[0];
  return (
    <div
      className="music-stack"
      data-bottom={!isAtTop || undefined}
      data-right={settings.position.endsWith('right') || undefined}
      data-ends={staying.length === 0 || undefined}
    >
      {rows.map(row => {
        const { track, playing, isLeaving } = row;
        return (
          <Place
            key={track.id}
            isNew={!memory.has(track.id)}
            isLeaving={isLeaving}
            gap={row === lowest ? 0 : settings.stackSpacing}
            onShown={() => memory.add(track.id)}
            onGone={() => drop(track.id)}
          >
            <NowPlayingCard track={track} playing={playing} settings={settings} chat={chat} />
          </Place>
        );
      })}
    </div>
  );
}
