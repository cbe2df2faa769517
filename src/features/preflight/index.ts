export { PreflightBar } from './PreflightBar.tsx';
export { PreflightResults } from './PreflightResults.tsx';
export { judge, type Verdict } from './report.ts';
export { type PreflightState, usePreflight } from './usePreflight.ts';
export { verdictText } from './words.ts';
