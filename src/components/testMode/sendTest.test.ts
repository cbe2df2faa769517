import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type StandIn, startStandIn } from '../../../test/services/standIn.ts';
import type { TestCall } from './sendTest.ts';

let server: StandIn;
let sendTest: typeof import('./sendTest.ts')['sendTest'];
let toasts: string[];

beforeAll(async () => {
  server = await startStandIn();
  // The page's address is read when the modules load.
  vi.stubGlobal('location', { origin: server.address, href: `${server.address}/`, search: '' });
  ({ sendTest } = await import('./sendTest.ts'));
});
afterAll(async () => {
  vi.unstubAllGlobals();
  await server.stop();
});
beforeEach(() => {
  toasts = [];
  server.requests.length = 0;
  // Toasts are read off console.warn, with the prefix cut so that the rows can hold the bare text.
  vi.spyOn(console, 'warn').mockImplementation(text => toasts.push(String(text).replace('[toast] ', '')));
});

const LOCKED = 'Tests are locked. Click "Tests locked" at the top of the main window to unlock them.';
const path = '/api/simulate/like?count=3';
const previewPath = '/api/simulate/preview/like';
const withPreview = { path, previewPath, hasPreview: true };

/**
 * One case: its name, the call, what the server answers on the real address, then the expected
 * result, addresses and toasts.
 */
type Row = [
  what: string,
  call: TestCall,
  answer: { status?: number; error?: string },
  sent: boolean,
  asked: string[],
  told: string[],
];

test.each<Row>([
  ['unlocked', { path, live: false }, { status: 200 }, true, [path], []],
  ['not known yet', { path, live: null }, { status: 200 }, true, [path], []],
  ['locked', { path, live: true }, {}, false, [], [LOCKED]],
  ['locked, with a preview', { ...withPreview, live: true }, {}, true, [previewPath], []],
  ['locked elsewhere', { path, live: false }, { status: 403 }, false, [path], [LOCKED]],
  [
    'locked elsewhere, with a preview',
    { ...withPreview, live: false },
    { status: 403 },
    true,
    [path, previewPath],
    [],
  ],
  [
    'of a newer page than the server',
    { path, live: false },
    { status: 404 },
    false,
    [path],
    ['This test needs Sendaro restarted once to finish updating.'],
  ],
  [
    'refused for a reason',
    { path, live: false, what: 'a like' },
    { status: 400, error: 'no room' },
    false,
    [path],
    ['Could not send a like: no room'],
  ],
])(
  'a test that is %s',
  async (_, call, { status = 200, error = 'production mode enabled' }, sent, asked, told) => {
    // A row without its own error gets the default one, which contains "production". With status
    // 403 that makes sendTest treat the answer as a lock, and not as any other refusal.
    server.answer('POST /api/simulate/like', () => ({
      status,
      body: status === 200 ? { ok: true } : { error },
    }));
    server.answer('POST /api/simulate/preview/like', () => ({ body: { ok: true } }));
    expect(await sendTest(call)).toBe(sent);
    // Puts the query back, so "count=3" is compared too; an address without a query stays bare.
    const paths = server.requests.map(({ path: one, query }) => one + (query.size ? `?${query}` : ''));
    expect(paths).toEqual(asked);
    expect(toasts).toEqual(told);
  },
);

test('an app that is gone is told', async () => {
  // Rejects once, so the call ends in sendTest's catch. No "what" is given, so the toast says "the
  // test".
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await sendTest({ path, live: false })).toBe(false);
  expect(toasts).toEqual(['Could not send the test. Check that Sendaro is still running.']);
});
