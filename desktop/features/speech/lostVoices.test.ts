/*
 * Runs the check with the real ElevenLabs engine code against speech services that the test
 * starts. Broadcasts and notifications land in one `told` list, so their order and number are
 * compared together.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { t } from '../../../src/i18n/node.ts';
import { type SpeechServices, startSpeech } from '../../../test/services/speech.ts';
import type { ServiceAddresses } from '../../connectors/serviceAddresses.ts';
import { createElevenLabs } from './engines/online/elevenlabs.ts';
import { createLostVoices } from './lostVoices.ts';

let service: SpeechServices;
beforeAll(async () => {
  service = await startSpeech();
});
afterAll(() => service.stop());

test('a voice that its service took away is named, once; what the service doesn’t tell is none', async () => {
  const engine = createElevenLabs({ addresses: service.services as ServiceAddresses, t });
  const alias = (id: string, voice: string, of = 'elevenlabs') => ({ id, name: id, engine: of, voice });
  const nativeTts = {
    aliases: [alias('Rachel', 'r1'), alias('George', 'gone'), alias('Aria', 'x', 'edge')],
    engines: { elevenlabs: { enabled: true, apiKey: 'wrong' } },
  };
  const told: unknown[] = [];
  const lost = createLostVoices({
    store: { settings: { nativeTts } } as never,
    listVoices: () => engine.listVoices(nativeTts.engines.elevenlabs),
    broadcast: (_, fields) => void told.push(fields),
    notifications: {
      add: ({ body }) => void told.push(body) as never,
      resolveByKey: () => void told.push('over') as never,
    },
    t,
  });
  // With a wrong key no list of voices comes back. That counts as no loss, so `told` stays empty
  // too.
  expect(await lost.check()).toEqual([]);
  nativeTts.engines.elevenlabs.apiKey = 'key';
  // The second round finds the same loss and tells nothing, which leaves two entries in `told`
  // instead of four.
  for (let times = 0; times < 2; times++) await lost.check();
  expect(told.splice(0)).toEqual([{ aliasIds: ['George'] }, expect.stringContaining('George')]);
  // The service has r1, so the loss is over: an empty list is broadcast, then the notice is
  // resolved.
  nativeTts.aliases[1]!.voice = 'r1';
  await lost.check();
  expect([lost.ids(), told]).toEqual([[], [{ aliasIds: [] }, 'over']]);
});
