/*
 * Pins the words that instructions use for the streamer's program, and the rule for when a phone
 * has to stay on its camera screen. The expected strings are English, so a reworded sentence fails
 * here too.
 */
import { expect, test } from 'vitest';
import { t } from '../../i18n/node.ts';
import { ingestSourceName, needsPhoneCameraNote, phoneKeepOpenText, streamAppWords } from './index.ts';

test("instructions name the streamer's program, or do without a name", () => {
  expect(streamAppWords('meld', t)).toMatchObject({
    name: 'Meld',
    Your: 'Your Meld',
    source: 'Meld source',
    Browser: 'Meld browser source',
    Sources: 'Meld Sources',
  });
  expect(streamAppWords('other', t)).toMatchObject({
    Your: 'Your streaming app',
    source: 'browser source',
    Sources: 'Browser Sources',
  });
  // A missing, empty or unknown id falls back to OBS, whereas 'other' is a choice of its own and
  // names no program.
  expect([undefined, '', 'gone'].map(id => streamAppWords(id, t).name)).toEqual(['OBS', 'OBS', 'OBS']);
});

test('a phone must stay on its camera screen, unless it can be watched or streams in the background', () => {
  const phone = { ingestSource: 'phone', phoneApp: 'moblin' };
  expect(ingestSourceName(phone, t)).toBe('your phone');
  expect(needsPhoneCameraNote(phone)).toBe(true);
  expect(needsPhoneCameraNote({ ...phone, moblinRemote: { connected: true } })).toBe(false);
  expect(needsPhoneCameraNote({ ...phone, phoneApp: 'belabox' })).toBe(false);
  // Without `protection` the sentence ends with the stream ending, with it the BRB screen takes
  // over. Without a `phoneApp` it says "your app".
  expect(phoneKeepOpenText(phone, t)).toMatch(/^Keep Moblin open.*your stream ends\.$/);
  expect(phoneKeepOpenText({ ...phone, protection: true }, t)).toMatch(/your viewers get the BRB screen\.$/);
  expect(phoneKeepOpenText({ ingestSource: 'phone' }, t)).toMatch(/^Keep your app open/);
});
