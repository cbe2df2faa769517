import type { ChatLine, ModerationRecord, PlatformEvent } from '#shared/records.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { createSeen } from '../../lib/seen.ts';
import type { EventSubConfig } from './connection.ts';
import { chatLineOf, eventOf, isChatLine, removalOf, wordsIdOf } from './events.ts';
import type { Lookups } from './lookups.ts';
import type { OpenVotes } from './openVotes.ts';
import type { Patience } from './patience.ts';

const LINES_MAX = 200;

interface Deps {
  config: EventSubConfig;
  lookups: Lookups;
  votes: OpenVotes;
  patience: Pick<Patience, 'wait'>;
}

/** What has arrived, and is handed on once all before it are. */
interface Arrival {
  /** Of a chat line. */
  line?: ChatLine;
  isReady: boolean;
  passOn(): void;
}

const isRemovedBy = ({ all, msgId, userId }: ModerationRecord, line: ChatLine) =>
  all || (msgId ? line.messageId === msgId : line.userId === userId);

/** Hands each notification on as the app's own record, until it is ended: from then on nothing leaves any more. */
export function createNotifications({ config, lookups, votes, patience }: Deps) {
  /** In the order of the chat: a line whose sender is still being looked up holds up the later ones. */
  let waiting: Arrival[] = [];
  /** Chat may note what it also sends as a line. */
  const lines = createSeen(LINES_MAX);
  /** Of what events show again: the `wordsId` by Twitch's own. */
  const shownAgain = new Map<string, string>();
  let ended = false;

  function passOnReady() {
    while (waiting[0]?.isReady) waiting.shift()!.passOn();
  }

  async function passOnLine(event: unknown) {
    const line: ChatLine = chatLineOf(event, { userId: config.userId, badgeUrl: lookups.badgeUrl });
    if (line.messageId && !lines.add(line.messageId)) return;
    const arrival: Arrival = {
      line,
      isReady: false,
      passOn: () => guard('twitch-events', 'onChat', () => config.onChat(line)),
    };
    waiting.push(arrival);
    line.timestamp = Date.now();
    Object.assign(line, await senderOf(line));
    arrival.isReady = true;
    passOnReady();
  }

  async function senderOf({ userId: id = '', sourceChannelId }: ChatLine) {
    // Nobody asks whether another streamer's viewers follow this one.
    const answers = [lookups.picture(id), sourceChannelId ? null : lookups.follow(id)] as const;
    const isKnown = answers.every(answer => !(answer instanceof Promise));
    const all = Promise.all(answers);
    const told = isKnown ? await all : await patience.wait(all);
    if (told) return { avatarUrl: told[0], ...told[1] };
    const { avatarUrl, ...follow } = lookups.soFar(id);
    return { avatarUrl, ...(!sourceChannelId && follow) };
  }

  function noteWords(event: unknown) {
    const id = wordsIdOf(event);
    if (id) shownAgain.set(toText(own(event, 'message_id')), id);
    if (shownAgain.size > LINES_MAX) shownAgain.delete(shownAgain.keys().next().value!);
  }

  /** A moderation bot can be faster than a lookup: the line must not appear after its own removal. */
  function passOnRemoval(removal: ModerationRecord) {
    // Events count in any case. Ahead of the removal, it takes their words and names off the screen.
    for (const { line, passOn } of waiting) if (!line) passOn();
    waiting = waiting.filter(({ line }) => line && !isRemovedBy(removal, line));
    const again = shownAgain.get(removal.msgId ?? '');
    for (const each of again ? [removal, { ...removal, msgId: again }] : [removal])
      guard('twitch-events', 'onChat', () => config.onChat(each));
    passOnReady();
  }

  const passOnEvent = (event: PlatformEvent) =>
    guard('twitch-events', 'onEvent', () => config.onEvent(event));

  function passOnInTurn(event: PlatformEvent) {
    waiting.push({ isReady: true, passOn: () => passOnEvent(event) });
    passOnReady();
  }

  function passOnVote(type: string, event: unknown) {
    const { onPoll } = config;
    if (!onPoll) return;
    votes.note(type, event);
    guard('twitch-events', 'onPoll', () => onPoll(type, event));
  }

  async function passOnOnline(event: PlatformEvent) {
    const channel = await lookups.channelInfo();
    if (!ended) passOnEvent({ ...event, ...channel });
  }

  return {
    passOnNotification(type: string, event: unknown) {
      if (ended) return;
      noteWords(event);
      if (/^channel\.(poll|prediction)\./.test(type)) passOnVote(type, event);
      else if (type.startsWith('channel.hype_train.')) {
        guard('twitch-events', 'onHype', () => config.onHype?.(type, event));
      } else if (isChatLine(type, event)) passOnLine(event);
      else {
        const removal = removalOf(type, event);
        const known = eventOf(type, event);
        if (type === 'channel.follow') lookups.noteFollow(toText(own(event, 'user_id')));
        if (removal) passOnRemoval(removal);
        else if (known?.type === 'stream_online') passOnOnline(known);
        else if (known) passOnInTurn(known);
      }
    },
    end() {
      ended = true;
      waiting = [];
    },
  };
}
export type Notifications = ReturnType<typeof createNotifications>;
