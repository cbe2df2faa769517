interface Song {
  id: string;
  name: string;
  artists: string[];
  seconds: number;
  explicit: boolean;
  /** A title of another script, as people type it who don't have its letters. */
  inLatin: string;
}

const song = (
  id: string,
  name: string,
  artists: string,
  seconds: number,
  { explicit = false, inLatin = '' } = {},
): Song => ({ id, name, seconds, explicit, inLatin, artists: artists.split(', ') });

/** All that the stand-in knows. Tests change it, and every answer follows. */
export const createState = () => ({
  me: { id: 'streamer', display_name: 'The Streamer', product: 'premium' },
  songs: [
    song('shore', 'Northern Shore', 'The Lanterns', 215),
    song('shoreLive', 'Northern Shore - Live', 'The Lanterns', 170),
    song('shoreShort', 'Northern Shore (Single Edit)', 'The Lanterns', 175),
    song('heron', 'Paper Heron', 'Mira Olsen, Ito', 184),
    song('noche', 'Canción de la Noche', 'Río Claro', 201),
    song('static', 'Static Crown', 'Iron Vale', 242, { explicit: true }),
    song('morning', 'Slow Morning', 'Ito', 156),
    song('bereg', 'Северный берег', 'Фонари', 198, { inLatin: 'severny bereg' }),
  ],
  /** Releases that aren't licensed here, and the ones that are played for them. */
  playedAs: new Map<string, string>(),
  devices: [{ id: 'pc', name: 'Studio PC', type: 'Computer', is_active: true, is_restricted: false }],
  /** The apps that Spotify knows. */
  apps: new Set(['client']),
  /** Each key with the app that it was made for. */
  keys: new Map([['key', 'client']]),
  refreshKeys: new Map([['refresh', 'client']]),
  codes: new Map<string, { clientId: string; challenge: string; redirect: string }>(),
  /** The streamer presses Cancel. */
  declines: false,
  /** Seconds that whoever asks is told to wait; 0 answers. */
  limit: 0,
  /** The same for one kind of request, as "GET /search", whose allowance an own app has used up. */
  spent: new Map<string, number>(),
  /** An app that somebody made for themselves is told less: neither plans nor which release was asked for. */
  isOwnApp: true,
  /** Why the own app may not serve this account: its owner has no Premium, or didn't enter the account. */
  refusal: '',
});
export type State = ReturnType<typeof createState>;
export type { Song };
