export { goalAmount } from './amount.ts';
export { useGoals } from './useGoals.ts';
