import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { TtsQueueEntry, TtsQueueItem } from '#shared/contract/speech.ts';
import { isGiftRemoved, isRemoved, type Removal } from '#shared/removal.ts';
import type { SpeechMoment } from '../../hub/index.ts';
import type { NativeTts } from './alias.ts';
import { limitOf } from './typedValues.ts';
import type { Writer, WriterKey } from './writer.ts';

interface Deps {
  broadcast: Broadcast;
  /** How many pages play speech: each scene in OBS may have one. */
  players: () => number;
  writerKey: WriterKey;
  /** A clip began to play, or ended. */
  onTrigger: (type: SpeechMoment, item: TtsQueueItem & { reason?: string }) => void;
}

/** Alerts, and what else is always heard, speak of what is on screen now: they go before the chat that waits. */
export const isOfNow = ({ source = 'chat', isPaid }: { source?: string; isPaid?: boolean }) =>
  source !== 'chat' && isPaid === true;

/** What no page needs to know of a clip. */
export interface Behind {
  /** What it was read from: a moderator who removes that means the clip too. */
  message?: ShownMessage;
  /** The viewer gave something to be heard. */
  isPaid?: boolean;
  /** The sounds that pages play for it, one by one; usually there is one under its own id. */
  sounds?: readonly string[];
  /** Silences it where no page plays it. */
  cut?: () => void;
}
interface Clip extends Pick<Behind, 'message' | 'isPaid' | 'cut'> {
  item: TtsQueueItem;
  /** As it is in the pages that play it. */
  isAhead: boolean;
  /** Those still to be heard, and how many pages may not play each. */
  refusals: Map<string, number>;
}

const entryOf = ({ source: _, triggerLabel: __, ...item }: TtsQueueItem): TtsQueueEntry => ({
  ...item,
  startedAt: item.startedAt ?? null,
  state: item.startedAt ? 'speaking' : 'queued',
});

/** What is spoken and what waits, whoever plays it and tells when it begins and ends. Nothing is played here. */
export function createSpeechQueue({ broadcast, players, writerKey, onTrigger }: Deps) {
  let clips: Clip[] = [];
  const find = (id: string) => clips.find(({ item, refusals }) => item.id === id || refusals.has(id));
  const snapshot = () => clips.map(({ item }) => entryOf(item));
  const tell = () => broadcast('tts:queueSnapshot', { queue: snapshot() });
  const control = (action: 'skip' | 'stop' | 'clearPending') => broadcast('tts:control', { action });

  /** A browser silences pages that nobody has clicked, such as one beside OBS, where the clip plays on. */
  function isPlayedElsewhere({ refusals }: Clip, id: string, reason: string) {
    if (!reason.startsWith('play() rejected')) return false;
    const refusedBy = (refusals.get(id) ?? 0) + 1;
    refusals.set(id, refusedBy);
    return refusedBy < players();
  }

  function end(clip: Clip, reason: string) {
    const { item } = clip;
    clips = clips.filter(other => other !== clip);
    broadcast('tts:speechEnd', { item, reason });
    // One that never began was never heard to end.
    if (item.startedAt || reason !== 'removed') onTrigger('tts_speech_end', { ...item, reason });
    tell();
  }

  /** In this order, since the next one begins as soon as the one that speaks is cut off. */
  const lastFirst = (isMeant: (clip: Clip) => unknown) => clips.filter(isMeant).reverse();

  /** Pages are told by the frame: one that plays it cuts it off. */
  function takeOut(clip: Clip) {
    end(clip, 'removed');
    clip.cut?.();
  }

  /** No page reports a clip that was dropped. One was cut off mid-sentence: an action may have turned the music down. */
  function dropAllBut(kept: Clip[], action: 'stop' | 'clearPending') {
    const dropped = lastFirst(clip => !kept.includes(clip));
    clips = kept;
    control(action);
    for (const { item, cut } of dropped) {
      cut?.();
      if (item.startedAt) onTrigger('tts_speech_end', { ...item, reason: 'removed' });
    }
    tell();
  }

  /** The one that plays. */
  const current = () => clips.find(({ item }) => item.startedAt);
  /** Until pages have told, it is the first one that is about to play. */
  const isNext = (clip: Clip) => clip === (current() ?? clips[0]);

  function add(clip: Clip) {
    const place = clip.isAhead ? clips.findIndex(other => !other.isAhead && !isNext(other)) : -1;
    clips.splice(place < 0 ? clips.length : place, 0, clip);
  }

  return {
    enqueue(item: TtsQueueItem, { message, isPaid, sounds = [item.id], cut }: Behind = {}) {
      const refusals = new Map(sounds.map(sound => [sound, 0]));
      const isAhead = isOfNow({ ...item, isPaid });
      add({ item: { ...item, queuedAt: Date.now() }, message, isPaid, isAhead, cut, refusals });
      broadcast('tts:speechQueued', { item });
      tell();
    },
    markStarted(id: string) {
      const item = find(id)?.item;
      if (!item || item.startedAt) return;
      item.startedAt = Date.now();
      broadcast('tts:speechStart', { item });
      onTrigger('tts_speech_start', item);
      tell();
    },
    /** No page can tell why: it only hears no sound. */
    noteFailure(id: string, failure: string) {
      const item = find(id)?.item;
      if (item) item.failure = failure;
    },
    markEnded(id: string, reason = 'ended') {
      const clip = find(id);
      if (!clip || isPlayedElsewhere(clip, id, reason)) return;
      const isOneOfSeveral = clip.refusals.delete(id) && clip.refusals.size > 0;
      if (!isOneOfSeveral) end(clip, reason);
    },

    /** The clip leaves with the word of whoever plays it. */
    skip() {
      control('skip');
      current()?.cut?.();
    },
    stop: () => dropAllBut([], 'stop'),
    clearPending: () => dropAllBut(clips.filter(isNext), 'clearPending'),
    /** False when there is no such clip. */
    remove(id: string): boolean {
      const clip = find(id);
      if (!clip) return false;
      if (!clip.item.startedAt) takeOut(clip);
      else if (clip.cut) clip.cut();
      else control('skip');
      return true;
    },
    /** Nobody will ever tell that it ended. */
    giveUp(id: string) {
      const clip = find(id);
      if (clip) takeOut(clip);
    },
    /** A moderator removed what stands behind some of them. */
    noteRemoval(removal: Removal) {
      const isMeant = ({ message, isPaid }: Clip) =>
        message && (isPaid || message.money ? isGiftRemoved : isRemoved)(message, removal);
      lastFirst(isMeant).forEach(takeOut);
    },

    /** What was read from chat, also what speaks now. */
    dropChat(isMeant: (writer: Writer) => boolean) {
      const isTheirs = ({ item: { platform, user }, message }: Clip) =>
        isMeant({ platform, user, sender: message });
      lastFirst(clip => clip.item.source === 'chat' && isTheirs(clip)).forEach(takeOut);
    },

    /** Why this line is one too many; null when there is room. Whoever paid anything is heard after all others. */
    whyFull(writer: Writer & { isPaid?: true }, limits: NativeTts['speaking']) {
      if (writer.isPaid || writer.sender?.money) return null;
      const [most, mostOfOne] = [limitOf(limits.maxQueueSize), limitOf(limits.perUserMaxPending)];
      if (most && clips.length >= most) return `queue full (${clips.length}/${most})`;
      const person = writerKey(writer);
      const isTheirs = ({ item, message }: Clip) => writerKey({ ...item, sender: message }) === person;
      const theirs = writer.user ? clips.filter(isTheirs) : [];
      return mostOfOne && theirs.length >= mostOfOne ? `per-user pending limit (${mostOfOne})` : null;
    },

    snapshot,
    size: () => clips.length,
    current: () => current()?.item,
  };
}
export type SpeechQueue = ReturnType<typeof createSpeechQueue>;
