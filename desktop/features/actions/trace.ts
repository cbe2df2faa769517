/*
 * Explains in the console what each action makes of a message, without running anything.
 * `createTrace` returns the function that takes each message; it asks `explain` for a line per
 * action, which joins a `verdict` for every trigger. The verdicts use `triggerMatches` and `isFor`
 * from the matching code.
 */
import type { Action, ActionTrigger } from '#shared/settings/actions.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { createSparing } from '../../lib/sparingWarn.ts';
import { isFor, type Seen, triggerMatches } from './matching.ts';

/**
 * Blanks may come before the "!", but a character must follow it at once: " !so" is a command, "!
 * so" is not.
 */
const COMMAND = /^\s*!\S/;

const named = (value: unknown, name: string) => `"${toText(own(value, name))}"`;

/** What a streamer looks at first when a trigger stays silent. */
function mismatch({ type, params }: ActionTrigger, { message }: Seen): string {
  switch (type) {
    case 'chat_command':
      return `no match with ${named(params, 'command')} on ${named(params, 'platform')} (${toText(own(params, 'matchMode')) || 'start'})`;
    case 'twitch_redeem':
      return `another reward: ${named(message, 'rewardTitle')} ${named(message, 'rewardId')}`;
    default:
      return 'no match';
  }
}

function verdict(trigger: ActionTrigger, seen: Seen): string {
  // Matching comes before permission, so "not for this viewer" also tells that the trigger itself
  // did match.
  if (!triggerMatches(trigger, seen)) return mismatch(trigger, seen);
  return isFor(trigger, seen.message) ? 'fires' : `not for this viewer (${trigger.permission || 'everyone'})`;
}

function explain(action: Action, seen: Seen): string {
  if (action.enabled === false) return 'switched off';
  const triggers = (itemsOf(action.triggers) as ActionTrigger[]).map(
    trigger => `${trigger.type} ${verdict(trigger, seen)}`,
  );
  const isEmpty = itemsOf(action.events).length === 0;
  return `${triggers.join(', ') || 'no triggers'}${isEmpty ? ' (it has no steps!)' : ''}`;
}

/** Tells the log why a command, or with `verbose` any event, runs the actions that it runs. */
export function createTrace(actions: () => readonly Action[], verbose: boolean) {
  const may = createSparing();

  return (seen: Seen) => {
    const { kind, platform, type = '', user, text } = seen.message;
    const isWanted = kind === 'event' ? verbose : COMMAND.test(toText(text));
    // `may` is asked last, so that messages nobody wants traced never reach the limiter.
    if (!isWanted || !may()) return;
    const lines = actions().map(action => `  ${action.name}: ${explain(action, seen)}`);
    const about = [platform, toText(user), type, toText(text)].filter(Boolean).join(' ');
    console.log(`[actions] ${about}: ${lines.length} actions checked\n${lines.join('\n')}`);
  };
}
