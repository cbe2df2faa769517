import { own, toText } from '#shared/settings/rules.ts';
import { entriesOf } from '../twitchAuth.ts';
import type { Ask } from './subscriptions.ts';

/** How Twitch's answers call a vote that isn't over, and how its notifications do. */
const GOING_ON = new Map([
  ['ACTIVE', 'progress'],
  ['LOCKED', 'lock'],
]);

/** The poll and the prediction that run. Twitch tells once how they end, also while nobody is connected. */
export function createOpenVotes() {
  /** By kind, what was heard last. */
  const open = new Map<string, { id: string; moment: string }>();

  return {
    note(type: string, event: unknown) {
      const [, kind = '', moment = ''] = type.split('.');
      const id = toText(own(event, 'id'));
      if (moment !== 'end') open.set(kind, { id, moment });
      else if (open.get(kind)?.id === id) open.delete(kind);
    },

    /** Tells what became of them meanwhile, in the words of a notification. */
    async catchUp(ask: Ask, userId: string, tell: (type: string, event: unknown) => void) {
      for (const [kind, { id }] of [...open]) {
        const query = new URLSearchParams({ broadcaster_id: userId, id });
        const [vote] = entriesOf(await ask(`/${kind}s?${query}`));
        const moment = GOING_ON.get(toText(own(vote, 'status'))) ?? 'end';
        const heard = open.get(kind);
        // Notifications go on arriving while Twitch answers.
        const isNews = moment !== 'progress' && moment !== heard?.moment && heard?.id === id;
        if (vote && isNews) tell(`channel.${kind}.${moment}`, vote);
      }
    },
  };
}
export type OpenVotes = ReturnType<typeof createOpenVotes>;
