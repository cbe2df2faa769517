export { Lacks } from './Lacks.tsx';
export { PageHead } from './PageHead.tsx';
export { type Lack, type Standing, standsOff, standsOn } from './standing.ts';
export { whoFeeds } from './whoFeeds.ts';
