import type { Translate } from '#shared/platforms/capabilities.ts';
import { longestLine } from '#shared/platforms/list.ts';

interface Place {
  platform: string;
  /** What the reply's own template takes up. */
  room?: number;
}

/** The first names that fit one message before `tail`, and how many were left out. Empty when none fits. */
export function fitNames(names: readonly string[], { platform, room = 0 }: Place, tail = ''): string {
  const longest = longestLine(platform) - Math.max(0, room);
  const withFirst = (count: number) => {
    const left = names.length - count;
    return `${names.slice(0, count).join(' ')}${left ? ` +${left}` : ''}${tail}`;
  };
  let fitting = 0;
  while (fitting < names.length && withFirst(fitting + 1).length <= longest) fitting++;
  return fitting > 0 ? withFirst(fitting) : '';
}

interface Reply extends Place {
  names: readonly string[];
  /** Of the public page that lists the commands; empty without one. */
  url: string;
  mode?: string;
  t: Translate;
}

/** What the bot says of its commands beside their public page. */
export function fitReply({ names: given, url, mode = 'both', t, ...place }: Reply): string {
  const names = given.filter(Boolean);
  if (!url || mode === 'list') return names.join(' ');
  const tail = t('All commands: {url}', { url });
  return (mode !== 'link' && fitNames(names, place, ` | ${tail}`)) || tail;
}
