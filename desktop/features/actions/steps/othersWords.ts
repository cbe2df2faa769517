import type { Action } from '#shared/settings/actions.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Hub } from '../../../hub/index.ts';
import { namesHost } from '../../../lib/viewersWords.ts';
import { type Insert, type Shown, TOKEN } from '../expand.ts';
import type { Run } from '../run.ts';

/** Viewers choose the song, and some wheels have their names on them. */
const ANYBODYS = ['nowPlaying.track', 'nowPlaying.artist', 'wheelResult'];
/** What viewers type themselves, their names included. */
const TYPED = /^\s*(?:text|args|arg\d+|redeemInput|user|uniqueId|userName|fromUser|fromUserLogin)\s*$/;
const VARIABLE = /^(user\.)?var\.(.+)$/s;

const isForModerators = ({ triggers }: Action) =>
  triggers.length > 0 &&
  triggers.every(({ permission }) => ['mods', 'broadcaster'].includes(toText(permission).toLowerCase()));

/** Whoever starts an action starts those that it runs. */
function startedByAnybody(actions: readonly Action[]) {
  const known = new Map<unknown, Action>(actions.map(action => [action.id, action]));
  const started = new Set(actions.filter(action => !isForModerators(action)));
  // What is found on the way is gone through as well.
  for (const { events } of started) {
    for (const step of itemsOf(events)) {
      const next = own(step, 'type') === 'run_action' && known.get(own(step, 'actionId'));
      if (next) started.add(next);
    }
  }
  return [...started];
}

/** The templates by which actions that anybody can start fill a variable. */
const fillingsOf = (variable: string, ofViewer: boolean, actions: readonly Action[]) =>
  startedByAnybody(actions)
    .flatMap(({ events }) => itemsOf(events))
    .filter(
      step =>
        own(step, 'type') === 'set_var' &&
        toText(own(step, 'name')).trim() === variable &&
        (own(step, 'scope') === 'user') === ofViewer,
    )
    .map(step => toText(own(step, 'value')))
    .filter(template => template.search(TOKEN) >= 0);

/** Whether viewers may choose the host of the address that a variable holds, be it by way of another one. */
export function viewersNameHost(variable: string, actions: readonly Action[]) {
  const looked = new Set<string>();
  const isTheirs = (name: string): boolean => {
    if (TYPED.test(name)) return true;
    const [, ofViewer, filled] = VARIABLE.exec(name.trim()) ?? [];
    if (!filled || looked.has(name)) return false;
    looked.add(name);
    return fillingsOf(filled, Boolean(ofViewer), actions).some(template =>
      Array.from(template.matchAll(TOKEN)).some(
        ({ 1: token = '', index }) => !namesHost(template.slice(0, index)) && isTheirs(token),
      ),
    );
  };
  return isTheirs(`var.${variable}`);
}

/** What a variable holds beside the streamer's own words, once an action has filled it by this template. */
function filledIn(value: string, template: string) {
  const ours = template.split(TOKEN).filter((words, index) => index % 2 === 0 && words.trim());
  return ours.reduce((parts, words) => parts.flatMap(part => part.split(words)), [value]);
}

/**
 * What viewers may have written of the value that a token brings, whoever starts the action now. A variable is theirs as
 * far as an action that anybody can start fills it; what the streamer typed into it stays the streamer's.
 */
export function writtenByOthers(name: string, value: string, actions: readonly Action[]): string[] {
  if (ANYBODYS.includes(name)) return [value];
  const [, ofViewer, variable] = VARIABLE.exec(name) ?? [];
  if (!variable) return [];
  return fillingsOf(variable, Boolean(ofViewer), actions).flatMap(template => filledIn(value, template));
}

/** Half a title is none: the step is passed over. */
export class FilteredWords extends Error {
  override message = 'would repeat filtered words';
}

/** How values are written where viewers read them. */
export const createInsertShown =
  (actions: () => readonly Action[], forViewers: Hub['forViewers']) =>
  ({ chats }: Shown, { message: viewer }: Run): Insert =>
  (value, name) => {
    // A song is called what it is called, on its own card too.
    if (name.startsWith('nowPlaying.')) return value;
    const shown = forViewers(value, { viewer, others: writtenByOthers(name, value, actions()) }, chats);
    if (shown === null) throw new FilteredWords();
    return shown;
  };
