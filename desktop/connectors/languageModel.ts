import type { Translate } from '#shared/platforms/capabilities.ts';
import { isText, own, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../lib/outside.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

const TIMEOUT_MS = 60_000;

/** A request of Anthropic's Messages API. */
export interface ModelRequest {
  model: string;
  max_tokens: number;
  /** Text, or blocks of it, which may be cached. */
  system?: string | readonly object[];
  messages: readonly { role: 'user' | 'assistant'; content: string | readonly object[] }[];
  tools?: readonly object[];
  tool_choice?: object;
  output_config?: { format: { type: 'json_schema'; schema: object } };
}

export interface ModelAnswer {
  content: ({ type: 'text'; text: string } | { type: 'tool_use'; name: string; input: unknown })[];
  usage?: object;
}

interface Question {
  /** Who asks, such as "automod". */
  feature?: string;
  /** The streamer's own key. */
  byoKey?: string;
  /** Never asks the service. */
  preferByo?: boolean;
  params: ModelRequest;
}

/** "experimental": installed copies have no language model. "no_key": nobody has given one. */
class AiUnavailableError extends Error {
  readonly code: string;

  constructor(reason = 'ai_unavailable') {
    super(reason);
    this.code = reason;
  }
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'sendaro' | 'anthropic'>;
  /** Wins over the service's own address; empty when there is none. */
  proxy: string;
  /** The app's sign-in to the streamer's account, which pays for what it asks there. */
  account: () => { url: string; token: string } | null;
  packaged: boolean;
  t: Translate;
}

/** Asks a language model: through the service, or with the streamer's own key where that fails. */
export function createLanguageModel({ addresses, proxy, account, packaged, t }: Deps) {
  async function askService(feature: string, params: ModelRequest) {
    const { url, token } = account() ?? {};
    const { ok, body } = await askOutside(`${proxy || url || addresses.sendaro}/ai/messages`, {
      method: 'POST',
      json: { token: token || undefined, feature, params },
      timeoutMs: TIMEOUT_MS,
    }).catch(() => ({ ok: false, body: null }));
    if (ok) return (own(body, 'message') ?? body) as ModelAnswer;
    const error = own(body, 'error');
    throw new Error(
      isText(error) && error ? error : t("Sendaro's AI service didn't answer. Try again in a minute."),
    );
  }

  async function askWithKey(key: string, params: ModelRequest) {
    if (!key) throw new AiUnavailableError('no_key');
    const { ok, status, body } = await askOutside(`${addresses.anthropic}/v1/messages`, {
      method: 'POST',
      headers: { 'x-api-key': key, 'anthropic-version': '2023-06-01' },
      json: params,
      timeoutMs: TIMEOUT_MS,
    }).catch(({ message: why }: Error) => {
      throw new Error(t("Couldn't reach Anthropic ({why}).", { why }));
    });
    if (ok) return body as ModelAnswer;
    const said = toText(own(own(body, 'error'), 'message'));
    throw Object.assign(new Error(said || `HTTP ${status}`), { status });
  }

  return async function createMessage(question: Question): Promise<ModelAnswer> {
    const { feature = 'generic', byoKey = '', preferByo = false, params } = question;
    if (packaged) throw new AiUnavailableError('experimental');
    if (!preferByo) {
      try {
        return await askService(feature, params);
      } catch (error) {
        if (!byoKey) throw error;
        console.warn(`[aiClient] ${(error as Error).message}: asking with the streamer's own key`);
      }
    }
    return askWithKey(byoKey, params);
  };
}
export type CreateMessage = ReturnType<typeof createLanguageModel>;
