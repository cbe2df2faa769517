import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Settings } from '#shared/settings/index.ts';
import { shownKind } from '#shared/shownKind.ts';
import { isEvent } from './list.ts';
import { createOwnLines } from './ownLines.ts';

type ChatSounds = Settings['chatSounds'];
type Chimes = ChatSounds['chimes'];
export type ChimeSlot = keyof Chimes;

/** The least time between two chimes of one slot, so that a lively chat doesn't become one long noise. */
const CHIME_MIN_GAPS: Record<ChimeSlot, number> = {
  message: 80,
  firstTime: 200,
  event: 120,
  gift: 120,
  activity: 3000,
};
const SAME_GIFT_MS = 20_000;
const MOST_GIFTS = 200;

/** The slot that a record sounds in; null for one that makes no sound. */
export function chimeKindOf(message: ShownMessage, chimes: Chimes): ChimeSlot | null {
  if (isEvent(message)) {
    const kind = shownKind(message);
    if (kind === 'gift' || kind === 'gift_sub') return 'gift';
    return message.platform === 'tiktok' && (kind === 'join' || kind === 'like') ? 'activity' : 'event';
  }
  // The app has said it, or another streamer was told it.
  if ((message.echoGroup && message.automatedEcho !== false) || message.sourceChannelId) return null;
  return message.firstTimeChatter && chimes.firstTime.enabled ? 'firstTime' : 'message';
}

/** Plays at most one chime for each record it is given, and answers its slot. */
export function createChimePlayer(play: (preset: string, volume: number, custom: string) => void) {
  const playedAt = new Map<ChimeSlot, number>();
  const gifts = new Map<string, number>();
  const isCopy = createOwnLines();

  /** Every gift counts, heard or not: a steady run of one gift stays silent after its first. */
  function isRepeated({ platform, user, type, giftId, giftName }: ShownMessage, now: number) {
    const gift = giftId || giftName;
    if (type === 'gift' && !gift) return false;
    const key = [platform, String(user ?? '').toLowerCase(), type, gift ?? ''].join('|');
    const before = gifts.get(key) ?? Number.NEGATIVE_INFINITY;
    gifts.set(key, now);
    if (gifts.size > MOST_GIFTS) {
      for (const [name, at] of gifts) if (now - at > SAME_GIFT_MS) gifts.delete(name);
    }
    return now - before < SAME_GIFT_MS;
  }

  return (message: ShownMessage, { chimes }: ChatSounds): ChimeSlot | null => {
    const slot = chimeKindOf(message, chimes);
    if (!slot || isCopy(message)) return null;
    const { enabled, preset, volume, custom } = chimes[slot];
    if (!enabled || (preset === 'custom' && !custom)) return null;
    // Not the time of day: a PC that corrects its clock would be silent for hours.
    const now = performance.now();
    if (slot === 'gift' && isRepeated(message, now)) return null;
    if (now - (playedAt.get(slot) ?? Number.NEGATIVE_INFINITY) < CHIME_MIN_GAPS[slot]) return null;
    playedAt.set(slot, now);
    play(preset, volume, custom);
    return slot;
  };
}

/** Who would hear the chat sounds of this page: the streamer, the viewers, or nobody. */
export type SoundContext = 'app' | 'stream' | null;

/** One page alone may sound, whichever the streamer chose: previews and further windows stay silent. */
export function chatSoundContext({ obsMode }: { obsMode: boolean }): SoundContext {
  const isFramed = window.top !== window;
  const isInApp = /\bElectron\//.test(navigator.userAgent);
  if (isFramed || isInApp === obsMode) return null;
  return obsMode ? 'stream' : 'app';
}

export const chatSoundsPlayHere = (context: SoundContext, sounds?: ChatSounds) =>
  Boolean(sounds) && context === (sounds?.viewersHear ? 'stream' : 'app');
