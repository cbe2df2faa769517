import { OPTIONAL_SCOPES, SCOPES } from '../../../desktop/connectors/twitchAuth.ts';

export interface User {
  id: string;
  login: string;
  display_name: string;
  profile_image_url: string;
}

export interface Stream {
  title: string;
  game_name: string;
  viewer_count: number;
  started_at: string;
}

export interface Clip {
  id: string;
  url: string;
  title: string;
  creator_id: string;
  creator_name: string;
  created_at: string;
  view_count: number;
}

/** A past stream. */
export interface Video {
  id: string;
  title: string;
  created_at: string;
  published_at: string;
  /** "1h2m3s" */
  duration: string;
  view_count: number;
  url: string;
  /** By itself one that is there. */
  thumbnail_url?: string;
}

interface Reward {
  id: string;
  title: string;
  cost: number;
  is_enabled: boolean;
  is_paused: boolean;
  [field: string]: unknown;
}

/** What a viewer redeemed, as Twitch lists it. */
export interface Redemption {
  id: string;
  status: string;
  reward: Pick<Reward, 'id' | 'title' | 'cost'>;
  user_name: string;
  user_input: string;
  redeemed_at: string;
}

/** A running or ended poll or prediction, as Twitch answers it. */
export interface Vote {
  id: string;
  status: string;
  [field: string]: unknown;
}

/** All that the stand-in knows. Tests change it, and every answer follows. */
export function createState() {
  const users: User[] = [];
  let lastId = 100;

  /** By name or login; whoever is new gets an account. */
  function userOf(name: string): User {
    const login = name.toLowerCase();
    const known = users.find(user => user.login === login);
    if (known) return known;
    const id = String(lastId++);
    const user = { id, login, display_name: name, profile_image_url: `https://pictures.test/${login}.png` };
    users.push(user);
    return user;
  }
  const me = userOf('Streamer');

  return {
    users,
    userOf,
    /** The channel that everything happens in. */
    me,
    tokens: new Map([
      ['key', { user: me, clientId: 'client', scopes: [...SCOPES, ...OPTIONAL_SCOPES] as string[] }],
    ]),
    /** So many requests are taken; the rest is refused. */
    requestsLeft: 800,
    channel: {
      title: 'Hello world',
      game_id: '509658',
      game_name: 'Just Chatting',
      broadcaster_language: 'en',
      tags: [] as string[],
    },
    /** Null while offline. */
    stream: null as Stream | null,
    followers: new Set<User>(),
    /** Since when; long ago for all others. */
    followedAt: new Map<User, string>(),
    subscribers: 0,
    /** What viewers have cheered. */
    bits: new Map<User, number>(),
    /** The newest first. */
    videos: [] as Video[],
    /** Who is in the chat. */
    chatters: new Set<User>(),
    moderators: new Set<User>(),
    /** By user id, those who may not write. */
    banned: new Map<string, 'for good' | 'for a while'>(),
    clips: [] as Clip[],
    rewards: [] as Reward[],
    /** Made by another app, so that this one can't change them. */
    otherRewards: [] as Reward[],
    redemptions: [] as Redemption[],
    polls: [] as Vote[],
    predictions: [] as Vote[],
    /** Why posted lines are taken and then dropped; empty while they are shown. */
    drops: '',
    chatSettings: {
      slow_mode: false,
      emote_mode: false,
      follower_mode: false,
      subscriber_mode: false,
    } as Record<string, unknown>,
    games: [
      { id: '509658', name: 'Just Chatting', box_art_url: '' },
      { id: '27471', name: 'Minecraft', box_art_url: '' },
    ],
    badges: [
      { set_id: 'moderator', versions: [{ id: '1', image_url_2x: 'https://pictures.test/moderator.png' }] },
      { set_id: 'subscriber', versions: [{ id: '0', image_url_2x: 'https://pictures.test/anybody.png' }] },
    ],
    channelBadges: [
      { set_id: 'subscriber', versions: [{ id: '0', image_url_1x: 'https://pictures.test/subscriber.png' }] },
    ],
    /** A community's list of known bots. */
    bots: [['some_bot', 1000, 1]] as unknown[],
    /** The shared bot, whose key the relay hands out against a streamer's own. */
    bot: { login: 'sendarogg', token: 'bot-key' },
  };
}
export type State = ReturnType<typeof createState>;
