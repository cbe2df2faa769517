import { afterEach, beforeEach, expect, test } from 'vitest';
import { t } from '../../../../../../src/i18n/node.ts';
import {
  EDGE_ACCESS_MODULE,
  type SpeechServices,
  startSpeech,
} from '../../../../../../test/services/speech.ts';
import type { TtsEngine } from '../../index.ts';
import { createEdge, loadEdgeAccess } from './index.ts';
import { edgeSsml } from './messages.ts';

const NEW_HOST = '/edge-new/tts/cognitiveservices/websocket/v1';

let service: SpeechServices;
let edge: TtsEngine;
const newEdge = (timeoutMs?: number) =>
  createEdge(loadEdgeAccess('/', EDGE_ACCESS_MODULE), { addresses: service.services, t, timeoutMs });
const speak = (text = 'hi', options = {}) => edge.synthesize(text, options);

beforeEach(async () => {
  service = await startSpeech();
  edge = newEdge();
});
afterEach(() => service.stop());

test('a clip comes whole, whatever the text holds', async () => {
  const { body, contentType } = await speak('\u0007 it\'s <b>"you" & me</b>\n', {
    voice: 'en-GB-RyanNeural',
    rate: -40,
  });
  expect([contentType, body.readUInt32LE(40)]).toEqual(['audio/mpeg', body.length - 44]);
  expect(service.spoken[0]!.request).toMatch(
    /<prosody pitch='\+0Hz' rate='-40%' volume='\+0%'>it&apos;s &lt;b&gt;&quot;you&quot; &amp; me&lt;\/b&gt;<\/prosody>/,
  );
  await expect(speak(' \u0001')).rejects.toThrow('empty text');
});

test.each([
  [{ rate: -250, pitch: 100 }, "pitch='+50Hz' rate='-100%'"],
  [{ rate: 0.4, pitch: 1 }, "pitch='+1Hz' rate='+0%'"],
  [{ rate: 'fast', pitch: Number.NaN }, "pitch='+0Hz' rate='+0%'"],
])('%o is sent as %s', (options, expected) => {
  expect(edgeSsml('hi', 'Aria', options)).toContain(expected);
  expect(edgeSsml('hi', 'Aria', options)).toContain("xml:lang='en-US'");
});

test('a clock that is off and a browser that is too old are put right by themselves', async () => {
  service.edge.aheadMs = 60 * 60_000;
  service.edge.version = '144.0.10.9';
  await speak();
  expect(await edge.listVoices({})).toEqual([
    { id: 'en-GB-RyanNeural', name: 'Ryan (en-GB)', culture: 'en-GB', gender: 'Male' },
    { id: 'en-US-AriaNeural', name: 'Aria (en-US)', culture: 'en-US', gender: 'Female' },
    { id: 'de-DE-KatjaNeural', name: 'Katja (de-DE)', culture: 'de-DE', gender: 'Female' },
  ]);
  // Asked once for both, since what was learned stays.
  expect(service.requests.map(({ path }) => path.split('/').at(-1))).toEqual(['products', 'list']);
});

test('a host that refuses gives way to the other one, which comes first from then on', async () => {
  service.edge.newHostClosed = true;
  await speak();
  service.edge.newHostClosed = false;
  service.trouble(NEW_HOST, { status: 500 });
  await speak();
  service.trouble('/edge/consumer/speech/synthesize/readaloud/edge/v1', { status: 403 });
  await expect(speak()).rejects.toThrow('Microsoft TTS handshake 500');
  service.trouble(NEW_HOST, { status: 403 });
  await expect(speak()).rejects.toThrow(/refused the connection \(403\)/);
});

test('what can go wrong in a conversation is told apart', async () => {
  await expect(speak('hi', { voice: 'nobody' })).rejects.toThrow(
    'returned no audio (voice "nobody" may not exist)',
  );
  service.edge.breaks = 0;
  await expect(speak()).rejects.toThrow('returned no audio (voice "en-US-AriaNeural"');
  service.edge.breaks = 1;
  await expect(speak()).rejects.toThrow('Microsoft TTS closed before finishing');
  service.edge.breaks = 'silent';
  await expect(newEdge(100).synthesize('hi', {})).rejects.toThrow('Microsoft TTS timed out');
});

test('a build without access has no such voices, and says so', async () => {
  const none = createEdge(loadEdgeAccess('/', ''), { addresses: service.services, t });
  expect([none.available, await none.listVoices({})]).toEqual([false, []]);
  await expect(none.synthesize('hi', {})).rejects.toThrow("can't use Microsoft's neural voices");
});
