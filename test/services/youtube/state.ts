import { toText } from '#shared/settings/rules.ts';
import type { LiveChatItem } from '../../../desktop/connectors/youtube/items.ts';

export interface Message {
  /** Its place in the chat. The website and the Data API each make an id of their own from it. */
  number: number;
  author: string;
  text: string;
  at: number;
  /** As the website shows it, such as "$5.00". */
  paid?: string;
  /** They become a member with it. */
  joins?: boolean;
  /** They have been a member for so many months. */
  months?: number;
  /** They give so many memberships away. */
  gifts?: number;
  /** Somebody gave them a membership. */
  isGiven?: boolean;
  /** Bought instead of written; the text describes it. */
  sticker?: string;
  /** Paid with Jewels; the text is its name. With the number of an earlier one, that row goes on. */
  gift?: { jewels: number; combo?: number };
  deleted?: boolean;
}

export interface Broadcast {
  id: string;
  title: string;
  live: boolean;
  startedAt: number;
  /** Nobody but its owner can see it. */
  hidden: boolean;
  chatOn: boolean;
  /** It waits for a stream. */
  planned: boolean;
  /** When it is due. */
  plannedFor: number;
  privacy: string;
  autoStart: boolean;
  autoStop: boolean;
  /** The stream key that it shows; empty until it is bound to one. */
  streamId: string;
  viewers: number;
  /** All who ever watched it. */
  views: number;
  messages: Message[];
  /** For good without `seconds`. */
  bans: { id: string; channelId: string; seconds?: unknown }[];
}

export const CHANNEL = { id: 'UCabcdefghijklmnopqrstuv', title: 'Night Owl', handle: '@nightowl' };

/** So many of the last messages a chat shows when it is opened. */
export const PAST = 75;

export const viewerId = (name: string) =>
  name === CHANNEL.title ? CHANNEL.id : `UC${name.toLowerCase().padEnd(22, '0')}`;
export const apiId = ({ number }: Message, { id }: Broadcast) => `api-${id}-${number}`;
export const iso = (time: number) => new Date(time).toISOString();

/** How the Data API says no. */
export const refusal = (status: number, reason: string, message = reason) => ({
  status,
  body: { error: { code: status, message, errors: [{ reason, message }] } },
});

/** YouTube takes no title with these. */
export const isTitle = (title: string) => title !== '' && !/[<>]/.test(title);

/** A message as the Data API lists it. */
export const itemOf = (message: Message, broadcast: Broadcast): LiveChatItem => ({
  id: apiId(message, broadcast),
  snippet: {
    publishedAt: iso(message.at),
    ...(message.gift
      ? {
          type: 'giftEvent',
          giftDetails: {
            giftName: message.text,
            jewelsAmount: message.gift.jewels,
            giftUrl: 'https://pictures.test/gift.png',
            comboCount: message.gift.combo ?? 0,
          },
        }
      : message.sticker
        ? {
            type: 'superStickerEvent',
            superStickerDetails: {
              superStickerMetadata: { stickerId: message.sticker, altText: message.text },
            },
          }
        : { type: 'textMessageEvent', textMessageDetails: { messageText: message.text } }),
  },
  authorDetails: {
    channelId: viewerId(message.author),
    displayName: message.author,
    isChatOwner: message.author === CHANNEL.title,
  },
});

/** What the channel, its website, the Data API and Google's sign-in have in common. */
export function createState() {
  const state = {
    broadcasts: [] as Broadcast[],
    /** The channel has a broadcast of its own for whenever it streams, with a chat that nobody sees. */
    standing: false,
    /** The Data API refuses everything until the next day. */
    usedUp: false,
    /** Access tokens that the Data API takes. */
    tokens: new Set(['access-0']),
    /** Null once the streamer took it back. */
    refreshToken: 'refresh-0' as string | null,
    /** The streamer presses Cancel on the consent page. */
    declines: false,
    /** What they agree to there. */
    scope: 'openid https://www.googleapis.com/auth/youtube.force-ssl email profile',
    hasChannel: true,
    /** Stream keys on which a picture comes in. */
    receiving: [] as string[],
    /** How often a broadcast still refuses to go live. */
    notReady: 0,
    /** Auto-start does nothing. */
    sleeps: false,
    /** What apps make is kept private until YouTube has looked at them. */
    holdsApps: false,
    /** The chat stream can't be had. */
    streamsBroken: false,
  };
  let made = 0;
  const onAir = () => state.broadcasts.filter(({ live }) => live);
  const find = (id: unknown) => state.broadcasts.find(broadcast => broadcast.id === id);

  return {
    state,
    newId: (kind: string) => `${kind}-${++made}`,
    onAir,
    find,
    chatOf: (liveChatId: unknown) => find(toText(liveChatId).replace(/^chat-/, '')),
    goLive(more: Partial<Broadcast> = {}) {
      const broadcast: Broadcast = {
        id: `video-${String(state.broadcasts.length).padStart(5, '0')}`,
        title: 'Live',
        live: true,
        startedAt: Date.now(),
        plannedFor: Date.now(),
        hidden: false,
        planned: false,
        privacy: 'public',
        autoStart: true,
        autoStop: false,
        streamId: '',
        chatOn: true,
        viewers: 10,
        views: 100,
        messages: [],
        bans: [],
        ...more,
      };
      state.broadcasts.push(broadcast);
      return broadcast;
    },
    /** Somebody writes in the newest live chat. */
    say(author: string, text: string, more: Partial<Message> = {}, { messages } = onAir().at(-1)!) {
      const message: Message = { number: messages.length, author, text, at: Date.now(), ...more };
      messages.push(message);
      return message;
    },
  };
}
export type State = ReturnType<typeof createState>;
