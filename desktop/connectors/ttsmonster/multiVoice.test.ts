/*
 * Checks how a message is split among the voices that it names, written as `voice=text` pairs,
 * with Luna as the usual voice.
 */
import { expect, test } from 'vitest';
import { parseMultiVoice } from './multiVoice.ts';

const voice = (voiceName: string) => ({ voiceId: voiceName.toLowerCase(), voiceName });
const VOICES = ['Rex', 'Nova', 'Captain', 'Captain Rex', 'C++ (beta)'].map(voice);

// In `Rex:Nova: yes` the first call has used up the colon, and a name needs the start or a
// non-word character before it, so Nova isn't called.
test.each([
  ['hi Rex: ready Nova: indeed', 'Luna=hi Rex=ready Nova=indeed'],
  ['REX : hello', 'Rex=hello'],
  ['Rex:Nova: yes', 'Rex=Nova: yes'],
  ['Captain Rex: ahoy captain: aye', 'Captain Rex=ahoy Captain=aye'],
  ['Rexford: hi', 'Luna=Rexford: hi'],
  ['c++ (beta): it works', 'C++ (beta)=it works'],
  ['Rex:', 'Luna=Rex:'],
  ['  ', ''],
])('"%s" is read by %s', (text, expected) => {
  const read = parseMultiVoice(text, VOICES, voice('Luna'));
  expect(read.map(segment => `${segment.voiceName}=${segment.text}`).join(' ')).toBe(expected);
});

test('without a usual voice, nobody reads what comes before the first name', () => {
  const nobody = { voiceId: '', voiceName: '' };
  expect(parseMultiVoice('hi Rex: ready', VOICES, nobody)).toEqual([{ ...voice('Rex'), text: 'ready' }]);
  // A lone `Rex:` falls back to the usual voice, and here there is none.
  expect(parseMultiVoice('Rex:', VOICES, nobody)).toEqual([]);
});
