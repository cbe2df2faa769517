import { SCOPES } from '../../../desktop/connectors/kickAuth/index.ts';

export interface Person {
  id: number;
  name: string;
  /** Of their website page and chat address. */
  slug: string;
  picture: string;
  chatroomId: number;
}

interface Token {
  /** Null for the key of the app itself. */
  user: Person | null;
  scopes: string;
}

/** All that the stand-in knows. Tests change it, and every answer follows. */
export function createState() {
  const people = new Map<string, Person>();

  /** By name; whoever is new gets an account. */
  function personOf(name: string): Person {
    const slug = name.toLowerCase();
    const known = people.get(slug);
    if (known) return known;
    const id = 100 + people.size;
    const person = { id, name, slug, picture: `https://pictures.test/${slug}.png`, chatroomId: id + 1000 };
    people.set(slug, person);
    return person;
  }
  const me = personOf('Streamer');
  const scopes = SCOPES.join(' ');

  return {
    people,
    personOf,
    /** The channel that everything happens in. */
    me,
    followers: 100,
    /** What the followers list tells, newest last. */
    followerNames: [] as string[],
    /** Null while offline. */
    stream: null as { title: string; startedAt: string; viewers: number } | null,
    title: 'Hello world',
    tags: [] as string[],
    categories: [
      { id: 15, name: 'Just Chatting' },
      { id: 8, name: 'Fortnite' },
      { id: 29, name: 'Pac-Man' },
    ],
    category: 15,
    streamKey: 'sk_us-west-2_key',
    /** Where the chat runs: who comes with another key is turned away. */
    chat: {
      key: 'abcdef0123456789abcd',
      cluster: 'eu',
      /** True: Kick offers its own server alone, as its website uses it. */
      isMoved: false,
      region: 'eu-1',
      /** Which client each token was made for. */
      tokens: new Map<string, string>(),
    },
    banned: new Map<number, { minutes: number | null; reason: string }>(),
    /** The streamer's own Kick app. */
    app: { id: 'app', secret: 'app-secret' },
    /** The streamer clicks Cancel on the consent page. */
    declines: false,
    codes: new Map<string, { challenge: string; redirect: string }>(),
    keys: new Map<string, Token>([['key', { user: me, scopes }]]),
    refreshKeys: new Map<string, Token>([['refresh', { user: me, scopes }]]),
    subscriptions: [] as { id: string; event: string; broadcaster_user_id: number }[],
  };
}
export type State = ReturnType<typeof createState>;
