/*
 * Checks that `looksLikeWebhookUrl` takes https links to Discord's hosts, with spaces around them
 * or capitals in the host, and turns down http, a lookalike host, a host put before an @, an id
 * without digits and a missing scheme.
 */
import { expect, test } from 'vitest';
import { looksLikeWebhookUrl } from './discordLink.ts';

test.each([
  [' https://discord.com/api/webhooks/123/a_B-9 ', true],
  ['https://CANARY.discord.com/api/v10/webhooks/123/abc?wait=true', true],
  ['https://discordapp.com/api/webhooks/123/abc', true],
  ['http://discord.com/api/webhooks/123/abc', false],
  ['https://discord.com.example/api/webhooks/123/abc', false],
  ['https://discord.com@evil.example/api/webhooks/123/abc', false],
  ['https://discord.com/api/webhooks/mine/abc', false],
  ['discord.com/api/webhooks/123/abc', false],
])('%s: %s', (link, is) => {
  expect(looksLikeWebhookUrl(link)).toBe(is);
});
