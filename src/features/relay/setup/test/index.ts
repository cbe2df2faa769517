export * from './outcome.ts';
export { TestScreen } from './TestScreen.tsx';
export { useNoWaitingTest } from './useNoWaitingTest.ts';
