/*
 * Translates texts through Google, with the streamer's key or else by the free address, and keeps
 * the answers in memory. A call first looks for a kept answer, then whether a rest is on, and only
 * then sends a request. A refusal is noted in `trouble`, from which `state` works out whether the
 * rest still holds. A failed request reaches the caller as an empty translation, not as an error.
 */
import type { TranslatorState } from '#shared/contract/translation.ts';
import { isList, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { keepNewest } from '../lib/maps.ts';
import { messageOf } from '../lib/messageOf.ts';
import { askOutside, type OutsideAnswer } from '../lib/outside.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

const MINUTE = 60_000;
/** Whoever goes on asking for free translations is turned away the longer (September 2026). */
const FREE_REST_MS = 60 * MINUTE;
const MOST_KEPT = 2000;

interface Translation {
  /** Empty when there is none. */
  translated: string;
  sourceLang: string;
}
const NONE: Translation = { translated: '', sourceLang: '' };
const NO_TROUBLE = { key: '', refusal: '', waitsUntil: 0 };

interface Deps {
  addresses: Pick<ServiceAddresses, 'translate' | 'googleTranslate'>;
  /** The streamer's own for Google Cloud; empty without one. */
  key: () => string;
  onState: (state: TranslatorState) => void;
}

/** Lists: first the sentences, each beginning with its translation, third the language of the text. */
function readFree({ body }: OutsideAnswer): Translation {
  const [sentences, , language] = itemsOf(body);
  // A text can come back in several pieces, which are joined just as they are. A part that is no
  // list adds nothing.
  const translated = itemsOf(sentences).map(part => (isList(part) ? toText(part[0]) : ''));
  return { translated: translated.join(''), sourceLang: toText(language).toLowerCase() };
}

function readPaid({ body }: OutsideAnswer): Translation {
  const [first] = itemsOf(own(own(body, 'data'), 'translations'));
  return {
    translated: toText(own(first, 'translatedText')),
    sourceLang: toText(own(first, 'detectedSourceLanguage')).toLowerCase(),
  };
}

/** Translates chat, once for all pages. After a refusal it rests, or until the streamer enters another key. */
export function createTranslator({ addresses, key, onState }: Deps) {
  const known = new Map<string, Promise<Translation>>();
  let trouble = NO_TROUBLE;

  function state(): TranslatorState {
    // Worked out at each call, so no timer has to end the rest. It is over once its time has
    // passed or the key differs from the one that was refused.
    const isOver = trouble.key !== key() || trouble.waitsUntil <= Date.now();
    return isOver
      ? { refusal: '', waitsUntil: 0 }
      : { refusal: trouble.refusal, waitsUntil: trouble.waitsUntil };
  }

  // `own` is the streamer's key here and hides the imported helper of that name. The key goes in a
  // header, which keeps it out of the address.
  function ask(text: string, target: string, own: string) {
    if (own) {
      const headers = { 'x-goog-api-key': own };
      const json = { q: text, target, format: 'text' };
      return askOutside(addresses.googleTranslate, { method: 'POST', headers, json });
    }
    const query = new URLSearchParams({ client: 'gtx', sl: 'auto', tl: target, dt: 't', q: text });
    return askOutside(`${addresses.translate}/translate_a/single?${query}`);
  }

  async function translate(text: string, target: string): Promise<Translation> {
    // Read once, as the key may change while the answer is awaited. The reader and the noted
    // trouble must both fit the key that was sent.
    const used = key();
    const answer = await ask(text, target, used);
    if (answer.ok) {
      // Still set after the rest has run out, so the first success afterwards is what clears it
      // and tells the listener.
      if (trouble.waitsUntil) {
        trouble = NO_TROUBLE;
        onState(state());
      }
      return used ? readPaid(answer) : readFree(answer);
    }
    const refusal = toText(own(own(answer.body, 'error'), 'message'));
    // Only a 429 without a key brings the full hour, 60 × 60,000 ms. Any other refusal, also a 429
    // with a key, rests for one minute.
    const restMs = answer.status === 429 && !used ? FREE_REST_MS : MINUTE;
    trouble = { key: used, refusal, waitsUntil: Date.now() + restMs };
    onState(state());
    throw new Error(refusal || `Google answered ${answer.status}`);
  }

  return {
    state,
    async translate(text: string, target: string): Promise<Translation> {
      const name = `${target}|${text}`;
      const asked = known.get(name);
      // Comes before the check for a rest, so texts already translated are still served during
      // one.
      if (asked) return asked;
      // Not kept, so the same text is asked for once the rest is over.
      if (state().waitsUntil) return NONE;
      const answer = translate(text, target).catch(error => {
        // Forgotten again, or the empty answer would stay with this text for good.
        known.delete(name);
        console.warn('[translation] failed:', messageOf(error));
        return NONE;
      });
      // The promise is kept before it settles, so that calls for the same text in the meantime
      // share one request.
      known.set(name, answer);
      keepNewest(known, MOST_KEPT);
      return answer;
    },
  };
}
