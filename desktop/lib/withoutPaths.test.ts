import { expect, test } from 'vitest';
import { createWithoutPaths } from './withoutPaths.ts';

test.each([
  ['C:\\Users\\Juan Carlos López\\Videos\\Clip.mp4 is gone', '… is gone'],
  ['open C:\\Users\\Ann Lee', 'open …'],
  ['open C:\\Users\\Ann Lee failed', 'open … failed'],
  ["can't read /Users/Ann Lee now", "can't read … now"],
  ['D:\\My Great Videos\\The last boss.mp4 is gone', '… is gone'],
  ['/home/ann/My Great Videos/clip.mp4 is gone', '… is gone'],
  ['copy C:\\a\\b.mp4 to D:\\c failed', 'copy … to … failed'],
  ['/home/ann/x is no read/write folder', '… is no read/write folder'],
  ['The request and/or its answer broke off', 'The request and/or its answer broke off'],
])('%s', (text, clean) => {
  expect(createWithoutPaths('Ann Lee')(text)).toBe(clean);
});
