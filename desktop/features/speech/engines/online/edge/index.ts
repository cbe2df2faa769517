import type { Translate } from '#shared/platforms/capabilities.ts';
import { toText } from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../../../../connectors/serviceAddresses.ts';
import { askOutside } from '../../../../../lib/outside.ts';
import type { TtsEngine } from '../../index.ts';
import { createVoiceList, HOUR_MS, wordsOf } from '../service.ts';
import { plainWords } from '../ssml.ts';
import type { EdgeAccess } from './access.ts';
import { speakOnce } from './connection.ts';
import { createIdentity } from './identity.ts';
import { edgeSsml, newRequestId } from './messages.ts';
import { readVoices } from './voices.ts';

export { loadEdgeAccess } from './access.ts';

const READ_ALOUD = '/consumer/speech/synthesize/readaloud';
const DEFAULT_VOICE = 'en-US-AriaNeural';

interface Deps {
  addresses: Pick<ServiceAddresses, 'edgeSpeech' | 'edgeReadAloud' | 'edgeReleases'>;
  t: Translate;
  /** For one visit. */
  timeoutMs?: number;
}

function createReadAloud(access: EdgeAccess, { addresses, t, timeoutMs = 20_000 }: Deps) {
  const { edgeSpeech, edgeReadAloud, edgeReleases } = addresses;
  const identity = createIdentity(access, edgeReleases);
  /** The one that worked last comes first. */
  let hosts = [
    { address: `${edgeSpeech}/tts/cognitiveservices/websocket/v1`, token: 'Ocp-Apim-Subscription-Key' },
    {
      address: `${edgeReadAloud.replace(/^http/, 'ws')}${READ_ALOUD}/edge/v1`,
      token: 'TrustedClientToken',
    },
  ];

  return {
    async loadVoices() {
      const ask = () =>
        askOutside(identity.address(`${edgeReadAloud}${READ_ALOUD}/voices/list`, 'trustedclienttoken'), {
          headers: {
            ...identity.headers(),
            Authority: new URL(edgeReadAloud).host,
            'Sec-CH-UA': identity.brands(),
            'Sec-CH-UA-Mobile': '?0',
            Accept: '*/*',
            'Sec-Fetch-Site': 'none',
            'Sec-Fetch-Mode': 'cors',
            'Sec-Fetch-Dest': 'empty',
          },
        });
      const { ok, status, body } = await identity.insist(ask, ({ headers }) => headers.get('date'));
      if (!ok) throw new Error(t('Microsoft voices {status}', { status }));
      return readVoices(body);
    },

    /** Only a refusal leads to the other host: whatever else goes wrong would go wrong there too. */
    async speak(ssml: string, voice: string) {
      for (const host of hosts) {
        const visit = () =>
          speakOnce({
            address: identity.address(host.address, host.token, { ConnectionId: newRequestId() }),
            headers: { ...identity.headers(), Origin: access.origin },
            ssml,
            voice,
            timeoutMs,
          });
        const { status, clip } = await identity.insist(visit, ({ date }) => date);
        if (clip) {
          if (host !== hosts[0]) console.log('[tts/edge] synthesis host', new URL(host.address).host);
          hosts = [host, ...hosts.filter(other => other !== host)];
          return clip;
        }
        if (status !== 403) throw new Error(`Microsoft TTS handshake ${status}`);
      }
      throw new Error(
        t('Microsoft TTS refused the connection (403). The free voice service may have changed.'),
      );
    },
  };
}

/** The voices of Edge's read-aloud. Without `access` this build can't use them. */
export function createEdge(access: EdgeAccess | null, deps: Deps): TtsEngine {
  const readAloud = access && createReadAloud(access, deps);
  const keep = createVoiceList(6 * HOUR_MS);

  return {
    id: 'edge',
    name: 'Microsoft neural voices (free)',
    available: readAloud !== null,
    listVoices: async ({ refresh }) => (readAloud ? keep('', refresh, readAloud.loadVoices) : []),
    async synthesize(text, options) {
      if (!readAloud) {
        throw new Error(
          deps.t("This copy of Sendaro can't use Microsoft's neural voices. Pick another engine."),
        );
      }
      const words = wordsOf(plainWords(text));
      const voice = toText(options.voice) || DEFAULT_VOICE;
      const clip = await readAloud.speak(edgeSsml(words, voice, options), voice);
      return { body: clip, contentType: 'audio/mpeg' };
    },
  };
}
