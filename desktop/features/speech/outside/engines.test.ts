/*
 * Drives the engine adapters and the Speaker.bot link with stubs, on settings that the tests
 * change in place. Both read the store at each call, so a change shows in the next call without
 * building them anew.
 */
import { expect, test, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { monsterVoices, speakerBotVoices } from './engines.ts';
import { createSpeakerBotLink } from './speakerBotLink.ts';

/**
 * A clone, so that what one test sets reaches neither the defaults nor the other test.
 */
const newStore = () => ({ settings: structuredClone(DEFAULTS.settings) });
const t = (text: string) => text;

test('TTS Monster reads a line in one voice, or in all that it calls', () => {
  const store = newStore();
  const clip = { id: 'clip', src: '/clip' };
  const speak = vi.fn((_text: string, _settings: object, _about: object) => clip);
  const monster = monsterVoices(store, {
    speak,
    parseMultiVoice: (text, voices, usual) => [usual, ...voices].map(voice => ({ ...voice, text })),
    speakMultiVoice: segments => ({ ...clip, sounds: segments.map(({ voiceId }) => voiceId) }),
  });
  expect(monster.speak('hi')).toEqual({ ok: false, error: 'ttsmonster not configured' });
  Object.assign(store.settings.ttsmonster, { apiKey: 'k', voiceId: 'l', voiceName: 'Luna' });
  expect(monster.speak('hi')).toEqual({ ok: true, alias: 'Luna', clip });
  // A voice given with the call wins over "l" from the settings, and is shown by its own id, since
  // "Luna" names the other one.
  expect(monster.speak('hi', 'other', true)).toEqual({ ok: true, alias: 'other', clip });
  const voice = expect.objectContaining({ voiceId: 'other', apiKey: 'k' });
  expect(speak).toHaveBeenLastCalledWith('hi', voice, { isAhead: true });
  // Without a name the voice is shown by its id, hence "Luna,r" below.
  const multiVoiceVoices = [{ voiceId: 'r', voiceName: '' }];
  Object.assign(store.settings.ttsmonster, { multiVoiceEnabled: true, multiVoiceVoices });
  expect(monster.speak('hi')).toEqual({ ok: true, alias: 'Luna,r', clip: { ...clip, sounds: ['l', 'r'] } });
});

test('Speaker.bot is connected as the settings say, and missed in words that help', () => {
  const store = newStore();
  const { speakerBot } = store.settings;
  const now = {
    connected: false,
    why: null as string | null,
    voices: [] as { alias: string; name: string }[],
  };
  const said: object[] = [];
  const { speak: hand } = speakerBotVoices(
    store,
    {
      isConnected: () => now.connected,
      failureReason: () => now.why,
      getVoices: () => now.voices,
      // `push` returns the new length, so this stub always reports that the text was sent.
      speak: (_, options) => said.push(options) > 0,
      silence() {},
    },
    t,
  );
  // The adapter only prepares a speaker. This sends the text at once, as a turn would, and leaves
  // the speaker out of what is compared.
  function speak(text: string) {
    const { speaker, ...handed } = hand(text);
    speaker?.speak();
    return handed;
  }
  expect(speak('hi').down).toMatch(/switched off in Sendaro/);
  speakerBot.enabled = true;
  expect(speak('hi').down).toMatch(/not connected yet/);
  now.why = 'Open it.';
  expect(speak('hi')).toEqual({ ok: false, error: 'speakerbot not connected', down: 'Open it.' });
  now.connected = true;
  expect(speak('hi')).toEqual({ ok: true, alias: '' });
  // An empty alias falls through to the name, so "David" is asked for.
  now.voices = [{ alias: '', name: 'David' }];
  speak('hi');
  speakerBot.voice = 'Brian';
  speak('hi');
  expect(said).toEqual([{}, { voice: 'David' }, { voice: 'Brian' }]);

  const [connect, disconnect, broadcast] = [vi.fn(), vi.fn(), vi.fn()];
  const health = { reconcile: vi.fn(), clear: vi.fn() };
  const apply = createSpeakerBotLink({ store, health, broadcast, speakerBot: { connect, disconnect } });
  speakerBot.enabled = false;
  apply();
  expect(broadcast).toHaveBeenCalledWith('speakerBotStatus', { status: { state: 'idle', error: null } });
  speakerBot.enabled = true;
  apply();
  // The voice is no part of the connection, so this save doesn't connect again.
  speakerBot.voice = 'Zira';
  apply();
  expect(connect).toHaveBeenCalledTimes(1);
  connect.mock.calls[0]![0].onStatus({ state: 'connected', error: null });
  expect(health.clear).toHaveBeenCalled();
  speakerBot.password = 'new';
  apply();
  // Of four calls, the second and fourth connect; the first, second and fourth disconnect, as the
  // third changed only the voice. Health is reconciled in all four.
  expect([connect, disconnect, health.reconcile].map(({ mock }) => mock.calls.length)).toEqual([2, 3, 4]);
});
