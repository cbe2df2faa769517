import { own, toText } from '#shared/settings/rules.ts';

/** What it says of a stream, from the numbers that it was given. */
function summarize(numbers: string) {
  const [, messages = 'no'] = /^Messages: (\d+)$/m.exec(numbers) ?? [];
  const fact = { label: 'Messages', value: messages, trend: 'neutral' };
  return { narrative: `Sure, chat wrote ${messages} messages.`, key_facts: Array(4).fill(fact) };
}

/** A language model with one idea of harm: certain words. Where it is asked for a story, it tells one. */
export function createModel() {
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

  return {
    state,
    /** Null when it can't be held to the schema that came along. */
    reply(question: unknown) {
      const schema = own(question, 'output_config');
      if (schema && state.withoutSchema.has(toText(own(question, 'model')))) return null;
      const [turn] = own(question, 'messages') as { content: string }[];
      const { content } = turn!;
      const lines = [...content.matchAll(/^\d+\. \[\d+\] (.*)$/gm)].map(([, line]) => line!);
      const verdict = () => (lines.length > 0 ? lines.map(judge) : judge(content));
      const answer = JSON.stringify(schema ?? '').includes('"narrative"') ? summarize(content) : verdict();
      const text = `${schema ? '' : state.chatter}${JSON.stringify(answer)}`;
      return { type: 'message', role: 'assistant', content: [{ type: 'text', text }], usage: {} };
    },
  };
}
