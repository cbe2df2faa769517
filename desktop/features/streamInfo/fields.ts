import type { StreamInfoFields } from '#shared/contract/streamInfo.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformIds } from '#shared/platforms/list.ts';

/** What each platform takes; `titleMax` counts characters. */
const FIELDS: Partial<Record<PlatformId, StreamInfoFields>> = {
  twitch: { title: true, category: true, tags: true, titleMax: 140 },
  kick: { title: true, category: true, tags: true, titleMax: 140 },
  youtube: { title: true, category: false, tags: false, titleMax: 100 },
};

/** Those that let apps set the title at all. */
export const EDITABLE = new Map(
  platformIds({ kind: 'streaming', can: 'canSetTitle' }).flatMap(id => {
    const fields = FIELDS[id];
    return fields ? [[id as string, fields] as const] : [];
  }),
);
