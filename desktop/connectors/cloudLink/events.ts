import { orElse } from '../../lib/guard.ts';

export interface LinkEvent {
  name: string;
  /** Undefined where none came, or none that can be read. */
  data: unknown;
}

/** A question of the website may carry a save as large as the app's own server takes. */
const MOST_CHARS = 10 * 1024 * 1024;
const END = '\n\n';

function readEvent(block: string): LinkEvent | null {
  const lines = block.split('\n');
  const lineOf = (field: string) => lines.find(line => line.startsWith(field))?.slice(field.length);
  const name = lineOf('event: ');
  if (!name) return null;
  const data = lineOf('data: ');
  return { name, data: data === undefined ? undefined : orElse(undefined, () => JSON.parse(data)) };
}

/** Takes whole events out of a text that arrives in pieces. One that never ends is passed over. */
export function createEventReader() {
  let rest = '';
  let isSkipping = false;

  return (piece: string): LinkEvent[] => {
    // The end may stand across two pieces. What was searched before isn't searched again: an event can be long.
    let from = Math.max(0, rest.length - 1);
    rest += piece;
    const found: LinkEvent[] = [];
    for (let end = rest.indexOf(END, from); end >= 0; end = rest.indexOf(END, from)) {
      const event = isSkipping ? null : readEvent(rest.slice(0, end));
      if (event) found.push(event);
      isSkipping = false;
      rest = rest.slice(end + END.length);
      from = 0;
    }
    if (rest.length > MOST_CHARS) {
      isSkipping = true;
      rest = rest.slice(-1);
    }
    return found;
  };
}
