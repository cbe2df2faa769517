export * from './colors.ts';
export * from './frame.ts';
export * from './layers.ts';
export * from './numbers.ts';
export * from './scenery.ts';
export * from './solids.ts';
export * from './text.ts';
