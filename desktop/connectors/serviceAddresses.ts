import { SITE_HOST } from '#shared/site.ts';

/**
 * Where every outside service is reached. No address ends in a slash. What is known of them is from the end of 2026, or
 * from the month beside it.
 */
const REAL = {
  /** The Sendaro service: its API and its website. */
  sendaro: `https://${SITE_HOST}`,
  relay: 'https://relay.sendaro.app',
  /** Copies of the website's large downloads, close to everyone. */
  downloads: 'https://downloads.sendaro.app',
  twitchSignIn: 'https://id.twitch.tv/oauth2',
  twitchHelix: 'https://api.twitch.tv/helix',
  /** Tells of bits for Power-ups since April 2026; lead moderators are known since December 2025. */
  twitchEventSub: 'wss://eventsub.wss.twitch.tv/ws',
  twitchIrc: 'wss://irc-ws.chat.twitch.tv',
  /** Turns away programs that claim to be a whole Chrome (October 2026). */
  kickSite: 'https://kick.com',
  kickWeb: 'https://web.kick.com',
  /** Whoever asks for it alone still gets a key (November 2026). The cluster is Kick's choice. */
  kickPusher: 'wss://ws-{cluster}.pusher.com',
  /** Carries the chat of Kick's own website since October 2026. */
  kickRealtime: 'wss://realtime.{region}.platform.kick.com/connection/websocket',
  kickSignIn: 'https://id.kick.com',
  /** Its versions lie below. */
  kickApi: 'https://api.kick.com/public',
  youtubeSite: 'https://www.youtube.com',
  youtubeApi: 'https://www.googleapis.com/youtube/v3',
  /** Its gifts stand in field 34 (October 2026). */
  youtubeStream: 'https://youtube.googleapis.com:443',
  googleConsent: 'https://accounts.google.com/o/oauth2/v2/auth',
  /** Answers `/token` and `/revoke`. */
  googleToken: 'https://oauth2.googleapis.com',
  tiktokSite: 'https://www.tiktok.com',
  /** EulerStream lets a program join a TikTok LIVE: without a key 5 a minute, 30 an hour, 100 a day (October 2026). */
  tiktokSigning: 'https://tiktok.eulerstream.com',
  /** What its pages say of a live in their code, in every language, is likely (2026). */
  facebook: 'https://www.facebook.com',
  /** Its own pages' way to a live's comments is the only one left: the phone's refuses the app (February 2026). */
  instagram: 'https://www.instagram.com',
  /** Its Cloudflare turns programs away at times (September 2026). */
  rumble: 'https://rumble.com',
  /** Tells which Philips Hue bridges stand in the streamer's network. */
  hueDiscovery: 'https://discovery.meethue.com',
  discord: 'https://discord.com',
  vrchat: 'https://api.vrchat.cloud/api/1',
  streamlabs: 'wss://sockets.streamlabs.com',
  /** Tips are held for review there: `approved` tells how it went (March 2026). */
  streamelements: 'wss://astro.streamelements.com',
  /** Tells where its live socket is. It has no webhooks (August 2026). */
  tipeee: 'https://api.tipeeestream.com',
  /** A community's list of the bots that sit in Twitch's viewer lists. */
  twitchBots: 'https://api.twitchinsights.net',
  /** Another chat bot, whose commands can be taken over. */
  nightbot: 'https://api.nightbot.tv',
  /** The language model that the streamer's own key is for. */
  anthropic: 'https://api.anthropic.com',
  spotifySignIn: 'https://accounts.spotify.com',
  /** Apps that people make for themselves serve their owner, who needs Premium, and five others (December 2026). */
  spotifyApi: 'https://api.spotify.com/v1',
  /** Knows the genres of artists, for keys whose owners pay (December 2026). */
  lastFm: 'https://ws.audioscrobbler.com/2.0',
  translate: 'https://translate.googleapis.com',
  /** The same for whoever has a key. */
  googleTranslate: 'https://translation.googleapis.com/language/translate/v2',
  /** Speech. The streamer chooses the region where the address holds one. */
  azureSpeech: 'https://{region}.tts.speech.microsoft.com',
  pollySpeech: 'https://polly.{region}.amazonaws.com',
  googleSpeech: 'https://texttospeech.googleapis.com/v1',
  elevenLabs: 'https://api.elevenlabs.io',
  streamElementsSpeech: 'https://api.streamelements.com',
  edgeSpeech: 'wss://api.msedgeservices.com',
  edgeReadAloud: 'https://speech.platform.bing.com',
  /** Tells which version Edge is at. */
  edgeReleases: 'https://edgeupdates.microsoft.com',
  /** Storage for files, one part of it for each account. */
  r2: 'https://{account}.r2.cloudflarestorage.com',
  /** How often videos were watched, for their owner. */
  youtubeAnalytics: 'https://youtubeanalytics.googleapis.com/v2',
  instagramGraph: 'https://graph.facebook.com',
  /** Two video services that make a stream key themselves. */
  mux: 'https://api.mux.com',
  cloudflare: 'https://api.cloudflare.com',
  /** Where these two are reached unless the streamer's settings say otherwise. */
  ttsMonster: 'https://api.console.tts.monster',
  talkmodachi: 'https://talkmodachi.dylanpdx.io',
} as const;

export type ServiceName = keyof typeof REAL;
export type ServiceAddresses = Readonly<Record<ServiceName, string>>;

export const isStandIn = <Name extends ServiceName>(name: Name, addresses: Pick<ServiceAddresses, Name>) =>
  addresses[name] !== REAL[name];

interface Options {
  packaged: boolean;
  /** A JSON object from a service's name to a base address. */
  overrides: string;
  /** Single addresses that win over it; an empty one counts for nothing. */
  tipSockets?: Partial<ServiceAddresses>;
}

/** Points services at stand-ins. A packaged build never does: tokens travel to these addresses. */
export function createServiceAddresses({ packaged, overrides, tipSockets }: Options): ServiceAddresses {
  if (packaged) return REAL;
  const given: Record<string, unknown> = { ...JSON.parse(overrides || '{}') };
  for (const [name, address] of Object.entries(tipSockets ?? {})) if (address) given[name] = address;
  const addresses: Record<string, string> = { ...REAL };
  for (const [name, address] of Object.entries(given)) {
    if (!Object.hasOwn(REAL, name) || typeof address !== 'string') {
      throw new Error(`SENDARO_SERVICE_ADDRESSES: there is no service "${name}", or its address is no text`);
    }
    addresses[name] = new URL(address).href.replace(/\/+$/, '').replace('%7B', '{').replace('%7D', '}');
  }
  return addresses as ServiceAddresses;
}
