export { PageHead } from './PageHead.tsx';
export type { Lack, Standing } from './standing.ts';
