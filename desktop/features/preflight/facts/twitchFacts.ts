import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { type HelixReward, rewardPath } from '../../../adapters/index.ts';
import type { Helix } from '../../../connectors/twitchAuth.ts';
import { inTime } from '../../../lib/inTime.ts';
import type { TwitchSignIns } from '../../../signIns/index.ts';
import type { Store } from '../../../store/index.ts';

const ANSWER_MS = 5000;

export interface TwitchDeps {
  store: Pick<Store, 'twitchAuth'>;
  twitch: {
    signIn: Pick<TwitchSignIns, 'clientId' | 'gap' | 'refreshTwitchScopeGap'>;
    helix: Helix;
    helixReward: HelixReward;
  };
}

const readReward = (reward: unknown) => ({
  id: toText(own(reward, 'id')),
  title: toText(own(reward, 'title')),
  cost: toNumber(own(reward, 'cost')) || 0,
  isEnabled: own(reward, 'is_enabled') !== false,
  isPaused: own(reward, 'is_paused') === true,
  asksForText: own(reward, 'is_user_input_required') === true,
  skipsQueue: own(reward, 'should_redemptions_skip_request_queue') === true,
  isCoolingDown: Boolean(own(reward, 'cooldown_expires_at')),
});
export type Reward = ReturnType<typeof readReward>;

export interface Rewards {
  all: readonly Reward[];
  /** Those that the app made: Twitch lets it change no others. */
  own: readonly Reward[];
}

/** What Twitch itself says of the streamer's sign-in, of what it sends, and of the channel's rewards. */
export async function askTwitch({ store, twitch }: TwitchDeps) {
  const { signIn, helix, helixReward } = twitch;
  const ask = async <T>(question: () => Promise<T>): Promise<T | null> =>
    inTime(ANSWER_MS, question(), 'late').catch(() => null);

  /** Null where Twitch doesn't tell. */
  async function sendsChat(token: string) {
    // It keeps dead ones for an hour, and lists them in pages.
    const path = '/eventsub/subscriptions?status=enabled';
    const { status, body } = await helix(signIn.clientId(), token, path, { timeoutMs: ANSWER_MS });
    if (status >= 400) return null;
    return itemsOf(own(body, 'data')).some(entry => own(entry, 'type') === 'channel.chat.message');
  }
  async function readRewards(userId: string): Promise<Rewards> {
    const list = async (query?: Record<string, string>) =>
      itemsOf(own(await helixReward('GET', rewardPath(userId, query)), 'data')).map(readReward);
    const [all, manageable] = await Promise.all([
      list(),
      list({ only_manageable_rewards: 'true' }).catch(() => []),
    ]);
    return { all, own: manageable };
  }

  // It may renew the key.
  await ask(signIn.refreshTwitchScopeGap);
  const { tokens, user, eventsEnabled } = store.twitchAuth;
  const token = tokens?.access_token;
  const { tokenInvalid, missingScopes } = signIn.gap();
  const [chat, rewards] = await Promise.all([
    token ? ask(() => sendsChat(token)) : null,
    token && user ? ask(() => readRewards(user.user_id)) : null,
  ]);
  return {
    isSignedIn: Boolean(token),
    isRefused: tokenInvalid,
    lacksPermission: missingScopes.length > 0,
    isOn: eventsEnabled,
    /** False: the sign-in works, and still no chat arrives. */
    sendsChat: chat,
    /** Null where Twitch doesn't tell them. */
    rewards,
  };
}
export type TwitchFacts = Awaited<ReturnType<typeof askTwitch>>;
