import { randomUUID } from 'node:crypto';
import { escapeXml } from '../../../../../lib/escapeXml.ts';
import type { EngineOptions } from '../../index.ts';
import { languageOf, SSML_NAMESPACE, signed, swing } from '../ssml.ts';

export const newRequestId = () => randomUUID().replaceAll('-', '');

const message = (headers: Record<string, string>, body: string) =>
  `${Object.entries(headers)
    .map(([name, value]) => `${name}:${value}\r\n`)
    .join('')}\r\n${body}`;

/** The pitch moves by 50 Hz at most: beyond that a voice is no longer one. */
export function edgeSsml(
  text: string,
  voice: string,
  { rate, pitch }: Pick<EngineOptions, 'rate' | 'pitch'>,
) {
  const prosody = `pitch='${signed(swing(pitch) / 2, 'Hz')}' rate='${signed(swing(rate), '%')}' volume='+0%'`;
  const language = escapeXml(languageOf(voice));
  return (
    `<speak version='1.0' xmlns='${SSML_NAMESPACE}' xml:lang='${language}'><voice name='${escapeXml(voice)}'>` +
    `<prosody ${prosody}>${escapeXml(text)}</prosody></voice></speak>`
  );
}

/** What the service is told once it listens: the kind of sound, then the text. */
export function openingMessages(ssml: string, now = new Date()) {
  const audio = {
    metadataoptions: { sentenceBoundaryEnabled: 'false', wordBoundaryEnabled: 'false' },
    outputFormat: 'audio-24khz-48kbitrate-mono-mp3',
  };
  return [
    message(
      {
        'X-Timestamp': String(now),
        'Content-Type': 'application/json; charset=utf-8',
        Path: 'speech.config',
      },
      `${JSON.stringify({ context: { synthesis: { audio } } })}\r\n`,
    ),
    message(
      {
        'X-RequestId': newRequestId(),
        'Content-Type': 'application/ssml+xml',
        'X-Timestamp': `${now}Z`,
        Path: 'ssml',
      },
      ssml,
    ),
  ];
}

/** The sound in a binary message: behind two bytes that tell how long its header is, and the header. */
export function soundIn(data: Buffer): Buffer | null {
  if (data.length < 2) return null;
  const start = 2 + data.readUInt16BE(0);
  return data.toString('utf8', 2, start).includes('Path:audio') ? data.subarray(start) : null;
}
