import { useState } from 'react';
import type { Emote } from './prepare.ts';

interface EmoteImageProps {
  emote: Emote;
  /** In pixels, or any length. */
  height: number | string;
}

/** An emote's picture, or its text when the picture can't be had. */
export function EmoteImage({ emote: { text, url }, height }: EmoteImageProps) {
  const [isLost, setLost] = useState(false);
  if (!url || isLost) return <span className={url && 'lost-emote'}>{text}</span>;
  return (
    <img
      className="chat-emote"
      src={url}
      alt={text}
      referrerPolicy="no-referrer"
      style={{ height }}
      onError={() => setLost(true)}
    />
  );
}

/** Emotes in place of a text, for looks that set their size by the text's. */
export const EmoteRow = ({ emotes }: { emotes: readonly Emote[] }) => (
  <span className="cs-emotes">
    {emotes.map((emote, key) => (
      <EmoteImage key={key} emote={emote} height="1.8em" />
    ))}
  </span>
);
