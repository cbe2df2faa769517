/*
 * Runs the online engines against a local speech service that records what it is asked, and checks
 * errors, limits, voice lists and what is sent. The service and the engines are made once and
 * shared, so the tests compare request counts before and after, or look at the last thing spoken.
 * That works only while the calls are awaited one after another.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Values } from '#shared/platforms/capabilities.ts';
import { t } from '../../../../../src/i18n/node.ts';
import { type SpeechServices, startSpeech } from '../../../../../test/services/speech.ts';
import type { ServiceAddresses } from '../../../../connectors/serviceAddresses.ts';
import type { TtsEngine } from '../index.ts';
import { azureSsml, createAzure } from './azure.ts';
import { createElevenLabs } from './elevenlabs.ts';
import { createGoogle } from './google.ts';
import { createPolly } from './polly.ts';
import { createStreamElements } from './streamelements.ts';

/**
 * Both are filled in beforeAll; a test body may use them, but code that runs while the tests are
 * being collected may not.
 */
let service: SpeechServices;
let engines: Record<string, TtsEngine>;
beforeAll(async () => {
  service = await startSpeech();
  const deps = { addresses: service.services as ServiceAddresses, t };
  const all = [createAzure, createElevenLabs, createGoogle, createPolly, createStreamElements];
  // Keyed by each engine's own id, which is how the tables below name them.
  engines = Object.fromEntries(all.map(create => create(deps)).map(engine => [engine.id, engine]));
});
afterAll(() => service.stop());

const AZURE = { apiKey: 'key', region: 'eastus' };

// The rows also fix the order of the checks: with neither key nor region, the key is what Azure
// complains of, and with both, the missing voice.
test.each([
  ['azure', {}, 'Azure API key not configured'],
  ['azure', { apiKey: 'key' }, 'Azure region not configured'],
  ['azure', AZURE, 'Azure voice not selected'],
  ['azure', { ...AZURE, apiKey: 'old', voice: 'x' }, 'Azure synth 401: who are you?'],
  ['azure', { ...AZURE, region: 'evil.example/', voice: 'x' }, `"evil.example/" isn't a region.`],
  [
    'polly',
    { accessKeyId: 'key', secretAccessKey: 'secret', region: 'x@evil', voice: 'x' },
    `"x@evil" isn't a region.`,
  ],
  ['polly', { accessKeyId: 'key' }, 'Polly credentials not configured'],
  ['polly', { accessKeyId: 'key', secretAccessKey: 'wrong', voice: 'x' }, 'Polly synth 401: who are you?'],
  ['google', { apiKey: 'a&key=key', voice: 'x' }, 'Google synth 401: who are you?'],
  ['elevenlabs', { apiKey: 'old', voice: 'x' }, 'ElevenLabs synth 401: who are you?'],
])('%s with %o says "%s"', async (id, options, message) => {
  const before = service.requests.length;
  await expect(engines[id]!.synthesize('hi', options)).rejects.toThrow(message);
  // Only a 401 comes from the service. Every other message has to appear before a request is made,
  // so that a key is never sent to a host built from a bad region.
  expect(service.requests.length > before).toBe(message.includes('401'));
});

test('a key that is missing is known as such in any language', async () => {
  const german = (text: string, values?: Values) => t(text, values, 'de');
  // The translation is fixed when an engine is created, so this test needs an engine of its own.
  const engine = createElevenLabs({ addresses: service.services as ServiceAddresses, t: german });
  // The flag is what callers can rely on, since the message changes with the language.
  await expect(engine.listVoices({})).rejects.toMatchObject({
    message: 'Der API-Schlüssel für ElevenLabs fehlt',
    needsKey: true,
  });
});

// A rate and pitch of 0 and an empty style add no element around the text. A pitch of -5.4 is
// rounded to -5%, quotes in a style are escaped, and without "lang" the language is taken from the
// voice's name. Only the given piece is compared, not the whole document.
test.each([
  [{ rate: 0, pitch: 0 }, '<voice name="en-GB-X">a &amp; b</voice>'],
  [{ rate: 10 }, '<prosody rate="+10%">a &amp; b</prosody>'],
  [{ style: '' }, '<voice name="en-GB-X">a &amp; b</voice>'],
  [
    { pitch: -5.4, style: '"sad"' },
    '<mstts:express-as style="&quot;sad&quot;"><prosody pitch="-5%">a &amp; b</prosody>',
  ],
  [{ lang: 'de-DE' }, 'xml:lang="de-DE"'],
  [{}, 'xml:lang="en-GB"'],
])('Azure is told %o as %s', (options, expected) => {
  expect(azureSsml('a & b', { voice: 'en-GB-X', ...options })).toContain(expected);
});

test('a key works as it was copied from a website', async () => {
  // The blank, the line breaks and the two invisible signs all go, which leaves "key".
  const { body } = await engines.elevenlabs!.synthesize('hi', {
    voice: 'r1',
    apiKey: ' k\u200Be\ny\u2060\n',
  });
  expect(body.length).toBeGreaterThan(0);
});

test('speed, pitch and model reach each service within its own limits', async () => {
  const asked = async (id: string, options: object, text = 'hi') => {
    await engines[id]!.synthesize(text, { voice: 'en-US-x', apiKey: 'key', ...options });
    // What was sent last: JSON for Google and ElevenLabs, the bare text for StreamElements.
    return service.spoken.at(-1)!.request;
  };
  const google = async (options: object) => JSON.parse(await asked('google', options)).audioConfig;
  // 1 + 30 / 10 is 4, which is held at 2; the pitch of 30 is held at 20.
  expect(await google({ rate: 30, pitch: 30 })).toMatchObject({ speakingRate: 2, pitch: 20 });
  // toEqual, unlike toMatchObject, also proves that no pitch was sent for 0.
  expect(await google({ rate: -10, pitch: 0 })).toEqual({ audioEncoding: 'MP3', speakingRate: 0.25 });
  // This voice takes no pitch, and a rate of 0 is left out, so only the encoding remains.
  const chirp = { voice: 'en-GB-Chirp3-HD-Kore', rate: 0, pitch: 5 };
  expect(await google(chirp)).toEqual({ audioEncoding: 'MP3' });
  const eleven = async (options: object) =>
    JSON.parse(await asked('elevenlabs', { voice: 'r1', ...options }));
  // The 0 has to survive, while the similarity that wasn't given gets its default.
  expect(await eleven({ stability: 0 })).toEqual({
    text: 'hi',
    model_id: 'eleven_flash_v2_5',
    voice_settings: { stability: 0, similarity_boost: 0.75 },
  });
  expect((await eleven({ modelId: 'eleven_monolingual_v1' })).model_id).toBe('eleven_flash_v2_5');
  expect((await eleven({ modelId: 'eleven_v3' })).model_id).toBe('eleven_v3');
  // Half an emoji would cost the whole line.
  expect(await asked('streamelements', {}, `${'x'.repeat(539)}🎮`)).toBe('x'.repeat(539));
});

test('each voice is asked for as it can speak', async () => {
  const named = await engines.google!.listVoices({ apiKey: 'key' });
  // Names without a hyphen are missing here, because the Google engine leaves them out.
  expect(named.map(({ id }) => id)).toEqual(['en-GB-Wavenet-A', 'en-GB-Chirp3-HD-Kore']);
  const polly = { accessKeyId: 'key', secretAccessKey: 'secret', voice: 'Joanna' };
  // Whatever is asked for, or nothing at all, the engine sent is one that the voice's entry in the
  // list offers.
  for (const engine of [undefined, 'standard', 'neural']) {
    await engines.polly!.synthesize('hi', { ...polly, engine });
    expect(JSON.parse(service.spoken.at(-1)!.request).Engine).toBe('neural');
  }
});

test('voices are remembered for one key and region', async () => {
  const { listVoices } = engines.azure!;
  const before = service.requests.length;
  const names = [];
  // The second call repeats the first and is answered from memory. The third has another region,
  // and the fourth goes back to the first region and asks for a refresh, so three requests are
  // made for four calls.
  for (const options of [{}, {}, { region: 'westeurope' }, { refresh: true }]) {
    names.push((await listVoices({ ...AZURE, ...options }))[0]!.name);
  }
  expect(names).toEqual(['eastus', 'eastus', 'westeurope', 'eastus'].map(region => `Jenny of ${region}`));
  expect(service.requests.length - before).toBe(3);
});

test('a service that answers a page instead of a sound gets none of the app’s address', async () => {
  service.answer('GET /streamelements/kappa/v2/speech', () => ({
    body: '<script>',
    headers: { 'content-type': 'text/html' },
  }));
  // The page's text/html must not be passed on as the type of the clip.
  const { contentType } = await engines.streamelements!.synthesize('hi', {});
  expect(contentType).toBe('audio/mpeg');
});
