/*
 * Keeps the list of ended clips: reads it from storage, writes it back, and puts each newly ended
 * clip in front with its time and outcome.
 */
import type { TtsQueueItem } from '#shared/contract/speech.ts';
import { isList, isObject } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../../services/stored.ts';

const STORED = 'tts-queue-history-v1';
const MOST = 150;

export type HistoryState = 'spoken' | 'removed' | 'error';
export interface PastClip extends TtsQueueItem {
  endedAt: number;
  histState: HistoryState;
}

/** What a clip's end means, by the reason that the page that played it gave. */
function historyStateOf(reason: string): HistoryState {
  if (reason === 'removed') return 'removed';
  // Only the start of the reason counts: "error: x" is an error, while "no error" and an empty
  // reason are taken as spoken.
  return /^(?:error|play\(\)|watchdog)/.test(reason) ? 'error' : 'spoken';
}

export function recallHistory(): readonly PastClip[] {
  const stored = recallJson(STORED);
  // Entries that are not objects go before the cut, so they take up none of the 150 places.
  return isList(stored) ? (stored.filter(isObject).slice(0, MOST) as unknown as PastClip[]) : [];
}
export const keepHistory = (clips: readonly PastClip[]) => keepJson(STORED, clips);

/** The newest first. */
export const withEnded = (
  clips: readonly PastClip[],
  item: TtsQueueItem,
  reason: string,
): readonly PastClip[] =>
  [{ ...item, endedAt: Date.now(), histState: historyStateOf(reason) }, ...clips].slice(0, MOST);
