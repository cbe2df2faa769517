/** What the messages of a stream say of its picture and sound. */
import { type AmfValue, decode } from '../rtmp/amf.ts';
import { KIND, type Message } from '../rtmp/chunks.ts';

const SAMPLE_RATES = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000,
];
const KEYFRAME = 1;
const AVC = 7;
const AAC = 10;
/** Of the parts of a picture, the one that tells its format. */
const FORMAT = 7;
/** Newer codecs are named by four letters. */
const ENHANCED = 0x80;
const NAMES: Record<string, string> = { hvc1: 'H265', av01: 'AV1' };
/** Before the picture itself: kind, packet type and the time until it is shown. */
const PICTURE_AT = 5;

export interface Sound {
  sampleRate: number;
  channelCount: number;
}
export interface Tracks {
  video: string;
  width: number;
  height: number;
  sound: Sound | null;
}

/** What is needed to read the rest, and comes before it. */
export function isHeader({ type, body }: Message) {
  if (type === KIND.audio) return body[0]! >> 4 === AAC && body[1] === 0;
  return type === KIND.video && (body[0]! & ENHANCED ? (body[0]! & 15) === 0 : body[1] === 0);
}
/** FFmpeg says so at the end of a picture of H.264. */
export const isEnd = ({ type, body }: Message) =>
  type === KIND.video && !(body[0]! & ENHANCED) && body[1] === 2;
export const isKeyframe = ({ type, body }: Message) =>
  type === KIND.video && ((body[0]! >> 4) & 7) === KEYFRAME;

function codecOf({ body }: Message) {
  if (body[0]! & ENHANCED) return NAMES[body.toString('latin1', 1, 5)] ?? '';
  return (body[0]! & 15) === AVC ? 'H264' : '';
}

/** "MPEG-4 Audio", as the first packet of the sound describes it. */
function soundOf({ body }: Message): Sound {
  const settings = body.readUInt16BE(2);
  return { sampleRate: SAMPLE_RATES[(settings >> 7) & 15] ?? 0, channelCount: (settings >> 3) & 15 };
}

export function tracksOf(messages: readonly Message[]): Tracks {
  const data = messages.find(({ type }) => type === KIND.data);
  const told = data ? decode(data.body).find(value => typeof value === 'object' && value !== null) : null;
  const number = (name: string) => Number((told as { [name: string]: AmfValue } | null)?.[name] ?? 0);
  const [video, sound] = [KIND.video, KIND.audio].map(kind =>
    messages.find(message => message.type === kind && isHeader(message)),
  );
  return {
    video: video ? codecOf(video) : '',
    width: number('width'),
    height: number('height'),
    sound: sound ? soundOf(sound) : null,
  };
}

/** The picture's parameters, each behind its length, as they stand in the header of H.264. */
function parametersIn({ body }: Message) {
  const found: Buffer[] = [];
  let at = PICTURE_AT + 5;
  for (const mask of [31, 255]) {
    let count = body[at++]! & mask;
    for (; count > 0; count--) {
      const length = Buffer.alloc(4);
      length.writeUInt32BE(body.readUInt16BE(at));
      const end = at + 2 + length.readUInt32BE(0);
      found.push(length, body.subarray(at + 2, end));
      at = end;
    }
  }
  return found;
}

/** Each key picture brings them along: another source may have been there when a reader came. */
export function withParameters(message: Message, header: Message | undefined): Message {
  if (!header || codecOf(header) !== 'H264' || !isKeyframe(message)) return message;
  const { body } = message;
  const whole = [body.subarray(0, PICTURE_AT), ...parametersIn(header), body.subarray(PICTURE_AT)];
  return { ...message, body: Buffer.concat(whole) };
}

/** What a picture of H.264 itself says of its format. */
function ownFormat({ body }: Message) {
  for (let at = PICTURE_AT; at + 4 < body.length; at += 4 + body.readUInt32BE(at)) {
    if ((body[at + 4]! & 31) === FORMAT) return body.subarray(at + 4, at + 4 + body.readUInt32BE(at));
  }
  return null;
}

/** No picture has another format than the one that was announced last. */
export function isAnnounced(messages: readonly Message[]) {
  let header: Message | undefined;
  return messages
    .filter(({ type }) => type === KIND.video)
    .every(message => {
      if (isHeader(message)) header = message;
      const format = isHeader(message) ? null : ownFormat(message);
      return !format || header?.body.includes(format);
    });
}
