import type { EngineEvent } from '#shared/records.ts';
import type { HubFeatures } from './features.ts';
import type { Quietly } from './quietly.ts';

/** What happened in one of the app's own engines. `user` is the viewer to whom it is due, if anyone. */
export interface Happening {
  type: string;
  platform: string;
  user?: string;
  [field: string]: unknown;
}
export type Emit = (happening: Happening) => void;

interface Deps {
  features: Partial<HubFeatures>;
  quietly: Quietly;
}

/**
 * Tells the action engine, so that the streamer's actions can answer. Pages, speech and the event list never see it,
 * and whatever goes wrong there is not felt by the engine that tells.
 */
export const createEmit =
  ({ features, quietly }: Deps): Emit =>
  happening => {
    const id = Date.now() + Math.random();
    const event: EngineEvent = { user: '', ...happening, kind: 'event', id };
    quietly('engine.actions', () => features.actions?.processMessage(event));
  };
