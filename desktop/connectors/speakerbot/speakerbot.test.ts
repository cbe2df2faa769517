import { afterEach, beforeEach, expect, test } from 'vitest';
import type { SpeakerBotStatus } from '#shared/contract/speech.ts';
import { type SpeakerBotStandIn, startSpeakerBot } from '../../../test/services/speakerBot.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { createSpeakerBot } from './index.ts';
import { readVoices } from './voices.ts';

let program: SpeakerBotStandIn;
let link: ReturnType<typeof createSpeakerBot>;
let statuses: SpeakerBotStatus[];

const states = () => statuses.map(({ state }) => state);

function connect({ host = '127.0.0.1', password = '' } = {}) {
  link.connect({ host, port: program.port, password, onStatus: status => void statuses.push(status) });
}

beforeEach(async () => {
  program = await startSpeakerBot();
  // `t` hands its text back unchanged, so the messages expected below are the untranslated ones.
  link = createSpeakerBot({ t: text => text, retries: createBackoff({ steps: [10], floor: 0 }) });
  statuses = [];
});
afterEach(async () => {
  link.disconnect();
  await program.stop();
});

test('signs in, finds the voices, and returns by itself once the program is open again', async () => {
  program.state.password = 'secret';
  connect({ password: 'secret' });
  await expect.poll(() => link.getVoices().length).toBe(2);
  expect(states()).toEqual(['connecting', 'connected']);
  expect(await link.speakAndWait(' hi ', { voice: 'Amy' })).toMatchObject({ status: 'ok', queued: true });
  expect([link.speak('  '), link.speak('there')]).toEqual([false, true]);
  // Blank text was turned down with false and never arrives, and ' hi ' arrives trimmed.
  await expect.poll(() => program.spoken).toEqual([{ message: 'hi', voice: 'Amy' }, { message: 'there' }]);

  program.quit();
  await expect.poll(states).toContain('disconnected');
  const error = expect.stringMatching(/^Speaker.bot was closed/);
  // Index 2 is the first status after 'connecting' and 'connected'; the last one may already
  // belong to a new attempt.
  expect(statuses[2]).toEqual({ state: 'disconnected', error });
  expect(link.speak('lost')).toBe(false);
  await expect(link.speakAndWait('lost')).rejects.toThrow('Speaker.bot not connected');
  program.open();
  await expect.poll(link.isConnected).toBe(true);
  expect(link.failureReason()).toBeNull();
});

test('a wrong password shows in what is refused, a hung program in the end of the wait', async () => {
  program.state.password = 'secret';
  connect({ password: 'wrong' });
  // The state is 'connected' even with a wrong password: only a request brings the refusal to
  // light.
  await expect.poll(() => states().at(-1)).toBe('connected');
  await expect(link.speakAndWait('hi')).rejects.toThrow('Authenticate first');
  program.state.hangs = true;
  // Neither is awaited before `disconnect`, as a hung program answers nothing. Disconnecting
  // settles both: the speech rejects, the voices come back empty.
  const asked = [link.speakAndWait('hi'), link.refreshVoices()] as const;
  link.disconnect();
  await expect(asked[0]).rejects.toThrow('Speaker.bot disconnected');
  expect(await asked[1]).toEqual([]);
  expect(states().at(-1)).toBe('idle');
});

test('an address with more than a host and a port is not tried', () => {
  connect({ host: 'ws://me:pass@localhost/path' });
  expect([states().at(-1), program.sockets.size]).toEqual(['error', 0]);
  expect(link.failureReason()).toMatch(/address looks wrong/);
});

test('voices are found wherever a version of Speaker.bot lists them', () => {
  const brian = { id: '', alias: 'Brian', name: 'Brian' };
  expect(readVoices({ voices: [{ name: 'Brian' }, {}] })).toEqual([
    brian,
    { id: '', alias: '', name: '(unnamed)' },
  ]);
  expect(readVoices({ result: { aliases: [{ aliasId: 3, aliasName: 'Brian' }] } })).toEqual([
    { ...brian, id: '3' },
  ]);
  expect(readVoices({ aliases: [], voices: [{ name: 'Brian' }] })).toEqual([]);
});
