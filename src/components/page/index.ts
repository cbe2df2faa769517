export { PageHead } from './PageHead.tsx';
export { type Lack, type Standing, standsOff, standsOn } from './standing.ts';
