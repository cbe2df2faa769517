import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';

interface Deps {
  keeper: Keeper;
  /** When the stream before this one ended, or before the next one; 0 where nobody knows. */
  lastEndAt: () => number;
}

/** What the streamer has called this stream, or the next one, while YouTube has no broadcast that could be called so. */
export function createNextTitle({ keeper, lastEndAt }: Deps) {
  const file = keeper.file({
    name: 'relay/youtube-title.json',
    area: 'relay',
    holds: 'object',
    content: () => given,
  });
  const saved = file.load();
  const read = (name: string) => {
    const one = own(saved, name);
    return { title: toText(own(one, 'title')), at: toNumber(own(one, 'at')) || 0 };
  };
  const given = { youtube: read('youtube'), shared: read('shared') };
  function set(name: keyof typeof given, title: string) {
    given[name] = { title, at: Date.now() };
    file.edited();
  }
  return {
    /** What was given for YouTube itself counts first. */
    get: () =>
      [given.youtube, given.shared].find(({ title, at }) => title !== '' && at >= lastEndAt())?.title ?? '',
    set: (title: string) => set('youtube', title),
    /** Given for the stream, whichever platforms took it. */
    share: (title: string) => set('shared', title),
  };
}
export type NextTitle = ReturnType<typeof createNextTitle>;
