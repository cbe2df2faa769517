/*
 * Decides what becomes of a trigger that has matched: its action runs, or the trigger's own answer
 * to a running cooldown is given. The returned function asks first whether the action may run and
 * whether it already had this message, and only then claims the cooldown. A claim of 0 passes on
 * to dispatch; a longer wait leads to a chat reply, a history entry or silence. The boolean comes
 * back without waiting for the run or the reply.
 */
import { WAIT_REPLY } from '#shared/actions/waitReply.ts';
import type { Words } from '#shared/amountWords.ts';
import type { Action, ActionTrigger } from '#shared/settings/actions.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { chatsOf, type Hub, type PostChat } from '../../hub/index.ts';
import { namesSong } from '../../lib/namesSong.ts';
import { inChat } from '../../lib/viewersWords.ts';
import type { Cooldowns } from './cooldowns.ts';
import type { Dispatch } from './dispatch.ts';
import type { Expand } from './expand.ts';
import type { History } from './history.ts';
import type { Cause, Happening, Song } from './run.ts';
import { newRun } from './runner.ts';
import type { Saved } from './saved.ts';
import { metaFor } from './sendMeta.ts';

interface Deps {
  saved: Pick<Saved, 'mayRun'>;
  cooldowns: Cooldowns;
  dispatch: Dispatch;
  history: Pick<History, 'skipped'>;
  expand: Expand;
  postChat: PostChat;
  isFirst: Hub['isFirst'];
  nowPlaying: () => Promise<Song | null>;
  viewerWords: Pick<Words, 't'>;
}

export interface Firing {
  action: Action;
  trigger: ActionTrigger;
  message: Happening;
  /** The trigger's type, or what else the history names as the reason. */
  reason: string;
  /** There is a chat where the viewer can be told to wait. */
  inChat?: boolean;
}

/**
 * A text of mere blanks counts as empty for "contains", but a pattern of one blank does not for
 * "regex", as it still asks for something.
 */
const hearsAll = ({ type, params }: ActionTrigger) =>
  (type === 'chat_contains' && !toText(own(params, 'contains')).trim()) ||
  (type === 'chat_regex' && !toText(own(params, 'regex')));

const causeOf = (trigger: ActionTrigger, triggerType = trigger.type): Cause => ({
  triggerType,
  command: trigger.type === 'chat_command' ? toText(trigger.params.command).trim() || undefined : undefined,
  isUnasked: hearsAll(trigger),
});

/** Lets a trigger that has matched run its action, unless that has to rest. */
export function createFiring(deps: Deps) {
  const { saved, cooldowns, dispatch, history, expand, postChat, isFirst, nowPlaying, viewerWords } = deps;
  async function askToWait({ action, trigger, message }: Firing, wait: number) {
    const template = toText(trigger.cooldownReplyText).trim() || viewerWords.t(WAIT_REPLY);
    // The platform is checked first because mayReply marks the viewer as told. It also stands
    // before the await, so a second firing during the song lookup is already refused.
    if (!message.platform || !cooldowns.mayReply(action, message, wait)) return;
    // Rounded up, so 1200 ms is told as 2 seconds and nobody who waits that long comes too early.
    const secondsLeft = Math.max(1, Math.ceil(wait / 1000));
    const until = performance.now() + wait;
    // Its turn may come minutes later.
    const isPast = () => performance.now() > until || !saved.mayRun(action.id, 'trigger');
    const song = namesSong([template]) ? await nowPlaying() : null;
    const run = newRun({ action, triggerType: trigger.type, message, secondsLeft, song });
    const text = inChat(expand(template, run), template);
    for (const chat of chatsOf(message)) void postChat(chat, text, { ...metaFor(message, chat), isPast });
    history.skipped(action, message, causeOf(trigger), 'cooldown', { type: 'cooldown_reply', text });
  }

  /** Every trigger comes by here. False when the action is switched off, has to rest or has heard the same line. */
  return (firing: Firing): boolean => {
    const { action, trigger, message, reason, inChat = false } = firing;
    if (!saved.mayRun(action.id, 'trigger') || !isFirst(message, `action ${action.id}`)) return false;
    const cause = causeOf(trigger, reason);
    // Must stay behind the checks above: a result of 0 also starts the cooldown. With 30 seconds
    // for all and the last run 10 seconds ago, this gives about 20000.
    const wait = cooldowns.claimRun(action, trigger, message);
    if (wait === 0) {
      void dispatch(action.id, message, cause);
      return true;
    }
    // Any other value, or "reply" without a chat, refuses the firing and leaves no entry.
    const answer = toText(trigger.onCooldown).toLowerCase();
    if (answer === 'reply' && inChat) void askToWait(firing, wait);
    if (answer === 'drop') {
      const line = { type: 'cooldown_skip', text: 'skipped (cooldown)' };
      history.skipped(action, message, cause, 'cooldown', line);
    }
    return false;
  };
}
export type Fire = ReturnType<typeof createFiring>;
