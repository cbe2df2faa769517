import type { FeedHealth } from '#shared/contract/relay.ts';
import type { MainFeed, OtherInput } from '../features/relay/channel/index.ts';
import type { Programs } from '../lib/programs.ts';
import { createFeedWatch } from './feedWatch.ts';

const FROZEN_AFTER_S = 30;
const SHORTEST_FREEZE_S = 10;

/** Something that happened to the main feed. `ms`: how long it lasted. */
export type HealthEvent =
  | { type: 'relay_feed_frozen' | 'relay_feed_silent'; feed: 'main'; since: number }
  | { type: 'relay_feed_unfrozen' | 'relay_feed_sound' | 'relay_resumed'; feed: 'main'; ms: number }
  | { type: 'relay_backup_on'; feed: 'main'; why: 'frozen' }
  | { type: 'relay_backup_off'; feed: 'main'; why: 'moving' | 'obs-gone' | 'off'; ms: number }
  | { type: 'relay_paused'; feed: 'main' };

const WELL: FeedHealth = { frozenSince: 0, silentSince: 0, backupSince: 0, pausedSince: 0 };
const TOLD = {
  picture: { since: 'frozenSince', lost: 'relay_feed_frozen', back: 'relay_feed_unfrozen' },
  sound: { since: 'silentSince', lost: 'relay_feed_silent', back: 'relay_feed_sound' },
} as const;

interface Deps extends MainFeed {
  programs: Pick<Programs, 'run'>;
  ffmpeg: () => string;
  /** Whether OBS sends the feed: a video may well show a still picture. */
  isFromObs: () => boolean;
  onEvent(event: HealthEvent): void;
  onChange(): void;
}

/**
 * What the main feed's platforms get in its place: a clip while its picture hangs, or for a break of the streamer's. Its
 * channel is handed it as `otherInput`.
 */
export function createOtherInput(deps: Deps) {
  const { programs, ffmpeg, readUrl, send, isActive, isFromObs, onEvent, onChange } = deps;
  let backup = { file: '', afterS: FROZEN_AFTER_S };
  let health = WELL;
  let file = '';
  const set = (change: Partial<FeedHealth>) => {
    health = { ...health, ...change };
  };
  function toFile(next: string) {
    file = next;
    send(next);
  }

  function backupOff(why: 'moving' | 'obs-gone' | 'off') {
    const { backupSince, pausedSince } = health;
    if (!backupSince) return;
    set({ backupSince: 0 });
    // A break keeps its clip until it is over.
    if (!pausedSince) toFile('');
    const ms = Date.now() - backupSince;
    console.log(`[relay] main: back from the backup clip after ${Math.round(ms / 1000)}s (${why})`);
    onEvent({ type: 'relay_backup_off', feed: 'main', why, ms });
  }

  const watch = createFeedWatch({
    programs,
    ffmpeg,
    onLost(what, since) {
      const { since: member, lost } = TOLD[what];
      set({ [member]: since });
      onEvent({ type: lost, feed: 'main', since });
      onChange();
    },
    onBack(what, since) {
      const { since: member, back } = TOLD[what];
      set({ [member]: 0 });
      onEvent({ type: back, feed: 'main', ms: Date.now() - since });
      if (what === 'picture') backupOff('moving');
      onChange();
    },
  });

  return {
    health: () => health,
    file: () => file,
    look(isOnline: boolean) {
      const isWatched = isOnline && isFromObs();
      if (isWatched) watch.start(readUrl());
      else if (watch.isOn()) {
        watch.stop();
        set({ frozenSince: 0, silentSince: 0 });
        backupOff('obs-gone');
      }
      const { frozenSince, backupSince, pausedSince } = health;
      const isDue = frozenSince > 0 && Date.now() - frozenSince >= backup.afterS * 1000;
      if (!isWatched || !isDue || backupSince || !backup.file || !isActive()) return;
      set({ backupSince: Date.now() });
      if (!pausedSince) toFile(backup.file);
      console.log('[relay] main: the picture hangs; the platforms get the backup clip until it moves again');
      onEvent({ type: 'relay_backup_on', feed: 'main', why: 'frozen' });
    },
    /** The clip that a picture that hangs gives way to, and after how many seconds. */
    setBackup(clip = '', afterS = FROZEN_AFTER_S) {
      backup = { file: clip, afterS: Math.max(SHORTEST_FREEZE_S, afterS || FROZEN_AFTER_S) };
      if (!clip) backupOff('off');
    },
    /** A break of the streamer's, with a clip for the viewers. Answers whether anything changed. */
    setPaused(on: boolean, clip = '') {
      const { pausedSince, backupSince } = health;
      if (on === pausedSince > 0 || (on && (!clip || !isActive()))) return false;
      set({ pausedSince: on ? Date.now() : 0 });
      if (on) toFile(clip);
      // The picture still hangs.
      else if (!backupSince) toFile('');
      onEvent(
        on
          ? { type: 'relay_paused', feed: 'main' }
          : { type: 'relay_resumed', feed: 'main', ms: Date.now() - pausedSince },
      );
      onChange();
      return true;
    },
    sessionEnded() {
      if (!health.pausedSince) return;
      set({ pausedSince: 0 });
      if (!health.backupSince) toFile('');
    },
    reset() {
      watch.stop();
      health = WELL;
      file = '';
    },
  } satisfies OtherInput & Record<string, unknown>;
}
