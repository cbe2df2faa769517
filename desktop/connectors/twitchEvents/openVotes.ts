import { membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { entriesOf } from '../twitchAuth.ts';
import type { Ask } from './subscriptions.ts';

/** How Twitch's answers call a vote that isn't over, and how its notifications do. */
const GOING_ON = new Map([
  ['ACTIVE', 'progress'],
  ['LOCKED', 'lock'],
]);

/** Twitch's answers tell the length of a vote, its notifications the end. */
function withEnd(kind: string, vote: unknown) {
  const [began, length, end] =
    kind === 'poll' ? ['started_at', 'duration', 'ends_at'] : ['created_at', 'prediction_window', 'locks_at'];
  const at = Date.parse(toText(own(vote, began))) + toNumber(own(vote, length)) * 1000;
  return { ...membersOf(vote), ...(at > 0 && { [end]: new Date(at).toISOString() }) };
}

/** The poll and the prediction that run. Twitch tells once how they end, also while nobody is connected. */
export function createOpenVotes() {
  /** By kind, what was heard last. */
  const open = new Map<string, { id: string; moment: string }>();
  const found = new Set<string>();

  return {
    note(type: string, event: unknown) {
      const [, kind = '', moment = ''] = type.split('.');
      const id = toText(own(event, 'id'));
      if (moment !== 'end') open.set(kind, { id, moment });
      else if (open.get(kind)?.id === id) open.delete(kind);
    },

    /**
     * Tells of those that began before the app did, once. They are no news, so a locked one comes as progress too, with
     * its status.
     */
    async find(ask: Ask, userId: string, tell: (type: string, event: unknown) => void) {
      for (const kind of ['poll', 'prediction'].filter(kind => !found.has(kind))) {
        const query = new URLSearchParams({ broadcaster_id: userId, first: '1' });
        const [vote] = entriesOf(await ask(`/${kind}s?${query}`));
        found.add(kind);
        const moment = GOING_ON.get(toText(own(vote, 'status')));
        if (!moment || open.has(kind)) continue;
        tell(`channel.${kind}.progress`, withEnd(kind, vote));
        open.set(kind, { id: toText(own(vote, 'id')), moment });
      }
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
