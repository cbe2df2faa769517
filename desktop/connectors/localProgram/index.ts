export * from './address.ts';
export * from './failures.ts';
