export * from './dropNotice.ts';
export { createObsFix, type ObsFixer } from './fix/index.ts';
export * from './link.ts';
export * from './output.ts';
export * from './plugin/index.ts';
export * from './program.ts';
export * from './still/index.ts';
export * from './stream.ts';
export * from './streamCheck/index.ts';
