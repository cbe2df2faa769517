import { typedIn } from '#shared/chatCommands/calls.ts';
import type { Hub } from '../../hub/index.ts';
import type { Fire } from './firing.ts';
import { isFor, isMeant, patternFor, type Seen, seenFrom, triggerMatches } from './matching.ts';
import type { Patterns } from './patterns.ts';
import type { Happening } from './run.ts';
import type { Candidate, Saved } from './saved.ts';

interface Deps {
  saved: Pick<Saved, 'forLines' | 'forEvents'>;
  patterns: Pick<Patterns, 'matching'>;
  fire: Fire;
  /** The streamer's account has written it, and another bot answers through that. */
  mayBeBot: (message: Happening) => boolean;
  isFirst: Hub['isFirst'];
  /** Of every viewer's line. */
  noteLine: () => void;
  trace: (seen: Seen) => void;
}

/** Runs what chat lines and events set off. */
export function createMessageTriggers({ saved, patterns, fire, mayBeBot, isFirst, noteLine, trace }: Deps) {
  /** An action runs once for a message, by the first of its triggers that takes it. */
  function answer(seen: Seen, candidates: readonly Candidate[]) {
    trace(seen);
    const { message } = seen;
    const isSure = !seen.line || Boolean(message.sentTo) || !mayBeBot(message);
    for (const { action, triggers } of candidates) {
      const trigger = triggers.find(
        one => triggerMatches(one, seen) && isFor(one, message) && (isSure || isMeant(one, seen)),
      );
      if (trigger) fire({ action, trigger, message, reason: trigger.type, inChat: true });
    }
  }

  return (message: Happening) => {
    // What the app posts comes back through chat: an action must never answer itself.
    if (message.automatedEcho) return;
    const seen = seenFrom(message);
    if (seen.line && !message.simulated && isFirst(message, 'chat pace')) noteLine();
    if (!seen.line) return answer(seen, saved.forEvents());

    const candidates = saved.forLines();
    const sources = new Set(candidates.flatMap(({ triggers }) => triggers.map(one => patternFor(one, seen))));
    sources.delete('');
    if (sources.size === 0) return answer(seen, candidates);
    void patterns
      .matching([...sources], typedIn(message))
      .then(found => answer({ ...seen, patterns: found }, candidates));
  };
}
