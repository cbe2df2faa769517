import type { EngineEvent } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import type { Tell } from './joining.ts';

/** What happened in one of the app's own engines. `user` is the viewer to whom it is due, if anyone. */
export interface Happening {
  type: string;
  platform: string;
  user?: string;
  [field: string]: unknown;
}
export type Emit = (happening: Happening) => void;

/**
 * The viewer behind an event of the app's own, as their platform knows them: what actions remember of them is kept by it,
 * and on another one somebody else may have their name.
 */
export function dueTo(message: Readonly<Record<string, unknown>> = {}) {
  const { user, userName, userLogin, uniqueId, userId, viewerPlatform, platform } = message;
  if (!toText(user)) return { user: '' };
  const login = toText(userName) || toText(userLogin);
  return {
    user: toText(user),
    userName: login,
    uniqueId,
    userId,
    viewerPlatform: viewerPlatform ?? platform,
  };
}

/**
 * Lets the streamer's actions answer. Pages, speech and the event list never see it, and whatever goes wrong there is
 * not felt by the engine that tells.
 */
export const createEmit =
  (tell: Tell): Emit =>
  happening => {
    const event: EngineEvent = { user: '', ...happening, kind: 'event', id: Date.now() + Math.random() };
    tell('happened', event);
  };
