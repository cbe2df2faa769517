import { isNumber, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { escapeXml } from '../../../../lib/escapeXml.ts';
import type { EngineOptions, TtsEngine } from '../index.ts';
import {
  askService,
  createVoiceList,
  credential,
  HOUR_MS,
  inRegion,
  keyOf,
  missingKey,
  type OnlineDeps,
  wordsOf,
} from './service.ts';
import { languageOf, plainWords, SSML_NAMESPACE, signed, swing } from './ssml.ts';

const service = 'Azure';
const KEY = 'Ocp-Apim-Subscription-Key';

const element = (name: string, attributes: Record<string, string>, inside: string) => {
  const written = Object.entries(attributes).map(
    ([attribute, value]) => ` ${attribute}="${escapeXml(value)}"`,
  );
  return `<${name}${written.join('')}>${inside}</${name}>`;
};

/** Some voices refuse an empty style, and the HD ones any prosody: nothing stands there that wasn't chosen. */
export function azureSsml(text: string, { voice, rate, pitch, style, lang }: EngineOptions) {
  const name = toText(voice);
  const prosody = {
    ...(isNumber(rate) && rate !== 0 && { rate: signed(swing(rate), '%') }),
    ...(isNumber(pitch) && pitch !== 0 && { pitch: signed(swing(pitch), '%') }),
  };
  let spoken = escapeXml(text);
  if (Object.keys(prosody).length > 0) spoken = element('prosody', prosody, spoken);
  if (toText(style)) spoken = element('mstts:express-as', { style: toText(style) }, spoken);
  const document = {
    version: '1.0',
    xmlns: SSML_NAMESPACE,
    'xmlns:mstts': 'https://www.w3.org/2001/mstts',
    'xml:lang': toText(lang) || languageOf(name),
  };
  return element('speak', document, element('voice', { name }, spoken));
}

/** Azure Speech, with the streamer's own key. */
export function createAzure({ addresses, t }: OnlineDeps): TtsEngine {
  const keep = createVoiceList(HOUR_MS);

  function access(options: EngineOptions) {
    const key = keyOf(service, options, t);
    const region = credential(options.region);
    if (!region) throw missingKey(t('Azure region not configured'));
    return { key, region, base: inRegion(addresses.azureSpeech, region, t) };
  }

  return {
    id: 'azure',
    name: 'Azure Cognitive Services',
    available: true,

    async listVoices({ refresh, ...options }) {
      const { key, region, base } = access(options);
      return keep(`${region} ${key}`, refresh, async () => {
        const { json } = await askService({
          service,
          address: `${base}/cognitiveservices/voices/list`,
          headers: { [KEY]: key },
          refusal: (status, body) => t('Azure voices {status}: {body}', { status, body }),
          most: 300,
        });
        return itemsOf(json()).map(voice => {
          const id = toText(own(voice, 'ShortName'));
          return {
            id,
            name: toText(own(voice, 'DisplayName')) || id,
            culture: toText(own(voice, 'Locale')),
            gender: toText(own(voice, 'Gender')),
            styleList: itemsOf(own(voice, 'StyleList')).map(toText),
          };
        });
      });
    },

    async synthesize(text, options) {
      const { key, base } = access(options);
      if (!options.voice) throw new Error(t('Azure voice not selected'));
      const { body } = await askService({
        service,
        address: `${base}/cognitiveservices/v1`,
        method: 'POST',
        headers: {
          [KEY]: key,
          'Content-Type': 'application/ssml+xml',
          'X-Microsoft-OutputFormat': 'audio-24khz-48kbitrate-mono-mp3',
          'User-Agent': 'Sendaro',
        },
        body: azureSsml(wordsOf(plainWords(text)), options),
        refusal: (status, body) => t('Azure synth {status}: {body}', { status, body }),
        most: 400,
      });
      return { body, contentType: 'audio/mpeg' };
    },
  };
}
