export * from './program.ts';
export * from './stream.ts';
