import { type ReactNode, useState } from 'react';
import type { ChatLook } from '../look.ts';
import { EmoteImage } from './emotes.tsx';
import type { Piece } from './prepare.ts';
import { type RevealBy, revealRoom } from './revealRoom.ts';
import { isRtlText, isUnspaced, wordUnits } from './text.ts';

/** How long one letter takes to appear. */
const LETTER_MS = 260;

/** What of a word appears at a time. */
const partsOf = ({ kind, text }: Piece, by: RevealBy) =>
  by === 'letter' && kind !== 'emote' ? wordUnits(text) : [text];

function startReveal(pieces: readonly Piece[], durationMs: number) {
  const shown = pieces.filter(({ kind }) => kind !== 'space');
  const letters = shown.reduce((sum, piece) => sum + partsOf(piece, 'letter').length, 0);
  const by = revealRoom.take(letters, shown.length, durationMs + LETTER_MS);
  return { by, stepMs: durationMs / (by === 'letter' ? letters : shown.length) };
}

interface MessageBodyProps {
  pieces: readonly Piece[];
  settings: ChatLook;
  keywordColor: string;
  /** The text of a new row appears letter by letter. */
  isFresh: boolean;
  /** A single emote that the viewer paid to show huge. */
  isGiant?: boolean;
}

/** The text of a message, with its emotes and highlighted words. */
export function MessageBody({ pieces, settings, keywordColor, isFresh, isGiant }: MessageBodyProps) {
  const { fontSize, gigantifyScale, textRevealDuration, animateTextReveal } = settings;
  const [{ by, stepMs }] = useState(() =>
    isFresh && animateTextReveal
      ? startReveal(pieces, textRevealDuration)
      : { by: 'message' as const, stepMs: 0 },
  );
  let step = 0;
  const appearing = (part: ReactNode, key: number) =>
    by === 'message' ? (
      part
    ) : (
      <span key={key} className="chat-unit" style={{ animationDelay: `${(stepMs * step++).toFixed(1)}ms` }}>
        {part}
      </span>
    );

  // Letters in boxes of their own would lose their joints, or the places where a line may end.
  const flows = pieces.some(({ text }) => isRtlText(text) || isUnspaced(text));
  return (
    <span dir="auto" className={flows ? 'chat-body flows' : 'chat-body'}>
      {pieces.map((piece, key) => {
        if (piece.kind === 'space' || (piece.kind === 'word' && by === 'message')) return piece.text;
        if (piece.kind === 'emote') {
          const height = fontSize * 1.5 * (isGiant ? gigantifyScale || 4 : 1);
          return appearing(<EmoteImage key={key} emote={piece} height={height} />, key);
        }
        const { kind } = piece;
        return (
          <span
            key={key}
            className={kind === 'word' ? 'chat-word' : `chat-word ${kind}`}
            style={kind === 'keyword' ? { color: keywordColor } : undefined}
          >
            {partsOf(piece, by).map(appearing)}
          </span>
        );
      })}
    </span>
  );
}
