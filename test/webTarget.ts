import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach } from 'vitest';

/** A web address for the tests of one file. It notes each request as one line, letter by letter as it came. */
export function startWebTarget() {
  const target = { address: '', asked: [] as string[], answer: (_: ServerResponse) => {} };
  const server = createServer((request, response) => {
    let body = '';
    request.on('data', text => (body += text));
    request.on('end', () => {
      target.asked.push(`${request.method} ${request.url} ${body}`.trim());
      target.answer(response);
    });
  });
  beforeAll(async () => {
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
    target.address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  beforeEach(() => {
    target.asked.length = 0;
    target.answer = response => response.writeHead(204).end();
  });
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  return target;
}
