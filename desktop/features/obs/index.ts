export * from './dropNotice.ts';
export * from './link.ts';
export * from './output.ts';
export * from './plugin/index.ts';
export * from './program.ts';
export * from './stream.ts';
