import { msg } from '#shared/msg.ts';
import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import { withoutServerSecrets } from '#shared/relay/serverSecrets.ts';
import { type Members, toText } from '#shared/settings/rules.ts';
import { customServer, OLDER_KEY, type OutputKind, pointedTo, type StreamService } from './oneClick.ts';

/** Where OBS's own stream shall go: to the relay, where the streamer had set it, or wherever it goes now. */
export const WISHES = ['relay', 'own', 'any'] as const;
export type Wish = (typeof WISHES)[number];

/** OBS's own stream settings of one profile, stream key included. */
export interface Copy extends StreamService {
  /** "" in older copies, and where OBS names none. */
  profile: string;
  /** The key that OBS was given instead, which no other program knows; "" in older copies. */
  ourKey: string;
  /** Twitch's Enhanced Broadcasting was ticked. */
  isEnhanced: boolean;
  /** OBS may still go by that tick: it was open when it was taken away. */
  isHeeded: boolean;
}

/** What OBS tells of itself. */
export interface ObsNow extends StreamService, OutputKind {
  profile: string;
  otherProfiles: readonly string[];
  isStreaming: boolean;
  /** Enhanced Broadcasting is ticked. */
  isEnhanced: boolean;
}

/** All that decides what OBS is told next. */
export interface Feeding {
  wish: Wish;
  copies: readonly Copy[];
  /** As it told last; null where it never has. */
  obs: ObsNow | null;
  isConnected: boolean;
  isElsewhere: boolean;
  /**
   * OBS goes by Enhanced Broadcasting, whatever is ticked now: it reads that only when it opens a profile. Null while it
   * does as is ticked.
   */
  heeds: boolean | null;
  /** The program that answers is the streamer's own OBS; null until somebody has looked. */
  isProven: boolean | null;
  /** The relay could take the stream. */
  canRun: boolean;
  /** What OBS is told to send to. */
  server: string;
  /** Where people point it by hand, as the app once did too. */
  plainServer: string;
  /** Both, of every other copy of the app, such as the practice copy. */
  otherServers: readonly string[];
}

export type Step =
  /** OBS stays as it is. `note`: what the streamer should know. */
  | { type: 'rest'; isDone: boolean; note: string }
  /** `copies` are kept first: the key in them may stand nowhere else. */
  | { type: 'set'; service: StreamService; copies?: readonly Copy[] }
  | { type: 'keep'; copies: readonly Copy[] }
  /** Finds out whether the streamer's own OBS answers. */
  | { type: 'prove' }
  /** Ticks Enhanced Broadcasting, or takes the tick away. */
  | { type: 'tick'; isOn: boolean };

export const REOPEN = msg(
  "Close OBS and open it again, or it can't start the stream: Twitch's Enhanced Broadcasting was ticked in it.",
);
export const REOPEN_TO_GET_BACK = msg(
  'Close OBS and open it again. Until then it streams to Twitch without Enhanced Broadcasting, which is ticked in it again.',
);
/** What opens a door, in settings of any kind. */
const SECRETS = ['key', 'password', 'bearer_token'];
/** OBS keeps what it isn't told. */
const NOTHING_SET = { service: '', server: '', key: '' };
const NEVER_SET_UP: StreamService = { streamServiceType: 'rtmp_common', streamServiceSettings: {} };

const setting = (obs: StreamService | null, name: string) => toText(obs?.streamServiceSettings[name]);
/** One that nobody can know but this profile of OBS: signed in to a platform, it puts its own back in place of ours. */
const isKeyOf = (copy: Copy, key: string) => key !== '' && [copy.ourKey, setting(copy, 'key')].includes(key);

/** The same address on another PC leads to that one. */
const isOneOf = ({ obs, isElsewhere }: Feeding, servers: readonly string[]) =>
  !isElsewhere && servers.includes(setting(obs, 'server'));
export const isPointed = (feeding: Feeding) => isOneOf(feeding, [feeding.server, feeding.plainServer]);
export const isOnThisPc = (feeding: Feeding) => isPointed(feeding) || isOneOf(feeding, feeding.otherServers);

/** OBS is set to nothing of the streamer's own. Another server may have been picked there: no platform has our key. */
export function isOurs(feeding: Feeding) {
  const key = setting(feeding.obs, 'key');
  const isLent = key === OLDER_KEY || feeding.copies.some(({ ourKey }) => ourKey !== '' && ourKey === key);
  return isOnThisPc(feeding) || (feeding.obs?.streamServiceType === 'rtmp_common' && isLent);
}

/**
 * Of the open profile, or the newest. Two OBS may have one of the same name, and it may have been renamed or copied there
 * since: its key tells.
 */
export function ownCopy({ obs, copies }: Feeding) {
  if (!obs) return copies.at(-1);
  const ofProfile = copies.filter(({ profile }) => profile === obs.profile);
  const hasKey = (copy: Copy) => isKeyOf(copy, setting(obs, 'key'));
  return (
    ofProfile.find(hasKey) ??
    ofProfile[0] ??
    copies.find(hasKey) ??
    copies.find(({ profile }) => profile === '')
  );
}

/** Whoever doesn't may be any program that answers in OBS's place. */
export function knowsKey(feeding: Feeding) {
  const copy = ownCopy(feeding);
  return copy !== undefined && isKeyOf(copy, setting(feeding.obs, 'key'));
}

/** Whether OBS streams with Enhanced Broadcasting. */
export const isHeeded = ({ heeds, obs }: Feeding) => heeds ?? obs?.isEnhanced === true;

const rest = (note: string, isDone = false): Step => ({ type: 'rest', isDone, note });

function toRelay(feeding: Feeding, newKey: string): Step {
  const { obs, copies, server, isConnected, isElsewhere, isProven, canRun } = feeding;
  if (isElsewhere) return rest(STREAM_STAYS_THERE);
  if (!isConnected || !obs) {
    return rest(msg("Connect OBS (Tools → Actions → OBS) so the app can send OBS's stream to the relay."));
  }
  const before = ownCopy(feeding);
  const isLent = isOurs(feeding);
  const key = (isLent && setting(obs, 'key')) || newKey;
  // With Enhanced Broadcasting, Twitch itself names the server, and OBS would stream past this one.
  const service =
    isHeeded(feeding) || obs.isEnhanced
      ? customServer(server, key)
      : pointedTo(server, key, (isLent ? before : obs) ?? NEVER_SET_UP, obs);

  if (setting(obs, 'server') !== server || obs.streamServiceType !== service.streamServiceType) {
    if (canRun && !obs.isStreaming) {
      if (isLent) return { type: 'set', service };
      const { profile, streamServiceType, streamServiceSettings } = obs;
      const replaced = copies.find(one => one === before && one.profile === profile);
      if (replaced && isProven === null) return { type: 'prove' };
      const isEnhanced = before?.isEnhanced === true;
      const flags = { profile, ourKey: newKey, isEnhanced, isHeeded: isHeeded(feeding) && !obs.isEnhanced };
      // Of an OBS that isn't the one that answers, this may be all that is left.
      const others = isProven ? copies.filter(one => one !== replaced) : copies;
      return {
        type: 'set',
        service,
        copies: [...others, { ...flags, streamServiceType, streamServiceSettings }],
      };
    }
    // One that has an older address of ours moves on when it can.
    if (!isPointed(feeding)) {
      return rest(
        canRun
          ? msg('OBS is live. It will be switched to the relay after this stream ends.')
          : msg("Sendaro can't take your stream yet, so OBS keeps its own settings until then."),
      );
    }
  }
  if (obs.isEnhanced && !obs.isStreaming) return { type: 'tick', isOn: false };
  return rest(isHeeded(feeding) && !obs.isEnhanced ? REOPEN : '', true);
}

function toOwn(feeding: Feeding): Step {
  const { obs, copies, isConnected, isElsewhere, isProven } = feeding;
  // What is kept is of this PC's OBS.
  if (isElsewhere) return rest('', true);
  const restored = rest(obs?.isEnhanced && !isHeeded(feeding) ? REOPEN_TO_GET_BACK : '', true);
  if (copies.length === 0) return restored;
  if (!isConnected || !obs) return rest(msg("Connect OBS so the app can put OBS's stream settings back."));
  const copy = ownCopy(feeding);
  if (!copy) return restored;
  const isLent = isOurs(feeding);
  if (isLent && obs.isStreaming) {
    return rest(msg('OBS is live. Its stream settings go back after this stream ends.'));
  }
  if (isProven === null) return { type: 'prove' };

  // What the streamer has set since then stays. Of a copied profile, the other one is still to get it back.
  if (!isLent) {
    if (!isProven || obs.otherProfiles.includes(copy.profile)) return restored;
    return { type: 'keep', copies: copies.filter(one => one !== copy) };
  }
  if (copy.isEnhanced && !obs.isEnhanced) return { type: 'tick', isOn: true };
  const streamServiceSettings: Members = { ...NOTHING_SET, ...copy.streamServiceSettings };
  // Any program may answer in OBS's place. It keeps the keys that it has, and gets none.
  if (!isProven) {
    const server = withoutServerSecrets(setting(copy, 'server'));
    if (setting(obs, 'server') === server) return restored;
    streamServiceSettings.server = server;
    for (const name of SECRETS) {
      if (name in streamServiceSettings) streamServiceSettings[name] = setting(obs, name);
    }
  }
  return { type: 'set', service: { streamServiceType: copy.streamServiceType, streamServiceSettings } };
}

/**
 * What OBS is told next, so that its own stream goes where it shall. Never anything while it streams. `newKey`: for an OBS
 * that is pointed here now.
 */
export function nextStep(feeding: Feeding, newKey: string): Step {
  switch (feeding.wish) {
    case 'relay':
      return toRelay(feeding, newKey);
    case 'own':
      return toOwn(feeding);
    case 'any':
      return rest('', true);
  }
}
