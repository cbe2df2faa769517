/*
 * Runs the moderation against a model with one fixed answer that refuses every request with a
 * schema. So each call to `moderate` also goes through the fallback, and `asked` shows which
 * requests were really sent.
 */
import { expect, it, test } from 'vitest';
import { autoMod } from '#shared/settings/sendaroBot/autoMod.ts';
import type { ModelRequest } from '../../../connectors/languageModel.ts';
import { createAiMod } from './index.ts';
import { buildSystemPrompt } from './prompt.ts';

const { ai } = autoMod.defaults;
/** A model that says one thing only. */
function saying(text: string) {
  const asked: ModelRequest[] = [];
  const { moderate, moderateBatch } = createAiMod({
    async createMessage({ params }) {
      asked.push(params);
      if (params.output_config) throw new Error('json_schema is not supported');
      return { content: [{ type: 'text', text }] };
    },
    t: sentence => sentence,
  });
  return { asked, moderate, moderateBatch };
}
/**
 * The reason holds braces, escaped quotes and outer spaces, so a reader that stops at the first
 * closing brace would break on it.
 */
const BAD = '{"violation": true, "category": "hate", "reason": " a {b} \\"c\\" "}';
const hate = { flagged: true, category: 'hate', reason: 'a {b} "c"' };

// Text around the JSON is passed over, the string "true" is no violation, and a violation with the
// category "none" comes out as harassment.
test.each([
  ['{"violation": false}\nNothing to flag: no violation.', { flagged: false }],
  [`\`\`\`json\n${BAD}\n\`\`\``, hate],
  [`It's 5" of harm: ${BAD} I am sure {really}.`, hate],
  ['{"violation": "true"}', { flagged: false }],
  ['{"violation": true, "category": "none"}', { flagged: true, category: 'harassment', reason: 'violation' }],
])('%j', async (answer, verdict) => {
  expect(await saying(answer).moderate('hi', ai)).toEqual(verdict);
});

it('never takes an answer that can’t be read for a clean line', async () => {
  for (const answer of ['', 'true', '{"violation": tr']) {
    await expect(saying(answer).moderate('hi', ai)).rejects.toThrow("couldn't be read");
    await expect(saying(answer).moderateBatch(['hi'], ai)).rejects.toThrow("couldn't be read");
  }
});

it('judges many lines in one request, and asks for a schema only once', async () => {
  const { asked, moderate, moderateBatch } = saying(`[{"violation": false}, ${BAD}]`);
  expect(await moderateBatch(['hi', ' you '], ai)).toEqual([{ flagged: false }, hate]);
  expect(asked).toHaveLength(1);
  // Lines are numbered from 1 and trimmed, and the prompt gives the count first.
  expect(asked[0]?.messages[0]?.content).toContain('1. [1] hi\n2. [2] you\n');
  expect(await moderateBatch([], ai)).toEqual([]);
  // The answer is a list here, so whether `moderate` can read it doesn't matter; only its requests
  // count. The first call asks with a schema and again without, the second only without. With the
  // batch before them, that makes false, true, false, false.
  for (let line = 0; line < 2; line++) await moderate('hi', ai).catch(() => {});
  expect(asked.map(({ output_config }) => Boolean(output_config))).toEqual([false, true, false, false]);
});

it('looks for the worst when every category is off', () => {
  const off = Object.fromEntries(Object.keys(ai.categories).map(name => [name, false]));
  const prompt = buildSystemPrompt({ ...ai, categories: off as typeof ai.categories });
  expect(prompt.match(/^- \w+/gm)).toEqual(['- harassment', '- hate', '- threats']);
});
