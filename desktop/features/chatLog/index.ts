import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { ChatLogEntry, ChatLogPlace, SavedChatLog } from '#shared/contract/chatLog.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { isNumber, itemsOf, type Members, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { createThread } from '../../lib/thread/index.ts';
import type { Wanted } from './chatLog.thread.ts';

/** The stream that a message belongs to. */
interface Stream {
  id: number | string;
  channel: string;
  startedAt: number;
}

const fileOf = (id: string) => `stream-${id}.jsonl`;
const STREAM_FILE = /^stream-([\w-]+)\.jsonl$/;

function readEntry(saved: unknown): ChatLogEntry | null {
  const { id, channel, startedAt, endedAt, platforms, count, file } = membersOf(saved);
  // A copied folder may come from anybody: no name leads out of it.
  if (!toText(id) || /[\\/]/.test(toText(id))) return null;
  return {
    id: toText(id),
    channel: toText(channel),
    startedAt: toNumber(startedAt) || 0,
    endedAt: toNumber(endedAt) || 0,
    platforms: itemsOf(platforms).map(toText),
    count: toNumber(count) || 0,
    file: STREAM_FILE.test(toText(file)) ? toText(file) : fileOf(toText(id)),
  };
}

/** Keeps every chat line and event of each stream on disk, in full detail, for the streamer to read again. */
export function createChatLog(keeper: Keeper, startIn: string) {
  const thread = createThread<typeof import('./chatLog.thread.ts')>(
    new URL('./chatLog.thread.ts', import.meta.url),
  );
  let folder = startIn;
  let index = new Map<string, ChatLogEntry>();
  let moving = Promise.resolve();

  const writer = keeper.lines({ area: 'chatLog', subject: 'chat' });
  /** What it tells stands in the streams' own files. */
  const openIndex = () =>
    keeper.file({
      name: join(folder, 'index.json'),
      area: 'chatLog',
      subject: 'chat',
      isCache: true,
      holds: 'object',
      content: () => ({ streams: [...index.values()] }),
    });
  let indexFile = openIndex();
  const pathOf = ({ file }: ChatLogEntry) => join(folder, file);

  async function load() {
    const loading = folder;
    const saved = itemsOf(own(indexFile.load(), 'streams')).map(readEntry);
    index = new Map(saved.filter(entry => entry !== null).map(entry => [entry.id, entry]));
    // A copied folder, or one whose index was lost.
    const names = await readdir(folder).catch(() => []);
    for (const file of names) {
      const [, id] = STREAM_FILE.exec(file) ?? [];
      if (!id || index.has(id)) continue;
      const found = await guard('chatLog', `reading ${file}`, () =>
        thread.run('describe', join(loading, file)),
      );
      // Meanwhile another folder was chosen, or the stream goes on.
      if (folder !== loading) return;
      if (!found || index.has(id)) continue;
      index.set(id, { id, ...found, file });
      indexFile.changed();
    }
    await writer.written();
  }

  const withSize = async (entry: ChatLogEntry): Promise<SavedChatLog> => ({
    ...entry,
    bytes: await stat(pathOf(entry)).then(
      ({ size }) => size,
      () => 0,
    ),
  });
  async function list() {
    const streams = await Promise.all([...index.values()].map(withSize));
    return streams.sort((a, b) => b.startedAt - a.startedAt);
  }

  return {
    start: load,
    /** On chat's road: it touches no file. `heardAt`: when it came, where the message itself doesn't say. */
    record(message: ShownMessage, stream: Stream, heardAt = Date.now()) {
      const { at, timestamp, platform = '', streamChannel } = message as ShownMessage & Members;
      const now = [at, timestamp].find(isNumber) ?? heardAt;
      const id = String(stream.id);
      const known = index.get(id);
      const channel = stream.channel || toText(streamChannel);
      const startedAt = stream.startedAt || now;
      const entry = known ?? {
        id,
        channel,
        startedAt,
        endedAt: now,
        platforms: [],
        count: 0,
        file: fileOf(id),
      };
      if (!known) index.set(id, entry);
      writer.append(pathOf(entry), JSON.stringify({ at: now, ...message }));
      entry.count++;
      // A platform may say later when it really began.
      entry.startedAt = Math.min(entry.startedAt, startedAt);
      entry.endedAt = now;
      entry.channel ||= channel;
      if (platform && !entry.platforms.includes(platform)) entry.platforms.push(platform);
      indexFile.changed();
    },

    list,
    async place(): Promise<ChatLogPlace> {
      const streams = await list();
      const totalBytes = streams.reduce((sum, { bytes }) => sum + bytes, 0);
      return { dir: folder, totalBytes, streamCount: streams.length };
    },

    /** JSON in pieces, with the lines that were asked for. */
    async search(id: string, wanted: Wanted): Promise<AsyncGenerator<Uint8Array>> {
      await writer.written();
      const entry = index.get(id);
      return thread.pieces('search', entry ? pathOf(entry) : '', id, wanted);
    },
    /** What viewers wrote on a stream; null for one that isn't known. */
    async chatOf(id: string): Promise<Members[] | null> {
      const entry = index.get(id);
      if (!entry) return null;
      await writer.written();
      const rows: Members[] = [];
      for await (const some of thread.pieces('chatOf', pathOf(entry))) rows.push(...some);
      return rows;
    },

    async remove(id: string) {
      const entry = index.get(id);
      if (!entry) return false;
      index.delete(id);
      indexFile.changed();
      await writer.remove(pathOf(entry));
      await writer.written();
      return true;
    },
    /** Also what the index doesn't name. */
    async clear() {
      const known = [...index.values()].map(({ file }) => file);
      index.clear();
      indexFile.changed();
      const names = await readdir(folder).catch(() => []);
      const files = new Set([...known, ...names.filter(name => STREAM_FILE.test(name))]);
      for (const file of files) await writer.remove(join(folder, file));
      await writer.written();
    },

    /** Later lines go there. What was saved stays where it is. */
    moveTo(next: string) {
      moving = moving.then(async () => {
        if (next === folder) return;
        await writer.written();
        indexFile.leave();
        folder = next;
        indexFile = openIndex();
        await load();
      });
      return moving;
    },
    stop: thread.stop,
  };
}
export type ChatLog = ReturnType<typeof createChatLog>;
