import { twoDigits } from './localTime.ts';

/** A length in clock form: "0:00", "4:05", "1:02:03". The same in every language. */
export function clockTime(ms: number): string {
  const total = Math.max(0, Math.floor(ms / 1000)) || 0;
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor(total / 60) % 60;
  return `${hours ? `${hours}:${twoDigits(minutes)}` : minutes}:${twoDigits(total % 60)}`;
}

/** The rest of a wait, to the last second that has begun: "00:05", "1:02:03". */
export const countdownTime = (ms: number) => clockTime(Math.ceil(ms / 1000) * 1000).padStart(5, '0');
