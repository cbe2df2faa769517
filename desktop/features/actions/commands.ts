import { toText } from '#shared/settings/rules.ts';

const oneSpace = (text: string) => text.replace(/\s+/g, ' ');
/** Of any script; a command may end in an emoji. */
const GOES_ON = /^[\p{L}\p{N}_]/u;

/** A chat line as commands are looked for in it, worked out once for all actions. */
export function readLine(text: string) {
  const small = text.toLowerCase();
  const typed = small.trim();
  return { small, typed, joined: oneSpace(typed), first: typed.split(/\s/, 1)[0] };
}
export type Line = ReturnType<typeof readLine>;

function isSaid(text: string, call: string): boolean {
  for (let at = text.indexOf(call); at >= 0; at = text.indexOf(call, at + 1)) {
    const isWord = at === 0 || /\s/.test(text[at - 1]!);
    if (isWord && !GOES_ON.test(text.slice(at + call.length))) return true;
  }
  return false;
}

/** Whether the line calls the command: at its start, "anywhere" in it, or as all that it says ("exact"). */
export function calls({ small, typed, joined, first }: Line, command: unknown, mode: unknown): boolean {
  const name = toText(command).trim().replace(/^!/, '').toLowerCase();
  if (!name) return false;
  const call = `!${name}`;
  switch (toText(mode).toLowerCase()) {
    case 'exact':
      return typed === call;
    case 'anywhere':
      return isSaid(small, call);
    default: {
      const words = oneSpace(call);
      if (!words.includes(' ')) return first === call;
      return joined.startsWith(words) && !GOES_ON.test(joined.slice(words.length));
    }
  }
}
