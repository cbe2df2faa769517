/*
 * Sentences that aren't said must leave no double blank, and only a blank behind "。", "！" or "？"
 * goes: "OBS 32" keeps its own.
 */
import { expect, test } from 'vitest';
import { sentences } from './sentences.ts';

test('sentences stand apart as their language has it', () => {
  expect(sentences(['OBS stopped.', false, 'It came back!', '', 'Twice.'])).toBe(
    'OBS stopped. It came back! Twice.',
  );
  expect(sentences(['OBSが止まりました。', null, '戻りました！', 'OBS 32です。'])).toBe(
    'OBSが止まりました。戻りました！OBS 32です。',
  );
});
