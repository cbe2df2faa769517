/*
 * Checks what a failed start tells the user and the website. The first test covers the shortening
 * of error texts alone. The others go through failWith, which plays one failed start to its end
 * with a fake shell and a real local HTTP server as the site, then hands back what was reported,
 * asked, opened and exited with.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, vi } from 'vitest';
import { createFailedStart, shortMessage } from './failedStart.ts';

it('sends what went wrong without the paths that name the user', () => {
  // Pairs of a thrown value and the text expected from it. Quoted paths end at their quote,
  // unquoted ones have to be told from the words after them, and web addresses stay whole.
  const lines: [unknown, string][] = [
    [
      new Error("Cannot find module 'C:\\Program Files\\Sendaro\\out\\hub.js'\nRequire stack:"),
      "Cannot find module '…'",
    ],
    [new Error('ENOENT: "C:\\Users\\Ann O\'Neil\\x" is gone'), 'ENOENT: "…" is gone'],
    [
      new Error("Cannot find package 'ws' imported from C:\\Users\\Ann Lee\\app\\main.js"),
      "Cannot find package 'ws' imported from …",
    ],
    [new Error("ENOENT: no such file, open 'C:\\Users\\Ann O'Neil\\x'"), "ENOENT: no such file, open '…'"],
    [new Error("can't read C:\\Users\\Ann O'Neil\\Sendaro\\x.js now"), "can't read … now"],
    [new Error('bad file /Users/ann/Library/Application Support/Sendaro/x in start'), 'bad file … in start'],
    [new Error('open \\\\server\\Users\\Ann Lee\\x.mp4 failed'), 'open … failed'],
    [
      new Error('C:/Users/Ann Lee/Videos/My Video.mp4 is gone. See https://x.test/a b'),
      '… is gone. See https://x.test/a b',
    ],
    // As programs fill up columns.
    [new Error(`C:\\x${' '.repeat(2000)}now`), `…${' '.repeat(199)}`],
    [new Error(`${'x'.repeat(300)}`), 'x'.repeat(200)],
    ['thrown text', 'thrown text'],
    [null, 'unknown error'],
  ];
  // Paths are replaced before the cut to 200 characters: the padded line gives one ellipsis and
  // 199 spaces, not a piece of the path.
  for (const [error, short] of lines) expect(shortMessage(error)).toBe(short);
});

async function failWith({ packaged = true, answer = 0 } = {}) {
  const reports: unknown[] = [];
  const site = createServer(async (request, response) => {
    let body = '';
    for await (const chunk of request) body += chunk;
    // Noted before the response ends. The handler waits for its report up to a limit, so the entry
    // is here once fail returns.
    reports.push([request.method, request.url, JSON.parse(body)]);
    response.end();
  });
  // Port 0 lets the system pick a free one, which is known only after the server listens.
  await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
  const ask = vi.fn(async () => answer);
  const openExternal = vi.fn(async () => {});
  const exit = vi.fn();
  const fail = createFailedStart({
    shell: {
      app: { packaged, version: '1.2.3' },
      whenReady: async () => {},
      dialogs: { ask },
      openExternal,
      exit,
    } as never,
    switches: { sandbox: false, underTest: false },
    installId: () => 'a'.repeat(32),
    site: address,
    // Without a translator the dialog falls back to the English texts, which is why the tests can
    // compare them word for word.
    loadTranslator: () => Promise.reject(new Error('this too is missing')),
  });
  // The mocked exit returns instead of ending the process, so this line is passed and the records
  // can be read.
  await fail(new Error('no such file'));
  // A connection that fetch keeps for reuse would hold the server open.
  site.closeAllConnections();
  site.close();
  return { reports, ask, openExternal, exit, address };
}

it('offers the newest version and reports once', async () => {
  const { reports, ask, openExternal, exit, address } = await failWith();
  expect(ask).toHaveBeenCalledWith(
    expect.objectContaining({
      title: "Sendaro couldn't start",
      buttons: ['Download the newest version', 'Close'],
      preferred: 0,
      cancel: 1,
    }),
  );
  expect(openExternal).toHaveBeenCalledWith(`${address}/download`);
  const body = { version: '1.2.3', platform: 'win', installId: 'a'.repeat(32), message: 'no such file' };
  // The report knows two platforms: mac on macOS, and win on whatever else runs the test.
  if (process.platform === 'darwin') body.platform = 'mac';
  expect(reports).toEqual([['POST', '/api/app-start-failed', body]]);
  expect(exit).toHaveBeenCalledWith(1);
});

it('shows an installer nothing that it would have to wait for', async () => {
  vi.spyOn(process, 'argv', 'get').mockReturnValue(['', '', '--quit-for-update']);
  const { reports, ask, exit } = await failWith();
  // Only the exit is left: the handler returns before it waits for the shell, reports or asks.
  expect([reports, ask.mock.calls, exit.mock.calls]).toEqual([[], [], [[1]]]);
});

it('keeps a failure of a source copy to itself', async () => {
  // Button 1 is Close, which opens no download page, and a copy that isn't packaged sends no
  // report.
  const { reports, openExternal, exit } = await failWith({ packaged: false, answer: 1 });
  expect([reports, openExternal.mock.calls, exit.mock.calls]).toEqual([[], [], [[1]]]);
});
