import { cut, toText } from '#shared/settings/rules.ts';
import { createTranslator } from '../../connectors/translator.ts';
import type { Ground, Wired } from './ground.ts';

const LONGEST = 2000;

/** Chat in the streamer's language. The app asks for all pages: none may hold a key. */
export function wireTranslation({ services: addresses, store, hub }: Ground): Wired {
  const translator = createTranslator({
    addresses,
    key: () => store.settings.translator.apiKey,
    onState: state => hub.broadcast('translator', { translator: state }),
  });
  return {
    routes({ route }) {
      route('GET /api/translation', translator.state);
      route('POST /api/translation', async ({ body }) => {
        const [text, target] = [cut(toText(body.text), LONGEST), toText(body.target)];
        if (!text || !target) return { translated: '', sourceLang: '' };
        const answer = await translator.translate(text, target);
        // What may not be typed in the streamer's language doesn't come into it from another one either.
        return hub.maySay('stream', answer.translated) ? answer : { ...answer, translated: '' };
      });
    },
  };
}
