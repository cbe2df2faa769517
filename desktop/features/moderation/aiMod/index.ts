/*
 * Sends chat lines to a language model and turns its answer into verdicts. A single line is asked
 * for with a JSON schema where the model takes one, and many lines go into one request without a
 * schema. Answers that can't be read and failed requests both end in a thrown error, so callers
 * must not treat a rejection as a verdict.
 */
import type { AiVerdict } from '#shared/contract/bot.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { CreateMessage, ModelRequest } from '../../../connectors/languageModel.ts';
import { type AiSettings, buildSystemPrompt, manyLines, OUTPUT_SCHEMA, oneLine } from './prompt.ts';
import { parseVerdict, parseVerdicts, readVerdict, UNNAMED } from './verdict.ts';

interface Deps {
  createMessage: CreateMessage;
  t: Translate;
}

/** How a service says that the model can't be held to a schema. */
const NO_SCHEMA = /\b400\b|output_config|json_schema|structured/i;
/**
 * Either sign is enough: a status of 400, or a message that matches.
 */
const refusesSchema = (error: unknown) =>
  own(error, 'status') === 400 || NO_SCHEMA.test((error as Error).message);

/** Has a language model judge chat lines. Whoever asks hears of every failure: silence would pass for "clean". */
export function createAiMod({ createMessage, t }: Deps) {
  // Goes by model name and lasts as long as this instance, so a refusal costs one extra request
  // per model, not one per line.
  const withoutSchema = new Set<string>();

  async function ask(
    ai: AiSettings,
    content: string,
    rest: Pick<ModelRequest, 'max_tokens' | 'output_config'>,
  ) {
    const answer = await createMessage({
      feature: 'automod',
      byoKey: ai.apiKey.trim(),
      params: {
        model: ai.model,
        system: buildSystemPrompt(ai),
        messages: [{ role: 'user', content }],
        ...rest,
      },
    });
    const block = itemsOf(own(answer, 'content')).find(one => own(one, 'type') === 'text');
    // Without a text block, the answer ends up as one that can't be read.
    return toText(own(block, 'text'));
  }

  async function askInSchema(ai: AiSettings, content: string) {
    const format = { type: 'json_schema' as const, schema: OUTPUT_SCHEMA };
    if (!withoutSchema.has(ai.model)) {
      try {
        return await ask(ai, content, { max_tokens: 512, output_config: { format } });
      } catch (error) {
        // Other errors, such as a lost connection, go straight to the caller and leave the model's
        // schema in use. The second request stands outside the `try`, so its failure is thrown
        // too.
        if (!refusesSchema(error)) throw error;
        withoutSchema.add(ai.model);
      }
    }
    return ask(ai, content, { max_tokens: 512 });
  }

  const unreadable = () =>
    new Error(t("The AI's answer couldn't be read. Try again, or with fewer messages."));

  return {
    async moderate(text: string, ai: AiSettings): Promise<AiVerdict> {
      const said = parseVerdict(await askInSchema(ai, oneLine(text.trim())));
      if (!said) throw unreadable();
      const verdict = readVerdict(said);
      // A flagged line must not leave here with the category "none", which would contradict the
      // verdict.
      return verdict.flagged && verdict.category === 'none' ? { ...verdict, category: UNNAMED } : verdict;
    },
    /** All in one request. What the model says nothing of is clean. */
    async moderateBatch(texts: readonly string[], ai: AiSettings): Promise<AiVerdict[]> {
      // An empty list costs no request.
      if (texts.length === 0) return [];
      const verdicts = parseVerdicts(await ask(ai, manyLines(texts), { max_tokens: 4096 }));
      if (!verdicts) throw unreadable();
      return verdicts.map(readVerdict);
    },
  };
}
export type AiMod = ReturnType<typeof createAiMod>;
