export { giftActionText, giftValueLine } from './gifts/words.ts';
