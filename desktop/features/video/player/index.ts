import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { VideoPlayerStatus } from '#shared/contract/video.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { RunningProgram } from '../../../lib/programs.ts';
import { withoutPaths } from '../../../lib/withoutPaths.ts';
import type { Ffmpeg } from '../../../media/clips/index.ts';
import { concatList, locate, type PlayItem, playArgs, playable, playLength, shuffled } from './playlist.ts';

/** After each crash in a row; one more, and it gives up. */
const RESTART_AFTER_MS = [2000, 5000, 15_000];
/** Whoever plays so long has got over the last crash. */
const HEALTHY_MS = 60_000;
/** So shortly before the end of a video a waiting playlist takes over. */
const NEARLY_OVER_S = 0.6;

type State = VideoPlayerStatus['state'];

interface Deps {
  tools: Ffmpeg;
  /** Where it streams to. */
  url: () => string;
  /** For the lists that FFmpeg reads. */
  folder: string;
  /** Somebody else streams there. */
  isTaken(): Promise<boolean>;
  random?: () => number;
  t: Translate;
  onState(): void;
  /** Another video began. */
  onItem(item: PlayItem): void;
  /** By itself. Nothing runs any more. */
  onEnd(why: 'ended' | 'failed' | 'taken_over', error: string): void;
}

const entry = (item: PlayItem) => ({ id: item.id, name: item.name, seconds: playLength(item) });

/** Plays prepared videos one after the other into the relay, as OBS would stream there. Nothing is encoded anew. */
export function createPlayer(deps: Deps) {
  const { tools, url, folder, isTaken, random = Math.random, t, onState, onItem, onEnd } = deps;
  let state: State = 'idle';
  let error = '';
  /** In play order. */
  let items: PlayItem[] = [];
  let loop = false;
  let shuffle = false;
  /** Takes over when the video on now ends, or at the next skip. */
  let waiting: { items: PlayItem[]; fromIndex: number; fromId: string } | null = null;
  let startedAt = 0;
  let crashes = 0;

  let running: RunningProgram | null = null;
  let restart: NodeJS.Timeout | undefined;
  /** Rises with everything that is asked for: what still waits for an older one gives way. */
  let turn = 0;
  /** What the FFmpeg on now plays, from where, and how far it is. */
  let order: PlayItem[] = [];
  let base = { index: 0, offset: 0 };
  let playedS = 0;
  let announced = '';

  /** FFmpeg then repeats the list by itself, without a break. */
  const wraps = () => loop && !shuffle;
  const isPlaying = () => state === 'starting' || state === 'playing' || state === 'restarting';

  function position() {
    if (items.length === 0) return { index: 0, offset: 0 };
    const { index, offset } = locate(order, base.offset + playedS, wraps());
    return { index: (base.index + index) % items.length, offset };
  }

  function setState(next: State) {
    state = next;
    onState();
  }

  /** Answers once FFmpeg is gone, or the next look would find the way taken. */
  async function halt() {
    turn++;
    clearTimeout(restart);
    const ending = running;
    running = null;
    await ending?.end();
  }

  function finish(why: 'ended' | 'failed' | 'taken_over', reason = '') {
    void halt();
    waiting = null;
    error = reason;
    setState(why);
    onEnd(why, reason);
  }

  /** The video at this place, and those after it. */
  async function launch(index: number, offset = 0) {
    const replacesOwn = running !== null;
    order = [...items.slice(index), ...(wraps() ? items.slice(0, index) : [])];
    // A list that repeats would begin there each time.
    const latest = Math.max(0, playLength(order[0]!) - 1);
    base = { index, offset: wraps() ? 0 : Math.min(Math.max(0, offset), latest) };
    playedS = 0;
    const gone = halt();
    const own = turn;
    setState(state === 'restarting' ? state : 'starting');
    await gone;
    const isTheirs = !replacesOwn && (await isTaken().catch(() => false));
    if (turn !== own) return;
    if (isTheirs) return finish('taken_over');

    const list = join(folder, `playlist-${process.pid}-${startedAt}-${own}.txt`);
    try {
      await mkdir(folder, { recursive: true });
      await writeFile(list, concatList(order, base.offset));
    } catch (cause) {
      if (turn === own)
        finish('failed', t("Couldn't write the playlist: {message}", { message: messageOf(cause) }));
      return;
    }
    if (turn === own) play(list);
    else await forget(list);
  }

  const forget = (list: string) => rm(list, { force: true }).catch(() => {});

  function play(list: string) {
    const launchedAt = Date.now();
    let said = '';
    const program = tools.programs.run(tools.ffmpeg(), playArgs({ list, url: url(), loop: wraps() }), {
      name: 'video',
      onLine(line) {
        const microseconds = /^out_time_us=(\d+)/.exec(line)?.[1];
        if (microseconds === undefined) return;
        playedS = Number(microseconds) / 1_000_000;
        if (Date.now() - launchedAt > HEALTHY_MS) crashes = 0;
        onProgress();
      },
      onErrorLine(line) {
        said = line.trim() || said;
      },
      onEnd({ code, failure }) {
        running = null;
        void forget(list);
        if (code === 0 && !wraps()) passed();
        else crashed(failure ? `FFmpeg failed: ${failure}` : said || `FFmpeg stopped (${code}).`);
      },
    });
    running = {
      ...program,
      async end() {
        await program.end();
        await forget(list);
      },
    };
  }

  function onProgress() {
    if (state !== 'playing') setState('playing');
    const { index, offset } = position();
    const item = items[index]!;
    if (waiting && (index !== waiting.fromIndex || playLength(item) - offset <= NEARLY_OVER_S)) {
      return takeQueue();
    }
    const key = `${index}:${item.id}`;
    if (key === announced) return;
    announced = key;
    onItem(item);
  }

  /** It has played its list to the end. */
  function passed() {
    if (waiting) takeQueue();
    else if (loop) nextPass();
    else finish('ended');
  }

  function nextPass() {
    items = shuffled(items, random, items.at(-1)?.id);
    announced = '';
    void launch(0);
  }

  function crashed(why: string) {
    console.warn('[video] player stopped unexpectedly:', why);
    const wait = RESTART_AFTER_MS[crashes++];
    // Addresses and paths are no words for the streamer.
    const reason = withoutPaths(why)
      .replace(/ ?\w+:\/\/\S*[^\s:]/g, '')
      .replace(/^: /, '');
    if (wait === undefined) {
      return finish('failed', t('The video kept stopping: {why}', { why: reason }));
    }
    const { index, offset } = position();
    error = reason;
    setState('restarting');
    restart = setTimeout(() => void launch(index, offset), wait);
  }

  function takeQueue() {
    const { items: next, fromId } = waiting!;
    waiting = null;
    announced = '';
    items = shuffle ? shuffled(next, random, fromId) : next;
    const index = shuffle ? 0 : next.findIndex(({ id }) => id === fromId) + 1;
    if (index < items.length) void launch(index);
    else if (loop) void launch(0);
    else finish('ended');
  }

  return {
    isPlaying,
    hasPlayed: () => state !== 'idle',
    /** The one on now, or that was on last. */
    current: () => items[position().index],
    items: () => items,
    waiting: () => waiting?.items ?? [],

    start(list: readonly PlayItem[], options: { loop: boolean; shuffle: boolean }) {
      const own = playable(list);
      if (own.length === 0) throw new Error(t('Add a video first.'));
      loop = options.loop;
      shuffle = options.shuffle && own.length > 1;
      items = shuffle ? shuffled(own, random) : own;
      waiting = null;
      crashes = 0;
      error = '';
      announced = '';
      startedAt = Date.now();
      void launch(0);
    },

    skip() {
      if (!isPlaying()) throw new Error(t('Nothing is playing.'));
      if (waiting) return takeQueue();
      const next = position().index + 1;
      if (next < items.length) void launch(next);
      else if (wraps()) void launch(0);
      else if (loop) nextPass();
      else finish('ended');
    },

    /** Takes over when the video on now ends. */
    setQueue(list: readonly PlayItem[]) {
      if (!isPlaying()) throw new Error(t('Nothing is playing.'));
      const next = playable(list);
      if (next.length === 0) throw new Error(t('Keep at least one video in the playlist.'));
      const fromIndex = position().index;
      waiting = { items: next, fromIndex, fromId: items[fromIndex]?.id ?? '' };
      onState();
    },

    /** Answers once nothing streams any more. */
    async stop() {
      const gone = halt();
      waiting = null;
      if (isPlaying()) setState('stopped');
      await gone;
    },

    status(): VideoPlayerStatus {
      const { index, offset } = position();
      const item = items[index];
      return {
        state,
        playing: isPlaying(),
        loop,
        shuffle,
        error,
        startedAt,
        index,
        item: item ? entry(item) : null,
        positionS: Math.round(offset),
        queue: items.map(entry),
        next: waiting?.items.map(entry) ?? null,
      };
    },
  };
}
export type Player = ReturnType<typeof createPlayer>;
