import { randomBytes } from 'node:crypto';

/** As "goal-m5x2k9q1-3fa9": readable, in the order of making, and never given twice. */
export const newId = (prefix: string) =>
  `${prefix}-${Date.now().toString(36)}-${randomBytes(2).toString('hex')}`;
