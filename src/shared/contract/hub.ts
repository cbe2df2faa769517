import type { PlatformId } from '../platforms/ids.ts';
import type { ChatLine, PlatformEvent } from '../records.ts';

export interface HubRoutes {
  'GET /api/events/recent': { query: { limit?: number }; answer: { ok: true; events: PlatformEvent[] } };
  'POST /api/events/recent/clear': { answer: { ok: true } };
}

export interface HubFrames {
  chat: { message: ChatLine | PlatformEvent };
  /** One message, everything by one viewer, or the whole chat of a platform. */
  chatRemove: { platform: PlatformId; msgId: string | null; userId: string | null; all: boolean };
  eventListClear: object;
  /** The pre-stream check counts the overlays that answer with `preflightPong`. */
  preflightPing: { id: string };
}
