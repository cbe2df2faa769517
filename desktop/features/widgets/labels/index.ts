import type { Words } from '#shared/amountWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { StreamLabels } from '#shared/contract/labels.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { membersOf, own } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { normalize } from '../../../platforms/index.ts';
import { changesOf, NEW_STREAM, NO_LABELS } from './changes.ts';

interface Deps {
  keeper: Keeper;
  broadcast: Broadcast;
  /** In the language of the overlays. */
  words: Words;
}

/** Who supported the stream last, and what this stream brought. */
export function createLabels({ keeper, broadcast, words }: Deps) {
  let labels: StreamLabels = { ...NO_LABELS };
  const file = keeper.file({
    name: 'stream-labels.json',
    area: 'labels',
    holds: 'object',
    content: () => labels,
  });

  /** What this version doesn't know belongs to a newer one, which may run again tomorrow. */
  const fits = ([name, value]: [string, unknown]) =>
    !Object.hasOwn(NO_LABELS, name) || typeof value === typeof own(NO_LABELS, name);

  function change(changes: Partial<StreamLabels>) {
    labels = { ...labels, ...changes };
    file.changed();
    broadcast('labelsUpdate', { labels });
  }
  /** Real events only; a test never comes here. */
  function processEvent(message: ShownMessage) {
    const changes = message.kind === 'event' && changesOf(labels, normalize(message) as PlatformEvent, words);
    if (changes) change(changes);
  }

  return {
    start() {
      const saved = Object.entries(membersOf(file.load())).filter(fits);
      labels = { ...labels, ...Object.fromEntries(saved) };
    },
    processEvent,
    /** `given`: what the last stream's counts hold of the new one already. */
    beginStream(given: readonly ShownMessage[]) {
      change(NEW_STREAM);
      given.forEach(processEvent);
    },
    getState: () => labels,
  };
}
export type Labels = ReturnType<typeof createLabels>;
