import type { Message } from './chunks.ts';

const HEADER = Buffer.from([0x46, 0x4c, 0x56, 1, 5, 0, 0, 0, 9, 0, 0, 0, 0]);
const TAG_HEADER = 11;
/** How a publisher marks what is said about the stream; a file has it without. */
const SET_DATA = Buffer.from('\x02\x00\x0d@setDataFrame', 'latin1');

export const flvHeader = () => HEADER;

/** A message of RTMP as FFmpeg reads it from a file. */
export function flvTag({ type, time, body }: Message) {
  const data = body.subarray(0, SET_DATA.length).equals(SET_DATA) ? body.subarray(SET_DATA.length) : body;
  const tag = Buffer.alloc(TAG_HEADER + data.length + 4);
  tag[0] = type;
  tag.writeUIntBE(data.length, 1, 3);
  tag.writeUIntBE(time & 0xffffff, 4, 3);
  tag[7] = time >>> 24;
  data.copy(tag, TAG_HEADER);
  tag.writeUInt32BE(TAG_HEADER + data.length, TAG_HEADER + data.length);
  return tag;
}

export function messagesIn(file: Buffer): Message[] {
  const messages: Message[] = [];
  let at = HEADER.length;
  while (at + TAG_HEADER < file.length) {
    const end = at + TAG_HEADER + file.readUIntBE(at + 1, 3);
    const time = file.readUIntBE(at + 4, 3) + file[at + 7]! * 2 ** 24;
    messages.push({ type: file[at]!, time, body: file.subarray(at + TAG_HEADER, end) });
    at = end + 4;
  }
  return messages;
}
