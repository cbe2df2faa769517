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
      route('POST /api/translation', ({ body }) => {
        const [text, target] = [cut(toText(body.text), LONGEST), toText(body.target)];
        return text && target ? translator.translate(text, target) : { translated: '', sourceLang: '' };
      });
    },
  };
}
