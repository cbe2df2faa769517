import type { Failure } from './types.ts';

interface Size {
  width?: number;
  height?: number;
}
interface Done {
  ok: true;
}
/** `applied` is false when no window of that kind was open. */
interface Resized {
  ok: true;
  applied: boolean;
}

export type MovedWindow = 'giftAlert' | 'customScenes';

export interface WindowRoutes {
  'POST /api/docks/open': { answer: Done | Failure };
  /** Brings up the main window on one of its pages. */
  'POST /api/windows/page': { body: { tab: string }; answer: Done };
  'POST /api/vr/open': { body: Size & { clickThrough?: boolean; debug?: boolean }; answer: Done | Failure };
  'POST /api/vr/size': { body: Size; answer: Resized };
  'POST /api/vr/close': { answer: Done };
  'POST /api/vr/interactive': { body: { interactive: boolean }; answer: Done };
  'POST /api/desktopchat/open': { body: Size; answer: Done | Failure };
  'POST /api/desktopchat/size': { body: Size; answer: Resized };
  'POST /api/desktopchat/close': { answer: Done };
  'POST /api/vrdashboard/open': { body: Size; answer: Done | Failure };
  'POST /api/vrdashboard/size': { body: Size; answer: Done };
  'POST /api/vrdashboard/close': { answer: Done };
  'POST /api/giftalert/open': { body: Size; answer: Done | Failure };
  'POST /api/giftalert/size': { body: Size; answer: Resized };
  'POST /api/giftalert/close': { answer: Done };
  /** Of the two windows that let every click through. */
  'POST /api/windows/move': { body: { window: MovedWindow; isMoving: boolean }; answer: Done | Failure };
}
