import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type Anthropic, startAnthropic } from '../../test/services/anthropic.ts';
import { type StandIn, startStandIn } from '../../test/services/standIn.ts';
import { createLanguageModel } from './languageModel.ts';

let service: StandIn;
let anthropic: Anthropic;
beforeAll(async () => {
  [service, anthropic] = await Promise.all([startStandIn(), startAnthropic()]);
});
afterAll(() => Promise.all([service.stop(), anthropic.stop()]));
beforeEach(() => {
  service.requests.length = anthropic.requests.length = 0;
});

const params = { model: 'm', max_tokens: 9, messages: [{ role: 'user' as const, content: 'idiot' }] };
const model = ({ packaged = false, token = 'account' } = {}) =>
  createLanguageModel({
    addresses: { sendaro: service.address, ...anthropic.services },
    proxy: '',
    account: () => ({ url: service.address, token }),
    packaged,
    t: text => text,
  });

it('asks the service first, as the streamer’s account', async () => {
  service.answer('POST /ai/messages', () => ({ body: { message: { content: [] } } }));
  expect(await model()({ feature: 'automod', byoKey: 'key', params })).toEqual({ content: [] });
  expect(service.requests[0]?.body).toEqual({ token: 'account', feature: 'automod', params });
  // A key was given, but it stays unused while the service answers.
  expect(anthropic.requests).toEqual([]);
  service.answer('POST /ai/messages', () => ({ body: { content: ['whole'] } }));
  // An empty token becomes undefined, which JSON leaves out. This answer has no message around it,
  // so the body is returned as it is.
  expect(await model({ token: '' })({ params })).toEqual({ content: ['whole'] });
  expect(service.requests[1]?.body).toEqual({ feature: 'generic', params });
});

it('goes on with the streamer’s own key, and says why nobody answered', async () => {
  service.answer('POST /ai/messages', () => ({ status: 402, body: { error: 'No credit left.' } }));
  const answer = await model()({ byoKey: 'key', params });
  expect(answer.content[0]).toMatchObject({ text: expect.stringContaining('"violation":true') });
  expect(anthropic.requests[0]).toMatchObject({ body: params, headers: { 'x-api-key': 'key' } });
  // With no key to go on with, the service's own error reaches the caller.
  await expect(model()({ params })).rejects.toThrow('No credit left.');
  await expect(model()({ byoKey: 'wrong', params })).rejects.toMatchObject({
    message: 'invalid x-api-key',
    status: 401,
  });
  // An HTML page has no error field to quote, so the general sentence is used.
  service.answer('POST /ai/messages', () => ({ status: 502, body: '<h1>Bad gateway</h1>' }));
  await expect(model()({ params })).rejects.toThrow("Sendaro's AI service didn't answer.");

  // Forgets the requests made above, so that the last check covers just the two refusals below.
  service.requests.length = 0;
  await expect(model()({ preferByo: true, params })).rejects.toMatchObject({ code: 'no_key' });
  // Being packaged is checked before anything else, so even a good key doesn't help.
  const installed = model({ packaged: true })({ preferByo: true, byoKey: 'key', params });
  await expect(installed).rejects.toMatchObject({ code: 'experimental' });
  expect(service.requests).toEqual([]);
});
