import { join } from 'node:path';
import { RECORDED } from '#shared/relay/recordedTitle.ts';
import { isObject, toText } from '#shared/settings/rules.ts';
import { copyOf, readJson, writeJson } from '../../lib/files.ts';
import { guard } from '../../lib/guard.ts';
import { createLine } from '../../lib/inTurn.ts';
import type { StreamInfoEditor } from '../streamInfo/index.ts';

/** Twitch's own word for it. */
const TWITCH_TAG = '[Rerun]';
const tagOf = (platform: string) => (platform === 'twitch' ? TWITCH_TAG : RECORDED);

interface Deps {
  folder: string;
  streamInfo: Pick<StreamInfoEditor, 'read' | 'apply'>;
  /** Those that the video goes out to. */
  platforms: () => string[];
}

/** Says in the titles that the stream is a recording, as platforms ask for, and puts them back afterwards. */
export function createTitles({ folder, streamInfo, platforms }: Deps) {
  const file = join(folder, 'titles.json');
  const inTurn = createLine();
  /** By platform, as they were before. On disk first: the app may be gone in the next second. */
  const remembered = (): Record<string, string> => {
    const saved = readJson(file, 'video');
    return isObject(saved) ? Object.fromEntries(Object.entries(saved).map(([id, t]) => [id, toText(t)])) : {};
  };

  async function write(titles: Record<string, string>) {
    const overrides = Object.fromEntries(Object.entries(titles).map(([id, title]) => [id, { title }]));
    if (Object.keys(titles).length === 0) return {};
    const results = await streamInfo.apply({ targets: Object.keys(titles), overrides });
    for (const [id, result] of Object.entries(results)) {
      if (!result.ok) console.warn(`[video] the title on ${id} stays as it is:`, result.error);
    }
    return results;
  }

  async function tag() {
    const wanted = new Set(platforms());
    const blocks = Object.entries(await streamInfo.read()).filter(
      ([id, { available, title }]) => wanted.has(id) && available && title && !title.startsWith(tagOf(id)),
    );
    if (blocks.length === 0) return;
    const before = Object.fromEntries(blocks.map(([id, { title }]) => [id, title]));
    await writeJson(file, { ...remembered(), ...before }, { copy: copyOf(file) });
    await write(Object.fromEntries(blocks.map(([id, { title }]) => [id, `${tagOf(id)} ${title}`])));
  }

  /** What was typed meanwhile stays. A platform that doesn't answer is asked again after the next video, or start. */
  async function restore() {
    const before = remembered();
    if (Object.keys(before).length === 0) return;
    const now = await streamInfo.read();
    const left: Record<string, string> = {};
    const back: Record<string, string> = {};
    for (const [id, title] of Object.entries(before)) {
      const block = now[id];
      if (!block?.available || block.readError) left[id] = title;
      else if (block.title.startsWith(tagOf(id))) {
        // Platforms cut what is too long.
        const isOurs = `${tagOf(id)} ${title}`.startsWith(block.title);
        back[id] = isOurs ? title : block.title.slice(tagOf(id).length).trim() || title;
      }
    }
    const results = await write(back);
    for (const id of Object.keys(back)) if (!results[id]?.ok) left[id] = before[id]!;
    await writeJson(file, left, { copy: copyOf(file) });
  }

  return {
    tag: () => guard('video', 'title tag', () => inTurn(tag)),
    /** After a tag that is still under way. */
    restore: () => guard('video', 'title restore', () => inTurn(restore)),
  };
}
export type Titles = ReturnType<typeof createTitles>;
