import { msg } from '#shared/msg.ts';
import type { Frame } from '../kit/index.ts';

/** After so long every look is back at its first picture. */
export const BRB_LOOP_SECONDS = 10;

/** One animated look. Its texts are English: whoever shows or draws one translates it. */
export interface BrbTemplate {
  id: string;
  name: string;
  blurb: string;
  /** Its own colour. */
  accent: string;
  /** The second line, unless the streamer types another. */
  subtitle: string;
  /** As the page's font loader wants them. */
  fonts: readonly string[];
  /** Paints one whole frame; it may leave the context as it likes. */
  draw(frame: Frame): void;
}

export const RESUME = msg('Stream will resume shortly');
