export { eventChip } from './eventWords.ts';
