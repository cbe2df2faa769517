/*
 * Draws the pieces of a prepared message, either at once or spread over a reveal. The pace is
 * settled a single time, when the row mounts; each render then walks the pieces in order and hands
 * out delays from one running counter. The style sheet's animation does the rest, so no timer or
 * state changes while letters appear. Pieces have to be drawn from first to last, or the delays
 * would no longer follow the reading order.
 */
import { Fragment, type ReactNode, useState } from 'react';
import type { ChatLook } from '../../../overlay/look.ts';
import { EmoteImage } from './emotes.tsx';
import type { Piece } from './prepare.ts';
import { revealRoom } from './revealRoom.ts';
import { wordUnits } from './text.ts';

/** How long one letter takes to appear. */
const LETTER_MS = 264;
/** Letters change together, thirty times a second: nobody sees more, and it takes half the work. */
const TICK_MS = 33;

const isWord = ({ kind }: Piece) => kind === 'word' || kind === 'keyword';

/**
 * Blanks take no step, and an emoji piece or an emote takes one, however wide it is. The claim
 * covers the last letter's own fade too. Without a visible piece the step length is meaningless,
 * but then nobody asks for a tick.
 */
function startReveal(pieces: readonly Piece[], durationMs: number) {
  const shown = pieces.filter(({ kind }) => kind !== 'space');
  const letters = shown.reduce((sum, piece) => sum + (isWord(piece) ? wordUnits(piece.text).length : 1), 0);
  const by = revealRoom.claimReveal(letters, shown.length, durationMs + LETTER_MS);
  return { by, stepMs: durationMs / (by === 'letter' ? letters : shown.length) };
}

interface MessageBodyProps {
  pieces: readonly Piece[];
  settings: ChatLook;
  keywordColor: string;
  /** The text of a new row appears letter by letter. */
  isFresh: boolean;
  /** The viewer paid to show an emote huge: the last one. */
  isGiant?: boolean;
}

/** The text of a message, with its emotes and highlighted words. */
export function MessageBody({ pieces, settings, keywordColor, isFresh, isGiant }: MessageBodyProps) {
  const { fontSize, gigantifyScale, textRevealDuration, animateTextReveal } = settings;
  // The initializer runs at mount, so a later render neither claims room again nor changes the
  // pace under a running animation.
  const [{ by, stepMs }] = useState(() =>
    isFresh && animateTextReveal
      ? startReveal(pieces, textRevealDuration)
      : { by: 'message' as const, stepMs: 0 },
  );

  // Stays -1 without an emote, which matches no key below.
  const giant = isGiant ? pieces.findLastIndex(({ kind }) => kind === 'emote') : -1;
  let step = 0;
  // With 40 letters in 1000 ms a step is 25 ms, so the first four letters get ticks 0, 1, 2 and 2:
  // the last two appear together.
  const nextTick = () => Math.round((stepMs * step++) / TICK_MS);
  // The default tick moves the counter on. Callers that already took one must pass it, or steps
  // would be counted twice.
  function appearing(part: ReactNode, key: number, className = 'chat-unit', tick = nextTick()) {
    if (by === 'message') return part;
    const animationDelay = `${tick * TICK_MS}ms`;
    return (
      <span key={key} className={className} style={{ animationDelay }}>
        {part}
      </span>
    );
  }
  function letters(word: string) {
    if (by !== 'letter') return appearing(word, 0);
    // Ticks never fall, so the map keeps the groups in the order of the letters, and each tick is
    // a unique key.
    const together = new Map<number, string>();
    for (const unit of wordUnits(word)) {
      const tick = nextTick();
      together.set(tick, (together.get(tick) ?? '') + unit);
    }
    const className = together.size > 1 ? 'chat-unit letter' : undefined;
    return [...together].map(([tick, units]) => appearing(units, tick, className, tick));
  }

  function draw(piece: Piece, key: number): ReactNode {
    switch (piece.kind) {
      case 'space':
        return piece.text;
      case 'word':
        return by === 'message' ? piece.text : <Fragment key={key}>{letters(piece.text)}</Fragment>;
      case 'keyword':
        return (
          <b key={key} className="keyword" style={{ color: keywordColor }}>
            {letters(piece.text)}
          </b>
        );
      case 'emoji':
        return (
          <span key={key} className="emoji">
            {appearing(piece.text, 0, 'chat-unit picture')}
          </span>
        );
      case 'emote': {
        // Letters of 20 pixels give an emote of 30, or 120 for the giant one at a scale of 4. A
        // scale of 0 counts as 4.
        const height = fontSize * 1.5 * (key === giant ? gigantifyScale || 4 : 1);
        return appearing(<EmoteImage key={key} emote={piece} height={height} />, key, 'chat-unit picture');
      }
    }
  }

  return (
    <span dir="auto" className="chat-body">
      {pieces.map(draw)}
    </span>
  );
}
