import type { FacebookReaderStatus } from '#shared/contract/facebook.ts';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { RumbleStatus } from '#shared/contract/rumble.ts';
import { msg } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { isTipService } from '#shared/platforms/list.ts';
import type { Live } from '../../live/index.tsx';
import { unreadReason } from './useTroubles.ts';

/** Every platform that the app connects to, in the order of the list. */
export const PANEL_PLATFORMS: Readonly<Record<PlatformId, string>> = {
  twitch: msg('Twitch'),
  youtube: msg('YouTube'),
  tiktok: msg('TikTok LIVE'),
  kick: msg('Kick'),
  instagram: msg('Instagram Live'),
  facebook: msg('Facebook Live'),
  rumble: msg('Rumble Live'),
  kofi: msg('Ko-fi'),
};
export const PANEL_KEYS = Object.keys(PANEL_PLATFORMS) as PlatformId[];

type FromPage =
  'twitchAuth' | 'youtubeAuth' | 'kickAuth' | 'instagramAuth' | 'connections' | 'statuses' | 'kofi';

/** All that tells how the platforms stand. The readers' answers are null until the first has come. */
export interface Facts extends Pick<Live, FromPage> {
  facebook: FacebookReaderStatus | null;
  rumble: RumbleStatus | null;
  /** By platform: what went wrong last. */
  troubles: Readonly<Record<string, string>>;
  /** Null until it is known. */
  isAccountSignedIn: boolean | null;
}

/** The login has to be made anew, the name leads nowhere, the platform can't be read, or it can't reach this PC. */
type Trouble = 'login' | 'name' | 'broken' | 'unreached';

export interface Standing {
  isSetUp: boolean;
  /** Its chat and alerts come in. */
  isOn: boolean;
  trouble: Trouble | null;
  /** The name that the streamer typed, where one is all that the platform asks for. */
  name?: string;
}

const when = (holds: boolean, trouble: Trouble) => (holds ? trouble : null);

const hasUnknownName = ({ statuses }: Facts, platform: PlatformId, name: string) =>
  name !== '' && statuses[platform]?.state === 'error' && statuses[platform].reason === 'not_found';

const STANDINGS: Record<PlatformId, (facts: Facts) => Standing> = {
  twitch({ twitchAuth: { connected, eventsEnabled, tokenInvalid, botRejected, missingScopes } }) {
    const isRefused = tokenInvalid || botRejected || missingScopes.length > 0;
    return {
      isSetUp: connected,
      isOn: connected && eventsEnabled,
      trouble: when(connected && isRefused, 'login'),
    };
  },
  youtube: ({ youtubeAuth: { connected, authExpired }, connections: { youtube } }) => ({
    isSetUp: connected,
    isOn: connected && youtube.enabled,
    trouble: when(connected && authExpired, 'login'),
  }),
  tiktok(facts) {
    const { enabled, username } = facts.connections.tiktok;
    return {
      name: username,
      isSetUp: username !== '',
      isOn: enabled,
      trouble: when(hasUnknownName(facts, 'tiktok', username), 'name'),
    };
  },
  kick(facts) {
    const { enabled, channel } = facts.connections.kick;
    const { connected, authExpired } = facts.kickAuth;
    return {
      name: channel,
      isSetUp: channel !== '',
      isOn: enabled,
      trouble:
        when(connected && authExpired, 'login') ?? when(hasUnknownName(facts, 'kick', channel), 'name'),
    };
  },
  instagram({ instagramAuth: { connected }, connections: { instagram }, statuses }) {
    const isOn = connected && instagram.enabled;
    const isRefused = statuses.instagram?.reason === 'access_denied';
    return { isSetUp: connected, isOn, trouble: when(isOn && isRefused, 'login') };
  },
  facebook({ facebook: reader, connections: { facebook } }) {
    const isSetUp = reader?.signedIn === true;
    const isOn = isSetUp && facebook.enabled;
    return {
      isSetUp,
      isOn,
      trouble:
        when(facebook.enabled && reader?.state === 'login_wall', 'login') ??
        when(isOn && (reader.state === 'bad_target' || reader.state === 'not_found'), 'broken'),
    };
  },
  rumble({ rumble }) {
    const isSetUp = rumble?.linkSaved === true;
    const isOn = isSetUp && rumble.enabled;
    return { isSetUp, isOn, trouble: when(isOn && rumble.state === 'error', 'broken') };
  },
  kofi: ({ kofi: { tokenConfigured, enabled, reached }, isAccountSignedIn }) => ({
    isSetUp: tokenConfigured,
    isOn: enabled,
    trouble: when(tokenConfigured && enabled && !reached && isAccountSignedIn === false, 'unreached'),
  }),
};

export function standingOf(platform: PlatformId, facts: Facts): Standing {
  const standing = STANDINGS[platform](facts);
  const isUnread =
    standing.isSetUp && standing.isOn && unreadReason(facts.statuses[platform], facts.troubles[platform]);
  return { ...standing, trouble: standing.trouble ?? (isUnread ? 'broken' : null) };
}

/** The first platform that nothing but a new login brings back. */
export const needingLogin = (facts: Facts) =>
  PANEL_KEYS.find(platform => standingOf(platform, facts).trouble === 'login');

const TROUBLES: Record<Trouble, string> = {
  login: msg('Needs a new login'),
  name: msg('Name not found'),
  broken: msg('Not working'),
  unreached: msg("Tips can't get here yet"),
};

const chatWords = (platform: PlatformId, { isSetUp, isOn }: Standing) => {
  if (isTipService(platform))
    return !isSetUp ? msg('Tips not set up') : isOn ? msg('Tips on') : msg('Tips off');
  return !isSetUp ? msg('Chat not set up') : isOn ? msg('Chat on') : msg('Chat off');
};

/** One place that the simulcast sends to. */
type Sent = Pick<RelayDestinationStatus, 'state' | 'enabled'> &
  Partial<Pick<RelayDestinationStatus, 'error'>> & {
    /** The platform has the stream, and shows it to nobody. */
    isUnseen?: boolean;
    /** Viewers see it once the streamer has gone live on the platform's own site. */
    isPressedThere?: boolean;
  };

/** No further try mends a wrong key. */
const isRefused = ({ state, error }: Sent) =>
  state === 'failed' ||
  state === 'needs_setup' ||
  (state === 'reconnecting' && error?.kind === 'key_rejected');
const isAway = ({ state }: Sent) => state === 'reconnecting';

function streamWords(sent: readonly Sent[]) {
  const live = sent.filter(({ state, isUnseen }) => state === 'live' && !isUnseen);
  if (live.length > 0)
    return live.some(one => one.isPressedThere) ? msg('Gets your stream') : msg('Live now');
  if (sent.some(({ isUnseen }) => isUnseen)) return msg('Not live yet');
  if (sent.some(isRefused)) return msg('Stream not working');
  if (sent.some(isAway)) return msg('Reconnecting…');
  return sent.some(({ enabled }) => enabled) ? msg('Stream on') : msg('Stream off');
}

/** A few words for the list, one of chat and one of the stream; none for what isn't set up. */
export function statusWords(
  platform: PlatformId | null,
  standing: Standing | null,
  sent: readonly Sent[] = [],
): { words: readonly string[]; isTrouble: boolean } {
  if (standing?.trouble) return { words: [TROUBLES[standing.trouble]], isTrouble: true };
  const chat = platform && standing && (standing.isSetUp || sent.length > 0) && chatWords(platform, standing);
  return {
    words: [...(chat ? [chat] : []), ...(sent.length > 0 ? [streamWords(sent)] : [])],
    isTrouble: sent.some(one => isRefused(one) || isAway(one) || one.isUnseen === true),
  };
}

/** The first destination of each platform that the app has no chat with. */
export const streamOnly = (destinations: readonly RelayDestinationStatus[]) =>
  destinations.filter(
    ({ platform }, at) =>
      !Object.hasOwn(PANEL_PLATFORMS, platform) &&
      destinations.findIndex(other => other.platform === platform) === at,
  );
