export * from './run.ts';
export { TestScreen } from './TestScreen.tsx';
export { useNoWaitingTest } from './useNoWaitingTest.ts';
