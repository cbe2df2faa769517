import type { Broadcast } from '#shared/contract/index.ts';
import type { TtsQueueEntry, TtsQueueItem, TtsRequest } from '#shared/contract/speech.ts';
import type { SpeechMoment } from '../../hub/index.ts';
import type { NativeTts } from './alias.ts';
import { limitOf, lower } from './reading.ts';

interface Deps {
  broadcast: Broadcast;
  /** How many pages play speech: each scene in OBS may have one. */
  players: () => number;
  /** A clip began to play, or ended. */
  onTrigger: (type: SpeechMoment, item: TtsQueueItem & { reason?: string }) => void;
}

const entryOf = ({ source: _, triggerLabel: __, ...item }: TtsQueueItem): TtsQueueEntry => ({
  ...item,
  startedAt: item.startedAt ?? null,
  state: item.startedAt ? 'speaking' : 'queued',
});

/** What the page that plays speech has before it. It tells when a clip begins and ends; nothing is played here. */
export function createSpeechQueue({ broadcast, players, onTrigger }: Deps) {
  let items: TtsQueueItem[] = [];
  /** By how many pages a clip may not be played. */
  const refusals = new WeakMap<TtsQueueItem, number>();
  const find = (id: string) => items.find(item => item.id === id);
  const snapshot = () => items.map(entryOf);
  const tell = () => broadcast('tts:queueSnapshot', { queue: snapshot() });
  const control = (action: 'skip' | 'stop' | 'clearPending') => broadcast('tts:control', { action });

  function takeOut(item: TtsQueueItem, reason: string) {
    items = items.filter(other => other !== item);
    broadcast('tts:speechEnd', { item, reason });
  }

  /** A browser silences pages that nobody has clicked, such as one beside OBS, where the clip plays on. */
  function isPlayedElsewhere(item: TtsQueueItem, reason: string) {
    if (!reason.startsWith('play() rejected')) return false;
    const refusedBy = (refusals.get(item) ?? 0) + 1;
    refusals.set(item, refusedBy);
    return refusedBy < players();
  }

  function markEnded(id: string, reason = 'ended') {
    const item = find(id);
    if (!item || isPlayedElsewhere(item, reason)) return;
    takeOut(item, reason);
    onTrigger('tts_speech_end', { ...item, reason });
    tell();
  }

  /** No page reports a clip that was dropped. One was cut off mid-sentence: an action may have turned the music down. */
  function dropAllBut(kept: TtsQueueItem[], action: 'stop' | 'clearPending') {
    const cutOff = items.filter(item => item.startedAt && !kept.includes(item));
    items = kept;
    control(action);
    for (const item of cutOff) onTrigger('tts_speech_end', { ...item, reason: 'removed' });
    tell();
  }

  return {
    enqueue(item: TtsQueueItem) {
      items.push({ ...item, queuedAt: Date.now() });
      broadcast('tts:speechQueued', { item });
      tell();
    },
    markStarted(id: string) {
      const item = find(id);
      if (!item || item.startedAt) return;
      item.startedAt = Date.now();
      broadcast('tts:speechStart', { item });
      onTrigger('tts_speech_start', item);
      tell();
    },
    /** No page can tell why: it only hears no sound. */
    noteFailure(id: string, failure: string) {
      const item = find(id);
      if (item) item.failure = failure;
    },
    markEnded,

    /** The clip leaves with the page's own word that it ended. */
    skip: () => control('skip'),
    stop: () => dropAllBut([], 'stop'),
    /** The first one plays, or is about to. */
    clearPending: () => dropAllBut(items.slice(0, 1), 'clearPending'),
    /** False when there is no such clip. */
    remove(id: string): boolean {
      const item = find(id);
      if (!item) return false;
      if (item.startedAt) control('skip');
      else {
        takeOut(item, 'removed');
        tell();
      }
      return true;
    },
    /** Nobody will ever tell that it ended. */
    giveUp(id: string) {
      const item = find(id);
      if (item?.startedAt) markEnded(id, 'removed');
      else if (item) {
        takeOut(item, 'removed');
        tell();
      }
    },

    /** Why this line is one too many; null when there is room. Whoever paid is heard after all others. */
    whyFull(
      { platform, user, isPaid }: Pick<TtsRequest, 'platform' | 'user' | 'isPaid'>,
      limits: NativeTts['speaking'],
    ) {
      if (isPaid) return null;
      const [most, mostOfOne] = [limitOf(limits.maxQueueSize), limitOf(limits.perUserMaxPending)];
      if (most && items.length >= most) return `queue full (${items.length}/${most})`;
      const isTheirs = (item: TtsQueueItem) => item.platform === platform && lower(item.user) === lower(user);
      const theirs = user ? items.filter(isTheirs) : [];
      return mostOfOne && theirs.length >= mostOfOne ? `per-user pending limit (${mostOfOne})` : null;
    },

    snapshot,
    size: () => items.length,
    /** The one that plays. */
    current: () => items.find(item => item.startedAt),
  };
}
export type SpeechQueue = ReturnType<typeof createSpeechQueue>;
