import { expect, test } from 'vitest';
import { plainAgent } from './plainAgent.ts';

test.each([
  ['Macintosh; Intel Mac OS X 10_15_7', 'Sendaro/1.0.0 Chrome/146.0.7680.31 Electron/43.1.0 Safari/537.36'],
  ['Windows NT 10.0; Win64; x64', 'Chrome/146.0.0.0 Safari/537.36 Electron/43.1.0'],
])('a sign-in page sees a plain browser on this computer (%s)', (system, products) => {
  const engine = `Mozilla/5.0 (${system}) AppleWebKit/537.36 (KHTML, like Gecko)`;
  expect(plainAgent(`${engine} ${products}`)).toBe(`${engine} Chrome/146.0.0.0 Safari/537.36`);
});
