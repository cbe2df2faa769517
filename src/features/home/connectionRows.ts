import { msg } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { isTipService, platformIds, platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import type { Live } from '../../live/index.tsx';
import { type PlatformFacts, standingOf } from '../platforms/index.ts';

/** How one platform stands, as Home tells it. */
export interface HomeConnectionRow {
  key: PlatformId;
  label: string;
  /** It is set up. */
  ready: boolean;
  /** The streamer has it switched on. */
  on: boolean;
  /** Its chat comes in now, or its tips. */
  live: boolean;
  /** The stream runs there. A chat can be open long before that. */
  onAir: boolean;
  /** The platform says so still, and nobody sends it anything more. */
  trails: boolean;
  /** What its sign-in lacks. Only where it has expired, the chat stops. */
  kind: '' | 'expired' | 'permission' | 'bot' | 'writing';
  /** Of the connection while its chat doesn't come in, and why it doesn't. */
  state: string;
  detail: string;
  /** Nobody there has that name. */
  rejected: boolean;
  /** The platform doesn't accept what was saved. */
  denied: boolean;
  /** The name that was saved. */
  name: string;
}

export type RowFacts = PlatformFacts & Pick<Live, 'liveState'>;

const ORDER: readonly PlatformId[] = [
  ...(['twitch', 'youtube', 'tiktok', 'kick', 'instagram', 'facebook', 'rumble', 'kofi'] as const),
];

const PROBLEMS = {
  expired: msg('login expired'),
  permission: msg('needs a new permission'),
  bot: msg('bot login expired'),
  writing: msg('login expired'),
  '': '',
};
/** In English. */
export const signInProblemText = (kind: HomeConnectionRow['kind']) => PROBLEMS[kind];

/** Their chat comes in without a sign-in, too. */
const READ_BY_ANYBODY: readonly PlatformId[] = ['kick', 'youtube'];

function kindOf(key: PlatformId, needsLogin: boolean, { twitchAuth }: RowFacts) {
  if (!needsLogin) return '';
  if (READ_BY_ANYBODY.includes(key)) return 'writing';
  // Twitch's chat goes on with whatever the sign-in still allows.
  if (key !== 'twitch' || twitchAuth.tokenInvalid) return 'expired';
  return twitchAuth.botRejected ? 'bot' : 'permission';
}

function stateOf({ state, reason, error }: ConnectionStatus) {
  // TikTok calls it an error while the streamer isn't live there.
  if (reason === 'offline') return 'waiting_for_live';
  // It tries again and again, and may never get there.
  return state === 'reconnecting' && error ? 'error' : state;
}

export const homeConnectionRows = (facts: RowFacts): HomeConnectionRow[] =>
  ORDER.map(key => {
    const { isSetUp: ready, isOn: on, trouble, name = '' } = standingOf(key, facts);
    const { statuses, rumble, liveState } = facts;
    const status = statuses[key];
    const state = (key === 'rumble' && rumble?.state) || (status ? stateOf(status) : 'idle');
    const live = ready && on && (isTipService(key) || state === 'connected');
    const isQuiet = ready && !live;
    return {
      key,
      label: platformLabel(key),
      ready,
      on,
      live,
      onAir: liveState?.platforms[key]?.live === true,
      trails: liveState?.platforms[key]?.trails === true,
      // Nobody misses what is switched off.
      kind: kindOf(key, on && trouble === 'login', facts),
      state: isQuiet ? state : '',
      detail: isQuiet ? status?.error || status?.reason || '' : '',
      rejected: isQuiet && status?.reason === 'not_found',
      denied: isQuiet && status?.reason === 'access_denied',
      name,
    };
  });

/** The platforms whose chat takes a line from an app. */
export const SENDABLE_PLATFORMS = platformIds({ kind: 'streaming', can: 'canSend' });

/** What Home makes of the rows. */
export function sortRows(rows: readonly HomeConnectionRow[]) {
  const streaming = rows.filter(({ key }) => !isTipService(key));
  const isRefused = ({ key, ready, on, denied }: HomeConnectionRow) =>
    key === 'rumble' && ready && on && denied;
  return {
    /** Their sign-in needs the streamer. */
    needy: rows.filter(({ kind }) => kind !== ''),
    /** Their chat has stopped over it. */
    broken: rows.filter(({ kind }) => kind === 'expired'),
    healthy: streaming.filter(({ live, kind }) => live && kind === ''),
    notSetUp: streaming.filter(({ ready }) => !ready),
    onAir: streaming.filter(({ onAir }) => onAir),
    readyChat: streaming.filter(row => row.ready && !row.rejected && !isRefused(row)),
    refused: streaming.filter(isRefused),
  };
}
