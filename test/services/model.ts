import { own, toText } from '#shared/settings/rules.ts';

/** What it says of a stream, from the numbers that it was given. */
function summarize(numbers: string) {
  const [, messages = 'no'] = /^Messages: (\d+)$/m.exec(numbers) ?? [];
  const fact = { label: 'Messages', value: messages, trend: 'neutral' };
  return { narrative: `Sure, chat wrote ${messages} messages.`, key_facts: Array(4).fill(fact) };
}

/** Whoever asks for the best times to post names the best hours of each platform first. */
function adviseTimes(numbers: string) {
  const platforms = [...numbers.matchAll(/^([A-Z]+):\n((?: {2}.*\n?)+)/gm)].map(([, name, lines]) => {
    const slots = [...lines!.matchAll(/^ {2}(\w+) (\d\d:00) → score=(\d+) conf=(\d+)% quality=(\w+)/gm)].map(
      ([, dayOfWeek, time, score, confidence, dataQuality]) => ({
        dayOfWeek,
        time,
        score: Number(score),
        confidence: Number(confidence),
        dataQuality,
        audienceActivity: 'very_high',
        competitionLevel: 'medium',
        reasoning: `${dayOfWeek} at ${time} is among the strongest hours of this platform.`,
        layerBreakdown: { algorithmPrior: `The usual strength of this hour is ${score}.` },
      }),
    );
    return {
      platform: name!.toLowerCase(),
      top3: slots.slice(0, 3),
      alternatives: slots.slice(3, 6).map(slot => ({ ...slot, tradeoff: 'Fewer people are there.' })),
      platformInsight: 'Evenings carry this channel.',
      dataConfidenceSummary: 'There are few posts to go by.',
      tagSuggestions: ['gaming', 'highlights'],
    };
  });
  return {
    platforms,
    crossPlatformStrategy: 'Begin with the longest video, and follow with the clips.',
    postingOrder: platforms.map(({ platform }, index) => ({
      platform,
      offsetHours: index * 2,
      rationale: 'so that each gets its own evening',
    })),
    summary: 'Post on a weekday evening.',
    dataQualityNote: 'This is a cold start.',
  };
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
      const tool = toText(own(own(question, 'tool_choice'), 'name'));
      if (tool) {
        const input = adviseTimes(content);
        return { type: 'message', role: 'assistant', content: [{ type: 'tool_use', name: tool, input }] };
      }
      const lines = [...content.matchAll(/^\d+\. \[\d+\] (.*)$/gm)].map(([, line]) => line!);
      const verdict = () => (lines.length > 0 ? lines.map(judge) : judge(content));
      const answer = JSON.stringify(schema ?? '').includes('"narrative"') ? summarize(content) : verdict();
      const text = `${schema ? '' : state.chatter}${JSON.stringify(answer)}`;
      return { type: 'message', role: 'assistant', content: [{ type: 'text', text }], usage: {} };
    },
  };
}
