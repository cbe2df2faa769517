import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { NativeTts } from './alias.ts';
import { limitOf, lower } from './reading.ts';

const DAY_MS = 24 * 60 * 60_000;

const keyOf = (platform: string, user: string) => `${platform}:${user.trim()}`.toLowerCase();

interface Judged {
  platform: string;
  user: string;
  /** The line that the viewer wrote. */
  sender?: Partial<ShownMessage>;
  isPaid?: boolean;
}
export type Verdict = { allowed: true } | { allowed: false; reason: string };

const refused = (reason: string): Verdict => ({ allowed: false, reason });

/** Which viewers may speak at all, whatever the rules of their platform say. */
export function createVoiceGate() {
  const chats = new Map<string, number>();
  const spokenAt = new Map<string, number>();

  const chatCountFor = (platform: string, user: string) => chats.get(keyOf(platform, user)) ?? 0;

  /** Null when all is well, or nobody knows. */
  function followsTooShort({ platform, sender }: Judged, minDays: number): string | null {
    // Nobody can follow their own channel.
    if (!minDays || platform !== 'twitch' || rolesOf(sender ?? {}).broadcaster) return null;
    const followedAt = own(sender, 'followedAt');
    if (followedAt === 0) return 'not following';
    const days = (Date.now() - toNumber(followedAt)) / DAY_MS;
    return days < minDays ? `follow age < ${minDays}d` : null;
  }

  return {
    /** Every chat line, whether it will be read or not. */
    noteChat({ kind, platform, user }: ShownMessage) {
      if (kind === 'event' || !toText(user).trim()) return;
      const key = keyOf(platform, toText(user));
      chats.set(key, (chats.get(key) ?? 0) + 1);
    },

    check(judged: Judged, { users, voiceGate }: Pick<NativeTts, 'users' | 'voiceGate'>): Verdict {
      const { platform, user, sender } = judged;
      // Two names of one person: shown names may be written in another script.
      const names = [user, own(sender, 'userName')].map(lower).filter(Boolean);
      const isOn = (list: readonly string[]) => list.some(name => names.includes(name.toLowerCase()));

      if (isOn(users.denyList)) return refused('user denied');
      if (isOn(voiceGate.mutedUsers)) return refused('user muted');
      if (judged.isPaid) return { allowed: true };
      if (users.allowListMode && !isOn(users.allowList)) return refused('not on allowlist');

      const minimum = limitOf(voiceGate.minSessionChats);
      const count = chatCountFor(platform, user);
      if (count < minimum) return refused(`under min session chats (${count}/${minimum})`);

      const follow = followsTooShort(judged, limitOf(voiceGate.minFollowDays));
      if (follow) return refused(follow);

      const cooldownMs = limitOf(voiceGate.perUserCooldownSec) * 1000;
      const waitMs =
        (spokenAt.get(keyOf(platform, user)) ?? Number.NEGATIVE_INFINITY) + cooldownMs - Date.now();
      if (cooldownMs && waitMs > 0) return refused(`cooldown ${Math.ceil(waitMs / 1000)}s`);
      return { allowed: true };
    },

    noteSpoke: (platform: string, user: string) => void spokenAt.set(keyOf(platform, user), Date.now()),
    chatCountFor,
    reset() {
      chats.clear();
      spokenAt.clear();
    },
  };
}
export type VoiceGate = ReturnType<typeof createVoiceGate>;
