/*
 * Lists voices and makes MP3 speech through Amazon Polly, with signed requests. Both ways begin in
 * "access", which checks the credentials and the region and returns the signer together with the
 * owner of the voice list. Speaking also consults that list, through engineFor, because the engine
 * sent has to be one that the voice supports.
 */
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { signAws } from '../../../../lib/signAws.ts';
import type { EngineOptions, TtsEngine } from '../index.ts';
import {
  askService,
  createVoiceList,
  credential,
  HOUR_MS,
  inRegion,
  missingKey,
  type OnlineDeps,
  wordsOf,
} from './service.ts';

const service = 'Amazon Polly';

/** Amazon Polly, with the streamer's own key. */
export function createPolly({ addresses, t }: OnlineDeps): TtsEngine {
  const keep = createVoiceList(HOUR_MS);

  function access(options: EngineOptions) {
    const [keyId, secret] = [credential(options.accessKeyId), credential(options.secretAccessKey)];
    if (!keyId || !secret) throw missingKey(t('Polly credentials not configured'));
    const region = credential(options.region) || 'us-east-1';
    // This throws on a malformed region before anything is signed or sent.
    const base = inRegion(addresses.pollySpeech, region, t);
    const request = (method: 'GET' | 'POST', path: string, body = '') => {
      const address = base + path;
      // The signature is made over this very body, so the string that is signed has to be the
      // string that is sent. That's why the caller passes finished JSON instead of an object.
      const headers = signAws({ method, address, body, service: 'polly', region, keyId, secret });
      return { service, address, method, headers, ...(body && { body }) };
    };
    // Another region or key id counts as another owner, and its voices are loaded anew.
    return { owner: `${region} ${keyId}`, request };
  }

  async function listVoices({ refresh, ...options }: EngineOptions & { refresh?: boolean }) {
    const { owner, request } = access(options);
    return keep(owner, refresh, async () => {
      const { json } = await askService({
        ...request('GET', '/v1/voices'),
        refusal: (status, body) => t('Polly voices {status}: {body}', { status, body }),
        most: 300,
      });
      // The supported engines are joined into one string, such as "standard,neural", which
      // engineFor splits again; with none listed, the voice counts as "standard".
      return itemsOf(own(json(), 'Voices')).map(voice => {
        const id = toText(own(voice, 'Id'));
        return {
          id,
          name: toText(own(voice, 'Name')) || id,
          culture: toText(own(voice, 'LanguageCode')),
          gender: toText(own(voice, 'Gender')),
          engine: itemsOf(own(voice, 'SupportedEngines')).map(toText).join(',') || 'standard',
        };
      });
    });
  }

  /** Many voices speak in one way only. Without the list, the streamer's choice is all that is known. */
  async function engineFor(options: EngineOptions) {
    const wanted = toText(options.engine) || 'standard';
    // A list that can't be loaded must not stop the speech. The failure isn't remembered, so the
    // next clip tries again.
    const voices = await listVoices(options).catch(() => []);
    const engines = toText(voices.find(({ id }) => id === options.voice)?.engine).split(',');
    // For a voice with "neural" alone, a wish for "standard" becomes "neural". For an unknown
    // voice, splitting the empty text gives one empty entry, and the wish itself is sent.
    return engines.includes(wanted) ? wanted : engines[0] || wanted;
  }

  return {
    id: 'polly',
    name: 'Amazon Polly',
    available: true,

    listVoices,

    async synthesize(text, options) {
      const { voice, sampleRate } = options;
      const { request } = access(options);
      if (!voice) throw new Error(t('Polly voice not selected'));
      const wanted = JSON.stringify({
        OutputFormat: 'mp3',
        Text: wordsOf(text),
        VoiceId: toText(voice),
        Engine: await engineFor(options),
        SampleRate: toText(sampleRate) || '22050',
      });
      // signAws isn't told the content type, so it is added to the headers it returned. The body
      // stays in "rest", unchanged since it was signed.
      const { headers, ...rest } = request('POST', '/v1/speech', wanted);
      const { body } = await askService({
        ...rest,
        headers: { ...headers, 'Content-Type': 'application/json' },
        refusal: (status, detail) => t('Polly synth {status}: {detail}', { status, detail }),
        most: 400,
      });
      return { body, contentType: 'audio/mpeg' };
    },
  };
}
