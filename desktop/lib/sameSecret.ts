import { createHash, timingSafeEqual } from 'node:crypto';

const digest = (text: string) => createHash('sha256').update(text).digest();

/** Compares without telling by its duration how much was right. An empty secret equals nothing. */
export const sameSecret = (given: unknown, secret: string) =>
  typeof given === 'string' && secret !== '' && timingSafeEqual(digest(given), digest(secret));
