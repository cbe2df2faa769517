import type { Settings } from '#shared/settings/index.ts';
import { isList, type Members, toText } from '#shared/settings/rules.ts';
import {
  changePages,
  hasMask,
  hostOf,
  isReply,
  isRequest,
  type Keys,
  keysOf,
  maskText,
  withKeys,
} from './requestKeys.ts';
import { replaceMembers } from './secrets.ts';

/** Each request by its place in the settings. */
const changeRequests = <T>(settings: T, change: (request: Members, path: string) => Members): T =>
  replaceMembers(settings, '', '', (value, name, parent, path) => {
    if (isRequest(value, name, parent)) return change(value, path);
    return isReply(value, name, parent)
      ? changePages(value, (url, index) => toText(change({ url }, `${path} ${index}`).url))
      : undefined;
  });

/** Messages have no ids: when one is deleted, the next takes its place. */
const listOf = (path: string) => path.replace(/\.\d+ \d+$/, '');

/**
 * The keys of the streamer's web requests, for pages that send back a mask. They are known by the host too, and longer
 * than they are stored: an address that is being typed passes through other hosts, and none of them may get a key.
 */
export function createRememberedKeys() {
  const known = new Map<string, Keys>();
  const placeOf = (path: string, request: Members) => `${path} ${hostOf(request)}`;

  function learn({ actions, triggers, sendaroBot }: Settings) {
    // No more of them than these: there may be variables of thousands of viewers.
    const { items } = actions;
    const { commands, customCommands, timers } = sendaroBot;
    const fresh = new Map<string, Map<string, string>>();
    const holders = { actions: { items }, triggers, sendaroBot: { commands, customCommands, timers } };
    changeRequests(holders, (request, path) => {
      const keys = [...keysOf(request)].filter(([, key]) => key);
      if (keys.length === 0) return request;
      for (const place of new Set([path, listOf(path)].map(at => placeOf(at, request)))) {
        const rivals = fresh.get(place) ?? new Map<string, string>();
        // Of two keys that are possible, none is the right one.
        for (const [at, key] of keys) rivals.set(at, (rivals.get(at) ?? key) === key ? key : '');
        fresh.set(place, rivals);
      }
      return request;
    });
    for (const [place, keys] of fresh) {
      const older = [...(known.get(place) ?? [])].filter(([at]) => !keys.has(at));
      known.set(place, new Map([...older, ...keys]));
    }
  }

  /** A timer's messages that read like no other have their keys again, wherever they stand now. */
  function recognize(messages: readonly unknown[], path: string, { timers }: Settings['sendaroBot']) {
    const stored = timers.find(({ id }) => path === `.sendaroBot.timers.${id}.messages`)?.messages ?? [];
    // Which of them went? The others may have moved up.
    if (messages.length < stored.length) {
      for (const place of known.keys()) if (place.startsWith(`${path}.`)) known.delete(place);
    }
    const shown: unknown[] = stored.map(text => maskText(text, '', 'messages'));
    return messages.map(text => {
      const index = shown.indexOf(text);
      return index === shown.lastIndexOf(text) ? (stored[index] ?? text) : text;
    });
  }

  return {
    /** The patch with its keys, ahead of the save that may replace the stored ones. */
    restore<T extends object>(patch: T, settings: Settings): T {
      if (!['actions', 'triggers', 'sendaroBot'].some(name => name in patch)) return patch;
      learn(settings);
      const recognized = replaceMembers(patch, '', '', (value, name, parent, path) =>
        name === 'messages' && parent === 'timers' && isList(value)
          ? recognize(value, path, settings.sendaroBot)
          : undefined,
      );
      return changeRequests(recognized, ({ copyOf, ...request }, path) => {
        if (!hasMask(request)) return request;
        const keys = [path, toText(copyOf), listOf(path)]
          .map(place => known.get(placeOf(place, request)))
          .find(Boolean);
        return withKeys(request, keys ?? new Map());
      });
    },
  };
}
