import type { CSSProperties } from 'react';

/** What the class `fitted` asks for: the size that a text has where there is room, and its longest word. */
export const fitted = (text: string, size: number): CSSProperties => ({
  '--size': `${size}px`,
  '--longest': Math.max(1, ...text.split(/\s/).map(word => word.length)),
});
