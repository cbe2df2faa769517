import { afterAll, beforeAll, expect, test } from 'vitest';
import { t } from '../../../../src/i18n/node.ts';
import { startStandIn } from '../../../../test/services/standIn.ts';
import { createServiceInputs } from './serviceInputs.ts';

/**
 * Both cases of letters appear, since the check of the account ID takes either.
 */
const ACCOUNT = '0123456789abcdef0123456789ABCDEF';
let service: Awaited<ReturnType<typeof startStandIn>>;
let create: ReturnType<typeof createServiceInputs>;

beforeAll(async () => {
  // The two refuse differently: the first with status 401, the second with a success of false and
  // a message in the body.
  service = await startStandIn({
    'POST /video/v1/live-streams': ({ headers }) =>
      headers.authorization === `Basic ${btoa('id:secret')}`
        ? { status: 201, body: { data: { stream_key: 'mux-key' } } }
        : { status: 401, body: {} },
    'POST /client/v4/accounts/:id/stream/live_inputs': ({ headers }) =>
      headers.authorization === 'Bearer token'
        ? {
            body: {
              success: true,
              result: { rtmps: { streamKey: 'cf-key', url: 'rtmps://own.example/live/' } },
            },
          }
        : { body: { success: false, errors: [{ message: 'Quota reached.' }] } },
  });
  create = createServiceInputs({ addresses: { mux: service.address, cloudflare: service.address }, t });
});
afterAll(() => service.stop());

test('a service makes the key, and nothing is left of the credentials', async () => {
  // The blanks around the id must be trimmed, or the header wouldn't match the one for id:secret.
  const mux = { platform: 'mux', name: 'M', createWith: { tokenId: ' id ', tokenSecret: 'secret' } };
  // toEqual also shows that createWith is gone; the server is the preset's, as this service names
  // none.
  expect(await create(mux)).toEqual({
    platform: 'mux',
    name: 'M',
    key: 'mux-key',
    server: 'rtmps://global-live.mux.com:443/app',
  });
  const cloudflare = { platform: 'cloudflare', createWith: { accountId: ACCOUNT, apiToken: 'token' } };
  expect(await create(cloudflare)).toMatchObject({ key: 'cf-key', server: 'rtmps://own.example/live/' });
});

test.each([
  [{ platform: 'twitch', createWith: {} }, "can't make a stream key by itself"],
  [{ platform: 'mux', createWith: { tokenId: 'id', tokenSecret: ' ' } }, 'Fill in both fields first.'],
  [{ platform: 'mux', createWith: { tokenId: 'id', tokenSecret: 'no' } }, "didn't accept that access token"],
  [
    { platform: 'cloudflare', createWith: { accountId: '../1', apiToken: 'x' } },
    "isn't a Cloudflare account ID",
  ],
  [
    { platform: 'cloudflare', createWith: { accountId: ACCOUNT, apiToken: 'x' } },
    "Cloudflare didn't make a live input: Quota reached.",
  ],
])('%o is refused in a sentence', async (patch, words) => {
  await expect(create(patch)).rejects.toThrow(words);
});
