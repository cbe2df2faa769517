import type { Settings } from '../settings/index.ts';
import type { WheelEntry } from '../settings/wheel.ts';

export interface Spin {
  spinId: string;
  /** The winner's label: known at once, shown when the wheel has come to rest. */
  winner: string;
  durationMs: number;
}

export interface WheelRoutes {
  /** Two labels or more replace the saved wheel for this spin. */
  'POST /api/wheel/spin': { body: { entries?: string[] }; answer: { ok: true } & Spin };
  'GET /api/wheel': { answer: { ok: true; spinning: boolean; config: Settings['wheel'] } };
}

export interface WheelFrames {
  /** Every open wheel lands on the same slice. */
  wheelSpin: { spinId: string; durationMs: number; winnerIndex: number; items: WheelEntry[] };
}
