import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { until } from '../../../test/until.ts';
import { createReadAhead } from './readAhead.ts';

const STREAM = Buffer.alloc(12_000_000, 'pictures');

test('who reads slowly gets all of a stream that is over, and the media server waits for nobody', async () => {
  let sent = false;
  const heard: string[] = [];
  const source = createServer(socket => {
    socket.on('data', words => heard.push(String(words)));
    socket.end(STREAM, () => {
      sent = true;
    });
  });
  await once(source.listen(0, '127.0.0.1'), 'listening');
  const readAhead = createReadAhead((source.address() as { port: number }).port);
  await readAhead.open();
  onTestFinished(() => {
    readAhead.close();
    source.close();
  });

  const reader: Socket = connect(readAhead.port()!, '127.0.0.1');
  reader.pause();
  reader.write('play');
  await until(() => sent && heard.join('') === 'play');
  let got = 0;
  reader.on('data', bytes => {
    // As FFmpeg does, also to a server that is gone.
    reader.write('read');
    got += bytes.length;
  });
  reader.resume();
  await once(reader, 'end');
  expect(got).toBe(STREAM.length);
});
