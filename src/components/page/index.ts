export { Lacks } from './Lacks.tsx';
export { PageHead } from './PageHead.tsx';
export { Sample, SampleEmpty } from './SampleEmpty.tsx';
export { type Lack, type Standing, standsOff, standsOn } from './standing.ts';
export { toPlatforms, whoFeeds } from './whoFeeds.ts';
