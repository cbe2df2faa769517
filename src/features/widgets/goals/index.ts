export { goalAmount } from './amount.ts';
