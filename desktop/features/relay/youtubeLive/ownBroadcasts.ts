import { isNumber, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';

const KEPT_MS = 24 * 60 * 60_000;

/**
 * The broadcasts that this app made on YouTube and has to end there. They are on disk before the stream shows in them:
 * one that is forgotten stays live for good.
 */
export function createMade(keeper: Keeper) {
  const file = keeper.file({
    name: 'relay/youtube-made.json',
    area: 'relay',
    holds: 'list',
    content: () => [...list].map(([id, one]) => ({ id, ...one })),
  });
  const list = new Map<string, { at: number; title: string; autoStop: boolean }>();
  for (const one of itemsOf(file.load())) {
    const [id, at] = [toText(own(one, 'id')), own(one, 'at')];
    const autoStop = own(one, 'autoStop') === true;
    if (id && isNumber(at)) list.set(id, { at, title: toText(own(one, 'title')), autoStop });
  }

  return {
    has: (id: string) => list.has(id),
    ids: () => [...list.keys()],
    titleOf: (id: string) => list.get(id)?.title ?? '',
    /** YouTube ends it by itself, some time after the stream. */
    hasAutoStop: (id: string) => list.get(id)?.autoStop === true,
    add(id: string, title: string, autoStop: boolean) {
      list.set(id, { at: Date.now(), title, autoStop });
      file.saveAtOnce();
    },
    forget(id: string) {
      if (list.delete(id)) file.changed();
    },
    /** The next stream that comes soon goes live on one that was never used. */
    isOld: (id: string) => Date.now() - (list.get(id)?.at ?? 0) > KEPT_MS,
  };
}
export type Made = ReturnType<typeof createMade>;
