import { encode, encodeMap } from '../rtmp/amf.ts';
import { KIND, type Message } from '../rtmp/chunks.ts';
import type { Client, Reader } from '../rtmp/intake.ts';
import { createQueue } from './queue.ts';
import { playOver } from './standIn.ts';
import { isEnd, isHeader, isKeyframe, type Tracks, tracksOf, withParameters } from './tracks.ts';

/** A reader waits for each track that is named here. */
const describe = (hasSound: boolean): Message => ({
  type: KIND.data,
  time: 0,
  body: Buffer.concat([
    encode('onMetaData'),
    encodeMap({ videocodecid: 7, ...(hasSound && { audiocodecid: 10 }) }),
  ]),
});

/** Who publishes somewhere, what stands in meanwhile, and all that read it. */
export function createPath(standIn: readonly Message[] | null) {
  const startedAt = performance.now();
  /** Some still wait for a picture with which they can begin. */
  const readers = new Map<Reader, { isReading: boolean; send(message: Message): void }>();
  let publisher: { from: Client; tracks: Tracks } | null = null;
  let headers = new Map<number, Message>();
  /** Of what the readers were sent last. */
  let last = 0;
  /** Brings the times of a source in line with those of the one before. */
  let shift: number | null = null;
  let endStandIn: (() => void) | null = null;

  function begin() {
    headers = new Map();
    shift = null;
  }

  function pass(message: Message) {
    if (message.type === KIND.data || isEnd(message)) return;
    if (isHeader(message)) return void headers.set(message.type, message);
    shift ??= Math.max(Math.round(performance.now() - startedAt), last + 1) - message.time;
    const time = message.time + shift;
    last = Math.max(last, time);
    const whole = { ...withParameters(message, headers.get(KIND.video)), time };
    for (const reader of readers.values()) {
      if (!reader.isReading) {
        if (!isKeyframe(message)) continue;
        reader.isReading = true;
        reader.send(describe(headers.has(KIND.audio)));
        for (const header of headers.values()) reader.send({ ...header, time });
      }
      reader.send(whole);
    }
  }

  function showStandIn() {
    begin();
    if (standIn) endStandIn = playOver(standIn, pass);
    else for (const { socket } of readers.keys()) socket.destroy();
  }
  if (standIn) showStandIn();

  return {
    pass,
    publisher: () => publisher,
    isAvailable: () => Boolean(publisher || standIn),
    /** What a publisher's stream must be like. */
    expects: standIn && tracksOf(standIn),
    publish(from: Client, tracks: Tracks) {
      endStandIn?.();
      begin();
      publisher = { from, tracks };
    },
    unpublish() {
      publisher = null;
      showStandIn();
    },
    read: (reader: Reader) => readers.set(reader, { isReading: false, send: createQueue(reader) }),
    leave: (reader: Reader) => readers.delete(reader),
    close() {
      endStandIn?.();
      for (const { socket } of [...readers.keys(), ...(publisher ? [publisher.from] : [])]) socket.destroy();
    },
  };
}
export type Path = ReturnType<typeof createPath>;
