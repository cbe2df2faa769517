import { keepNewest } from '../lib/maps.ts';
import type { OutsideFile } from '../lib/outside.ts';

const LIFETIME_MS = 60_000;
const MOST = 32;

/** As "ttsm_m5x2k9q1_7s3": the page that plays speech tells clips apart by it. */
export const newClipId = (prefix: string) =>
  `${prefix}_${Date.now().toString(36)}_${Math.floor(Math.random() * 1_000_000).toString(36)}`;

/** Sounds that are loaded before the pages ask for them, each under the address by which they will. */
export function createPrefetch(area: string) {
  const clips = new Map<string, { sound: Promise<OutsideFile>; expiresAt: number }>();

  return {
    add(address: string, sound: Promise<OutsideFile>) {
      const now = Date.now();
      for (const [known, { expiresAt }] of clips) if (expiresAt <= now) clips.delete(known);
      keepNewest(clips, MOST);
      clips.delete(address);
      clips.set(address, { sound, expiresAt: now + LIFETIME_MS });
      sound.catch(error => console.warn(`[${area}] no sound:`, error.message));
    },
    /** Made or not, for every page that asks. Null when there is none. */
    prefetched: (address: string): Promise<OutsideFile> | null => clips.get(address)?.sound ?? null,
  };
}
