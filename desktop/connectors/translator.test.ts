import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTranslate, type TranslateStandIn } from '../../test/services/translate.ts';
import { createTranslator } from './translator.ts';

let google: TranslateStandIn;
beforeAll(async () => {
  google = await startTranslate();
});
afterAll(() => google.stop());

test('translates each text once, rests for an hour when Google turns it away, and takes a key at once', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.useFakeTimers({ toFake: ['Date'] });
  let key = '';
  const told: object[] = [];
  const { translate, state } = createTranslator({
    addresses: google.services,
    key: () => key,
    onState: now => told.push(now),
  });
  const greeting = { translated: 'Hello. How are you?', sourceLang: 'es' };
  const praise = { translated: 'you are very good at this game', sourceLang: 'es' };
  const none = { translated: '', sourceLang: '' };
  // Asked twice at the same moment, yet only one request goes out, because the second call gets
  // the promise of the first.
  const both = await Promise.all([1, 2].map(() => translate('Hola. ¿Qué tal?', 'en')));
  expect(both).toEqual([greeting, greeting]);
  expect(google.requests.splice(0)).toHaveLength(1);

  google.state.isBusy = true;
  expect(await translate('eres muy bueno en este juego', 'en')).toEqual(none);
  expect(told).toEqual([{ refusal: '', waitsUntil: Date.now() + 3_600_000 }]);
  // Falls within the rest, so it comes back empty without a second request.
  expect(await translate('eres muy bueno en este juego', 'en')).toEqual(none);
  expect(google.requests.splice(0)).toHaveLength(1);

  key = 'wrong';
  expect(await translate('eres muy bueno en este juego', 'en')).toEqual(none);
  expect(state().refusal).toMatch(/^API key not valid/);
  key = 'key';
  // Another key ends the rest at once, before anything is asked with it.
  expect(state()).toEqual({ refusal: '', waitsUntil: 0 });
  // The failures before were not kept, so the same text is asked again.
  expect(await translate('eres muy bueno en este juego', 'en')).toEqual(praise);
  expect(told.at(-1)).toEqual({ refusal: '', waitsUntil: 0 });

  key = '';
  google.state.isBusy = false;
  vi.advanceTimersByTime(3_600_001);
  // Another target language makes this a new question, which the kept answer doesn't cover.
  expect(await translate('eres muy bueno en este juego', 'de')).toEqual(praise);
  vi.useRealTimers();
});
