import { createServer, type Socket } from 'node:net';

interface Track {
  clock: number;
  /** What was sent last to the readers. */
  sequence: number;
  time: number;
}

/** One that announces a stream: a publisher, or the picture that stands in for it. */
interface Source {
  sdp: string;
  /** By track: what brings its times in line with those that the readers had so far. */
  shifts: Map<number, number>;
}

interface Path {
  live: Source | null;
  standIn: Source | null;
  tracks: Map<number, Track>;
  readers: Set<Socket>;
}

/** As "rtsp://127.0.0.1:8554/live/main?standIn/streamid=0". */
const pathOf = (address: string) => /^rtsp:\/\/[^/]+\/(\w+\/\w+)/.exec(address)?.[1] ?? '';

const clocksOf = (sdp: string) =>
  [...sdp.matchAll(/a=rtpmap:\d+ [^/]+\/(\d+)/g)].map(([, clock]) => Number(clock));

/**
 * Passes on what one side announces to all that read it, packet by packet. Their numbers and times run on when
 * another source takes over.
 */
export async function startRtspHub(port: number, onChange: () => void) {
  const paths = new Map<string, Path>();
  const sockets = new Set<Socket>();
  const startedAt = performance.now();

  function pathAt(name: string) {
    const known = paths.get(name) ?? { live: null, standIn: null, tracks: new Map(), readers: new Set() };
    paths.set(name, known);
    return known;
  }

  /** A packet of RTP over TCP: "$", channel, length, and then its own header. */
  function pass(path: Path, source: Source, packet: Buffer) {
    const channel = packet[1]!;
    // The odd ones compare clocks, which no longer mean anything here.
    if (channel % 2 === 1 || source !== (path.live ?? path.standIn)) return;
    const track = path.tracks.get(channel) ?? {
      clock: clocksOf(source.sdp)[channel / 2] ?? 90_000,
      sequence: 0,
      time: 0,
    };
    path.tracks.set(channel, track);
    const time = packet.readUInt32BE(8);
    let shift = source.shifts.get(channel);
    if (shift === undefined) {
      const now = Math.round(((performance.now() - startedAt) / 1000) * track.clock);
      shift = Math.max(now, track.time + 1) - time;
      source.shifts.set(channel, shift);
    }
    track.time = time + shift;
    track.sequence = (track.sequence + 1) & 0xffff;
    const copy = Buffer.from(packet);
    copy.writeUInt16BE(track.sequence, 6);
    copy.writeUInt32BE(track.time >>> 0, 8);
    copy.writeUInt32BE(channel + 1, 12);
    for (const reader of path.readers) reader.write(copy);
  }

  function serve(socket: Socket) {
    let rest: Buffer = Buffer.alloc(0);
    let path: Path | null = null;
    let source: Source | null = null;

    function request(method: string, address: string, headers: string, body: string) {
      const header = (name: string) => new RegExp(`^${name}: *(.*)$`, 'im').exec(headers)?.[1]?.trim() ?? '';
      function answer(status: string, more: string[] = [], content = '') {
        const length = content ? [`Content-Length: ${content.length}`] : [];
        const head = [`RTSP/1.0 ${status}`, `CSeq: ${header('CSeq')}`, 'Session: 1', ...more, ...length];
        socket.write(`${head.join('\r\n')}\r\n\r\n${content}`);
      }
      path ??= pathAt(pathOf(address));
      if (method === 'ANNOUNCE') {
        source = { sdp: body, shifts: new Map() };
        return answer('200 OK');
      }
      if (method === 'RECORD' && source) {
        path[address.includes('standIn') ? 'standIn' : 'live'] = source;
        onChange();
        return answer('200 OK');
      }
      if (method === 'DESCRIBE') {
        const sdp = (path.live ?? path.standIn)?.sdp;
        if (!sdp) return answer('404 Not Found');
        return answer('200 OK', ['Content-Type: application/sdp', `Content-Base: ${address}/`], sdp);
      }
      if (method === 'SETUP') return answer('200 OK', [`Transport: ${header('Transport')}`]);
      if (method === 'PLAY') {
        answer('200 OK');
        path.readers.add(socket);
        return;
      }
      answer('200 OK', ['Public: OPTIONS, DESCRIBE, ANNOUNCE, SETUP, PLAY, RECORD, TEARDOWN']);
      if (method === 'TEARDOWN') socket.end();
    }

    /** Bytes that were dealt with; 0 while the next piece is not whole. */
    function step() {
      if (rest[0] === 0x24) {
        const end = rest.length < 4 ? Number.POSITIVE_INFINITY : 4 + rest.readUInt16BE(2);
        if (rest.length < end) return 0;
        if (path && source) pass(path, source, rest.subarray(0, end));
        return end;
      }
      const headEnd = rest.indexOf('\r\n\r\n');
      if (headEnd < 0) return 0;
      const [first = '', ...headers] = rest.toString('utf8', 0, headEnd).split('\r\n');
      const length = Number(/^Content-Length: *(\d+)/im.exec(headers.join('\n'))?.[1] ?? 0);
      const end = headEnd + 4 + length;
      if (rest.length < end) return 0;
      const [method = '', address = ''] = first.split(' ');
      request(method, address, headers.join('\n'), rest.toString('utf8', headEnd + 4, end));
      return end;
    }

    socket.on('data', bytes => {
      rest = rest.length > 0 ? Buffer.concat([rest, bytes]) : bytes;
      for (let done = step(); done > 0; done = step()) rest = rest.subarray(done);
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      sockets.delete(socket);
      if (!path) return;
      path.readers.delete(socket);
      if (!source) return;
      if (path.live === source) path.live = null;
      if (path.standIn === source) path.standIn = null;
      // It begins anew when the publisher is gone once more.
      path.standIn?.shifts.clear();
      if (!path.live && !path.standIn) for (const reader of path.readers) reader.end();
      onChange();
    });
    sockets.add(socket);
  }

  const server = createServer(serve);
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });

  return {
    /** What readers of this path get now. */
    has: (name: string) => ({
      live: Boolean(paths.get(name)?.live),
      standIn: Boolean(paths.get(name)?.standIn),
    }),
    close() {
      for (const socket of sockets) socket.destroy();
      server.close();
    },
  };
}
export type RtspHub = Awaited<ReturnType<typeof startRtspHub>>;
