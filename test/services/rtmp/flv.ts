import type { Message } from './chunks.ts';

const HEADER = Buffer.from([0x46, 0x4c, 0x56, 1, 5, 0, 0, 0, 9, 0, 0, 0, 0]);
/** How a publisher marks what is said about the stream; a file has it without. */
const SET_DATA = Buffer.from('\x02\x00\x0d@setDataFrame', 'latin1');

export const flvHeader = () => HEADER;

/** A message of RTMP as FFmpeg reads it from a file. */
export function flvTag({ type, time, body }: Message) {
  const data = body.subarray(0, SET_DATA.length).equals(SET_DATA) ? body.subarray(SET_DATA.length) : body;
  const tag = Buffer.alloc(11 + data.length + 4);
  tag[0] = type;
  tag.writeUIntBE(data.length, 1, 3);
  tag.writeUIntBE(time & 0xffffff, 4, 3);
  tag[7] = time >>> 24;
  data.copy(tag, 11);
  tag.writeUInt32BE(11 + data.length, 11 + data.length);
  return tag;
}
