import { setTimeout as wait } from 'node:timers/promises';
import { getPlatform } from '#shared/platforms/list.ts';
import { chatsOf, type PostChat } from '../../../hub/index.ts';
import { inChat } from '../../../lib/viewersWords.ts';
import type { Store } from '../../../store/index.ts';
import { metaFor } from '../sendMeta.ts';
import { writtenByOthers } from './othersWords.ts';
import type { Steps } from './step.ts';

/** YouTube may take a line a minute: what comes next in the action, such as a scene, waits for no such turn. */
const TOLD_MS = 2000;

const SAME = new Set(['', 'trigger', 'same']);

interface Deps {
  store: Pick<Store, 'settings'>;
  postChat: PostChat;
  /** Every chat in which the bot can post right now. */
  chatTargets: () => readonly string[];
}

export const createChatSteps = ({ store, postChat, chatTargets }: Deps): Steps => ({
  async send_chat({ run, message, stored, fill, choice, log, failed, skipped }) {
    if (!run.isWanted()) return skipped('send_chat: skipped (the action was switched off)');
    const others: string[] = [];
    const filled = fill('text', (value, name) => {
      others.push(...writtenByOthers(name, value, store.settings.actions.items));
      return value;
    });
    const text = inChat(filled, stored('text'));
    if (!text) return;
    const { platform = '' } = message;
    const wanted = choice('platform');
    // A timer or a key was pressed in no chat.
    const isNamed = !SAME.has(wanted);
    const targets = isNamed ? [wanted] : getPlatform(platform) ? chatsOf(message) : chatTargets();
    if (targets.length === 0) {
      failed('send_chat failed: no chat to post in (switch on Sendaro Bot for Twitch, Kick or YouTube)');
    }
    // Chat may flood the one that the streamer switches off.
    const isPast = () => !run.isWanted();
    const told = targets.map(target =>
      Promise.race([
        postChat(target, text, { ...metaFor(message, target, others), yields: run.isUnasked, isPast }),
        wait(TOLD_MS, 'waits' as const, { ref: false }),
      ]),
    );
    for (const [index, answer] of (await Promise.all(told)).entries()) {
      const target = targets[index]!;
      if (answer === 'waits') {
        log(`chat[${target}] follows: ${text}`);
        continue;
      }
      const { ok, error = 'unknown', unsupported, filtered, crowdedOut, notOpen } = answer;
      // Where no app can post, and for words that stay off stream, nothing is broken. Nor where a chat is closed that
      // nobody has named, or has no room for what nobody asked.
      const isNo = unsupported || filtered || crowdedOut || (notOpen && !isNamed);
      if (ok) log(`chat[${target}] -> ${text}`);
      else (isNo ? skipped : failed)(`send_chat[${target}] failed: ${error}`);
    }
  },
});
