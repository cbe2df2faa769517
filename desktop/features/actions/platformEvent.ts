import { type StreamEvent, streamEvent } from '#shared/events.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { normalize } from '../../platforms/index.ts';
import type { Happening } from './run.ts';

/** New, renewed, or given by somebody else. */
export const SUBS = ['sub', 'resub', 'sub_gift_received'] as const;

/** What a platform's event tells, whatever the platform calls it. A trial run hasn't passed the hub. */
export const platformEvent = (message: Happening): StreamEvent | null =>
  message.kind === 'event' ? streamEvent(normalize({ ...message }) as PlatformEvent) : null;
