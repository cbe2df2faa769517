import { expect, test } from 'vitest';
import { SECRET_MASK as MASK } from '../secretMask.ts';
import { maskServer, unmaskServer, withoutServerSecrets } from './serverSecrets.ts';

/** The secret stands in brackets. */
test.each([
  'rtmp://me:<p@ss>@host.example:1935/app',
  'rtmps://<token>@host.example/app',
  'rtmp://host.example/live?token=<live>',
  'rtmp://host.example/live?<hush-hush>',
  'rtmp://host.example/live/<abcd-ef01-2345>?region=eu',
  'srt://host.example:9000?mode=caller&passphrase=<hush/hush?>&latency=200',
  'srt://host.example:9000?streamid=<#!::r=live/studio,m=publish>&pbkeylen=16',
])('of %s, pages see all but the secret, and may send that back', address => {
  const server = address.replace(/[<>]/g, '');
  const shown = maskServer(server);
  expect(shown).toBe(address.replace(/<.*>/, MASK));
  expect(unmaskServer(shown, server)).toBe(server);
  expect(unmaskServer(shown.replace('host', 'other'), server)).toBe(server.replace('host', 'other'));
  expect(withoutServerSecrets(server)).toBe(address.replace(/<.*>/, ''));
});

test('an address without a secret is shown as it is', () => {
  for (const server of [
    '',
    'rtmp://va.pscp.tv:80/x',
    'rtmps://fa72.global-contribute.live-video.net:443/app',
    'rtmp://host.example/live/studio',
    'srt://host.example:9000?mode=caller&latency=200',
    'no address',
  ]) {
    expect(maskServer(server)).toBe(server);
  }
});

test('a mask that nothing is known for leaves nothing behind', () => {
  expect(unmaskServer(`srt://a.example?passphrase=${MASK}`, '')).toBe('srt://a.example?passphrase=');
  expect(unmaskServer(`rtmp://${MASK}.example/app`, 'rtmp://a.example/app')).toBe('rtmp://.example/app');
});
