import { inChannelAddress } from '#shared/channelName.ts';
import { localClock, localDay } from '#shared/localTime.ts';
import { cut, own, toText } from '#shared/settings/rules.ts';
import { WEEKDAYS } from '#shared/weekdays.ts';
import type { Run } from './run.ts';
import type { StreamTokens } from './streamTokens.ts';
import type { Variables } from './variables.ts';

/**
 * Where the text will stand: what viewers wrote must mean nothing there. A scene or a timer may be called "Game {2}", so
 * a "name" keeps what is no token.
 */
export type Place = 'raw' | 'name' | 'url' | 'json' | 'regex';

/** Viewers read it as the streamer's own: a title, a poll. `chats`: those whose filters count there. */
export interface Shown {
  chats: readonly string[];
}
export const ON_SCREEN: Shown = { chats: [] };

const ESCAPES: Record<Place, (value: string) => string> = {
  raw: value => value,
  name: value => value,
  // Half an emoji has no address.
  url: value => encodeURIComponent(value.toWellFormed()),
  json: value => JSON.stringify(value).slice(1, -1),
  regex: value => value.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'),
};

/** Of all that is filled in: an action that sets a variable to itself twice would soon need all memory. */
const MOST_FILLED = 200_000;

/** Without quotes and further braces in it, so that JSON keeps its own. */
export const TOKEN = /\{([^{}"]+)\}/g;
const RANDOM = /^random(?:\.(\d+)(?:-(\d+))?)?$/;
const WAIT = new Set(['cooldown.remaining', 'cooldown.seconds', 'seconds', 'remaining']);
const SONG = 'nowPlaying.';

function clock(name: string): string | undefined {
  const now = new Date();
  switch (name) {
    case 'date':
      return localDay(now);
    case 'time':
      return localClock(now);
    case 'timestamp':
      return String(Math.floor(now.getTime() / 1000));
    case 'day':
      return WEEKDAYS[now.getDay()];
  }
}

/** From 1 to 100, from 1 to the one number, or between the two. */
function draw([, one = '100', other]: RegExpExecArray): string {
  const [a, b] = [Number(one), other === undefined ? 1 : Number(other)];
  const least = other === undefined ? 1 : Math.min(a, b);
  const most = Math.max(a, b, least);
  return String(least + Math.floor(Math.random() * (most - least + 1)));
}

interface Deps {
  variables: Pick<Variables, 'get' | 'getFor'>;
  streamTokens: StreamTokens;
  insertShown: (place: Shown, run: Run) => Insert;
}

/** Answers how a value is written, behind all that stands `before` it. */
export type Insert = (value: string, name: string, before: string) => string;

/** Fills in a template's tokens. What was filled in is never looked through again, so no viewer can write one. */
export function createExpand({ variables, streamTokens, insertShown }: Deps) {
  /** Undefined for what is no token. */
  function resolve(name: string, run: Run): unknown {
    const { action, triggerType, message, tokens, secondsLeft, song } = run;
    if (name.startsWith('var.')) return variables.get(name.slice(4)) ?? '';
    if (name.startsWith('user.var.')) return variables.getFor(tokens, name.slice(9)) ?? '';
    const random = RANDOM.exec(name);
    if (random) return draw(random);
    if (WAIT.has(name)) return secondsLeft ?? '';
    if (name.startsWith(SONG)) return toText(own(song, name.slice(SONG.length)));
    if (name === 'action.name') return action.name;
    if (name === 'action.id') return action.id;
    if (name === 'trigger.type') return triggerType;
    return clock(name) ?? streamTokens(name, message) ?? own(tokens, name);
  }

  function insertFor(place: Place | Insert | Shown, run: Run): Insert {
    if (typeof place === 'function') return place;
    return typeof place === 'object' ? insertShown(place, run) : ESCAPES[place];
  }

  return (template: unknown, run: Run, place: Place | Insert | Shown = 'raw'): string => {
    const insert = insertFor(place, run);
    const text = toText(template);
    let filled = '';
    let end = 0;
    let room = MOST_FILLED;
    for (const { 0: token, 1: inside = '', index } of text.matchAll(TOKEN)) {
      const name = inside.trim();
      const found = resolve(name, run);
      filled += text.slice(end, index);
      const value = inChannelAddress(cut(toText(found), room), filled);
      room -= value.length;
      filled += found === undefined && place === 'name' ? token : insert(value, name, filled);
      end = index + token.length;
    }
    return filled + text.slice(end);
  };
}
export type Expand = ReturnType<typeof createExpand>;
