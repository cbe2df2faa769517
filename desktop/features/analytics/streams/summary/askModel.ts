/*
 * Turns the numbers of one stream into a paragraph and key facts by asking a language model, and
 * stores the answers in a JSON file. A question is looked up by its stream's key and answered from
 * the cache while the hash of its numbers still matches. Otherwise it joins a request already
 * running for that key or starts one. Just a finished, readable answer reaches the cache; a
 * failure rejects the promise that everyone asking for that stream shares.
 */
import { join } from 'node:path';
import type { BroadcastNarrative, KeyFact } from '#shared/contract/streamAnalytics.ts';
import { group, isObject, itemsOf, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { CreateMessage } from '../../../../connectors/languageModel.ts';
import { orElse } from '../../../../lib/guard.ts';
import type { Keeper } from '../../../../lib/keeper.ts';
import { cacheKey, type NarrativePayload, payloadHash } from './payload.ts';
import { promptOf, SCHEMA, SYSTEM } from './prompt.ts';

const MAX_TOKENS = 1200;
/**
 * The schema sets no limit on the number of facts, so longer lists are cut here, both in fresh
 * answers and in stored ones.
 */
const FACTS = 3;
export const DEFAULT_MODEL = 'claude-opus-4-7';
/** Models like to begin with a courtesy. */
const PREAMBLE = /^(?:here's|here is|sure|certainly|absolutely|of course)[,.:\s]+/i;

const readFact = group({ label: toText, value: toText, trend: toText });
const factsIn = (value: unknown): KeyFact[] => itemsOf(value).slice(0, FACTS).map(readFact);

interface Question {
  payload: NarrativePayload;
  apiKey: string;
  model: string;
  /** Writes anew what is known. */
  forceRefresh?: boolean;
}

/** Has summaries written by a language model, and keeps each until its stream's numbers change. */
export function createNarratives({
  keeper,
  folder,
  createMessage,
}: {
  keeper: Keeper;
  folder: string;
  createMessage: CreateMessage;
}) {
  const file = keeper.file({
    name: join(folder, 'claude-insights.json'),
    area: 'claude-insights',
    subject: 'streams',
    holds: 'object',
    // Reads `cache`, which is declared below because it is filled from this file's own load.
    // Calling this before that line has run would throw.
    content: () => Object.fromEntries(cache),
  });
  const cache: Map<string, unknown> = new Map(Object.entries(membersOf(file.load())));
  // Requests under way by stream key, so that two callers don't pay for the same summary twice.
  const pending = new Map<string, Promise<BroadcastNarrative>>();

  function saved(key: string, hash: string): BroadcastNarrative | null {
    const entry = cache.get(key);
    const narrative = toText(own(entry, 'narrative'));
    // Another hash means the stream's numbers have changed since. The old entry stays until a new
    // answer overwrites it.
    if (!narrative || own(entry, 'hash') !== hash) return null;
    return {
      narrative,
      keyFacts: factsIn(own(entry, 'keyFacts')),
      cached: true,
      model: toText(own(entry, 'model')),
      generatedAt: toNumber(own(entry, 'generatedAt')) || 0,
    };
  }

  async function write({ payload, apiKey, model }: Question) {
    const { content, usage } = await createMessage({
      feature: 'insights',
      byoKey: apiKey,
      params: {
        model,
        max_tokens: MAX_TOKENS,
        system: [{ type: 'text', text: SYSTEM, cache_control: { type: 'ephemeral' } }],
        messages: [{ role: 'user', content: promptOf(payload) }],
        output_config: { format: { type: 'json_schema', schema: SCHEMA } },
      },
    });
    // An answer is a list of blocks, and the first text block is taken to hold the JSON.
    const text = itemsOf(content).find(block => own(block, 'type') === 'text');
    const said = toText(own(text, 'text'));
    const answer = orElse(null, () => JSON.parse(said));
    if (!isObject(answer)) throw new Error(`Claude returned non-JSON: ${said.slice(0, 200)}`);
    // Trimmed first because the pattern looks at the very start: " Sure, 900 people came" becomes
    // "900 people came".
    const narrative = toText(answer.narrative).trim().replace(PREAMBLE, '').trim();
    if (!narrative) throw new Error('empty narrative');
    return { narrative, keyFacts: factsIn(answer.key_facts), model, generatedAt: Date.now(), usage };
  }

  return {
    /** Fails with what the model or the road to it said. */
    async generateNarrative(question: Question): Promise<BroadcastNarrative> {
      const key = cacheKey(question.payload);
      const hash = payloadHash(question.payload);
      // A forced refresh passes over the stored answer, yet still joins a request that is already
      // running.
      const known = question.forceRefresh ? null : saved(key, hash);
      const running = pending.get(key);
      if (known || running) return known ?? running!;
      // Nothing is awaited between the look into `pending` and its filling, so no second caller
      // can slip in. The key is removed after a failure too, or a retry would get the same
      // rejected promise back.
      const writing = write(question)
        .then(written => {
          cache.set(key, { hash, ...written });
          file.changed();
          return { ...written, cached: false };
        })
        .finally(() => pending.delete(key));
      pending.set(key, writing);
      return writing;
    },
  };
}
export type Narratives = ReturnType<typeof createNarratives>;
