export * from './program.ts';
export type { StreamUsage } from './reports.ts';
export * from './stream.ts';
