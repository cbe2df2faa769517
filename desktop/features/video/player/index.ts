import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { VideoPlayerStatus } from '#shared/contract/video.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { RunningProgram } from '../../../lib/programs.ts';
import { withoutPaths } from '../../../lib/withoutPaths.ts';
import type { Ffmpeg } from '../../../media/clips/index.ts';
import {
  concatList,
  locate,
  type PlayItem,
  playArgs,
  playable,
  playLength,
  repeatedList,
  shuffled,
} from './playlist.ts';
import { createSender } from './sender.ts';

/** After each crash in a row; one more, and it gives up. */
const RESTART_AFTER_MS = [2000, 5000, 15_000];
/** Whoever plays so long has got over the last crash. */
const HEALTHY_MS = 60_000;
/** So shortly before the end of a video a waiting playlist takes over. */
const NEARLY_OVER_S = 0.6;
/**
 * FFmpeg is so far ahead of what people watch, since 6.1. What plays next begins behind that: the media server throws out
 * all platforms over pictures that go back in time.
 */
const AHEAD_MS = 500;
/** FFmpeg's other words on how far it is. */
const PROGRESS = /^\w+=/;
/** Each has a file of its own. */
let lists = 0;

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

/** What one FFmpeg plays, and how far it is. A new one takes the old one's place whole. */
interface Pass {
  /** Where it began: a video of the playlist, and seconds into it. */
  index: number;
  offset: number;
  order: readonly PlayItem[];
  playedS: number;
  /** The video that was told last. */
  told: string;
  program: RunningProgram | null;
}
const NO_PASS: Pass = { index: 0, offset: 0, order: [], playedS: 0, told: '', program: null };

const entry = (item: PlayItem) => ({ id: item.id, name: item.name, seconds: playLength(item) });

/** Plays prepared videos one after the other into the relay, as OBS would stream there. Nothing is encoded anew. */
export function createPlayer(deps: Deps) {
  const { tools, url, folder, isTaken, random = Math.random, t, onState, onItem, onEnd } = deps;
  let state: State = 'idle';
  let error = '';
  /** In play order. */
  let items: PlayItem[] = [];
  let [loop, shuffle, startedAt] = [false, false, 0];
  let pass = NO_PASS;
  /** Takes over when the video on now ends, or at the next skip. */
  let waiting: { items: PlayItem[]; fromIndex: number; fromId: string } | null = null;
  let crashes = 0;
  let launching: NodeJS.Timeout | undefined;
  const sender = createSender({
    tools,
    url,
    t,
    onLost(why) {
      // A new one is opened for what plays next.
      if (pass.program) crashed(why);
    },
  });

  /** The same order again and again, without a break. */
  const wraps = () => loop && !shuffle;
  const isPlaying = () => state === 'starting' || state === 'playing' || state === 'restarting';

  function position() {
    if (items.length === 0) return { index: 0, offset: 0 };
    const { index, offset } = locate(pass.order, pass.offset + pass.playedS, wraps());
    return { index: (pass.index + index) % items.length, offset };
  }

  function setState(next: State) {
    state = next;
    onState();
  }

  /** Answers once the old one is gone: two at a time would be a muddle. */
  async function replace(next: Pass) {
    clearTimeout(launching);
    const { program } = pass;
    pass = next;
    await program?.end();
  }
  /** Answers once nothing streams, or the next look would find the way taken. */
  const halt = () => Promise.all([replace({ ...pass, program: null }), sender.close()]);

  function finish(why: 'ended' | 'failed' | 'taken_over', reason = '') {
    void halt();
    waiting = null;
    error = reason;
    setState(why);
    onEnd(why, reason);
  }

  /** The video at this place, and those after it. */
  async function launch(index: number, offset = 0) {
    const order = [...items.slice(index), ...(wraps() ? items.slice(0, index) : [])];
    const latest = Math.max(0, playLength(order[0]!) - 1);
    const own = { ...NO_PASS, index, offset: Math.min(Math.max(0, offset), latest), order };
    if (state === 'restarting') own.told = pass.told;
    const gone = replace(own);
    setState(state === 'restarting' ? state : 'starting');
    await gone;
    if (pass === own && sender.isOpen()) {
      await new Promise(resolve => {
        launching = setTimeout(resolve, AHEAD_MS);
      });
    }
    const isTheirs = !sender.isOpen() && (await isTaken().catch(() => false));
    if (pass !== own) return;
    if (isTheirs) return finish('taken_over');

    const list = join(folder, `playlist-${process.pid}-${startedAt}-${++lists}.txt`);
    try {
      await mkdir(folder, { recursive: true });
      await writeFile(list, (wraps() ? repeatedList : concatList)(order, own.offset));
    } catch (cause) {
      if (pass === own)
        finish('failed', t("Couldn't write the playlist: {message}", { message: messageOf(cause) }));
      return;
    }
    if (pass === own) play(own, list);
    else await forget(list);
  }

  const forget = (list: string) => rm(list, { force: true }).catch(() => {});

  function play(own: Pass, list: string) {
    const launchedAt = Date.now();
    let said = '';
    const { output, at } = sender.next();
    const program = tools.programs.run(tools.ffmpeg(), playArgs({ list, at }), {
      name: 'video',
      farewell: 'q',
      output,
      onErrorLine(line) {
        const microseconds = /^out_time_us=(\d+)/.exec(line)?.[1];
        if (microseconds !== undefined) {
          own.playedS = Number(microseconds) / 1_000_000;
          if (Date.now() - launchedAt > HEALTHY_MS) crashes = 0;
          onProgress();
        } else if (!PROGRESS.test(line)) said = line.trim() || said;
      },
      onEnd({ code, failure }) {
        own.program = null;
        void forget(list);
        const next = code === 0 && said && own.playedS > 0 ? behindUnreadable() : -1;
        if (next >= 0 && waiting) takeQueue();
        else if (next >= 0) void launch(next);
        else if (code === 0 && (own.playedS > 0 || !loop)) void passed();
        else
          crashed(
            failure
              ? t('FFmpeg failed: {error}', { error: failure })
              : said || t('FFmpeg stopped ({code}).', { code: String(code) }),
          );
      },
    });
    own.program = {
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
    if (key === pass.told) return;
    pass.told = key;
    onItem(item);
  }

  /**
   * FFmpeg stops at what it can't read, such as a file's cut-off end, as if it had played all. Answers which video is
   * next then, and -1 when there is none.
   */
  function behindUnreadable() {
    const { index, offset } = position();
    // The next one may seem to have begun, by a picture or two.
    const next = offset < 1 && index !== pass.index ? index : index + 1;
    if (next < items.length) return next;
    return wraps() ? 0 : -1;
  }

  /** It has played its list to the end. */
  async function passed() {
    if (waiting) return takeQueue();
    if (loop) return nextPass();
    const own = pass;
    await sender.finish();
    if (pass !== own) return;
    // Set in the last moment.
    if (waiting) takeQueue();
    else finish('ended');
  }

  function nextPass() {
    if (wraps()) return void launch(pass.index);
    items = shuffled(items, random, items.at(-1)?.id);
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
    // Half a picture may be on its way, and the media server hangs up on whoever is silent for long.
    void halt();
    setState('restarting');
    launching = setTimeout(() => void launch(index, offset), wait);
  }

  function takeQueue() {
    const { items: next, fromId } = waiting!;
    waiting = null;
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
