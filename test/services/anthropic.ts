import { own, toText } from '#shared/settings/rules.ts';
import { type Answer, startStandIn } from './standIn.ts';

const refused = (status: number, message: string): Answer => ({
  status,
  body: { type: 'error', error: { type: 'api_error', message } },
});

/** A language model with one idea of harm: certain words. The key is "key". */
export async function startAnthropic() {
  const server = await startStandIn();
  const state = {
    /** What it finds harmful, and as what. */
    harmful: new Map([['idiot', 'harassment']]),
    /** Models that can't be held to a schema. */
    withoutSchema: new Set<string>(),
    /** Said around every answer by a model that isn't held to one. */
    chatter: '',
  };

  function judge(line: string) {
    const word = [...state.harmful.keys()].find(harmful => line.includes(harmful));
    return word
      ? { violation: true, category: state.harmful.get(word), reason: `It says "${word}".` }
      : { violation: false };
  }

  server.answer('POST /v1/messages', ({ headers, body }) => {
    if (headers['x-api-key'] !== 'key') return refused(401, 'invalid x-api-key');
    const inSchema = own(body, 'output_config') !== undefined;
    if (inSchema && state.withoutSchema.has(toText(own(body, 'model')))) {
      return refused(400, 'output_config: this model has no structured output');
    }
    const [turn] = own(body, 'messages') as { content: string }[];
    const lines = [...turn!.content.matchAll(/^\d+\. \[\d+\] (.*)$/gm)].map(([, line]) => line!);
    const verdict = lines.length > 0 ? lines.map(judge) : judge(turn!.content);
    const text = `${inSchema ? '' : state.chatter}${JSON.stringify(verdict)}`;
    return { body: { type: 'message', role: 'assistant', content: [{ type: 'text', text }], usage: {} } };
  });

  return { ...server, state, services: { anthropic: server.address } };
}
export type Anthropic = Awaited<ReturnType<typeof startAnthropic>>;
