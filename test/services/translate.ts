import { own, toText } from '#shared/settings/rules.ts';
import { startStandIn } from './standIn.ts';

/** Google's translations: the free ones, and those for whoever has a key. The key is "key". */
export async function startTranslate() {
  const server = await startStandIn();
  const state = {
    /** Free translations are turned away, as mostly in 2026. */
    isBusy: false,
    /** By the text. For others, the translation only names the language that was asked for. */
    known: new Map([
      ['Hola. ¿Qué tal?', ['Hello. ', 'How are you?']],
      ['eres muy bueno en este juego', ['you are very good at this game']],
    ]),
  };

  server.answer('GET /translate_a/single', ({ query }) => {
    if (state.isBusy) return { status: 429, body: '<html><title>Sorry...</title></html>' };
    const text = query.get('q') ?? '';
    const sentences = state.known.get(text) ?? [`in ${query.get('tl')}`];
    return { body: [sentences.map(sentence => [sentence, text]), null, 'ES'] };
  });
  server.answer('POST /language/translate/v2', ({ headers, body }) => {
    if (headers['x-goog-api-key'] !== 'key') {
      const message = 'API key not valid. Please pass a valid API key.';
      return { status: 400, body: { error: { code: 400, message } } };
    }
    const text = toText(own(body, 'q'));
    const translatedText = state.known.get(text)?.join('') ?? `in ${own(body, 'target')}`;
    return { body: { data: { translations: [{ translatedText, detectedSourceLanguage: 'es' }] } } };
  });
  const services = { translate: server.address, googleTranslate: `${server.address}/language/translate/v2` };
  return { ...server, state, services };
}
export type TranslateStandIn = Awaited<ReturnType<typeof startTranslate>>;
