/*
 * Functions that end in different ways: with a value, a rejection, a throw, a function as the
 * result, an endless loop or an error outside the call.
 */
import { open } from 'node:fs/promises';

let ended = 0;

export const add = (a: number, b: number) => a + b;
export const endings = () => ended;
export const readNothing = async () => void (await open('/no/such/file'));
export const refuse = () => {
  throw new RangeError('too far');
};
export const give = () => () => 'a function';
export const hang = () => {
  for (;;);
};
export const crash = () => {
  setTimeout(() => {
    throw new Error('out of the blue');
  });
  return new Promise<never>(() => {});
};
export async function* count(to: number) {
  try {
    for (let at = 1; at <= to; at++) yield at;
  } finally {
    // Runs as well when the reader leaves the loop early, so endings() counts that too.
    ended += 1;
  }
}
