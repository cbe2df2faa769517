/*
 * Decides whether a viewer's line may be spoken, and gives the reason when not. Chat counts and
 * times of speaking are kept in memory under one key per person, while lists and limits come in
 * with each call. The check itself records nothing: noteChat and noteSpoke have to be called for
 * the counts and the cooldown to work.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { type PersonOf, viewerOf } from '../../platforms/index.ts';
import type { NativeTts } from './alias.ts';
import { limitOf } from './typedValues.ts';
import { createWriterKey, type Writer } from './writer.ts';

const DAY_MS = 24 * 60 * 60_000;

interface Judged extends Writer {
  isPaid?: boolean;
}
export type Verdict = { allowed: true } | { allowed: false; reason: string };

const refused = (reason: string): Verdict => ({ allowed: false, reason });

/** Which viewers may speak at all, whatever the rules of their platform say. */
export function createVoiceGate(personOf: PersonOf) {
  const chats = new Map<string, number>();
  const spokenAt = new Map<string, number>();
  const keyOf = createWriterKey(personOf);

  /** Null when all is well, or nobody knows. */
  function followsTooShort({ platform, sender }: Judged, minDays: number): string | null {
    // Nobody can follow their own channel.
    if (!minDays || platform !== 'twitch' || rolesOf(sender ?? {}).broadcaster) return null;
    const followedAt = own(sender, 'followedAt');
    // 0 stands for a viewer known not to follow, which is different from a missing date.
    if (followedAt === 0) return 'not following';
    const days = (Date.now() - toNumber(followedAt)) / DAY_MS;
    // Part days count: with a minimum of 2, a follow of 36 hours is 1.5 days and is refused.
    // Should the date be no number, the comparison is false and the viewer passes.
    return days < minDays ? `follow age < ${minDays}d` : null;
  }

  /** Null for who may be heard. */
  function whyMuted(
    { platform, user, sender }: Judged,
    { users, voiceGate }: Pick<NativeTts, 'users' | 'voiceGate'>,
  ) {
    // Platform and user come after the sender's fields, so the judged values win.
    const isOn = (list: readonly string[]) => viewerList(list)({ ...sender, platform, user });
    if (isOn(users.denyList)) return 'user denied';
    return isOn(voiceGate.mutedUsers) ? 'user muted' : null;
  }

  return {
    whyMuted,
    /** Every chat line, whether it will be read or not. */
    noteChat(message: ShownMessage) {
      const viewer = personOf(viewerOf(message));
      // Events don't count as chatting, nor do lines without a viewer key.
      if (message.kind !== 'event' && viewer) chats.set(viewer, (chats.get(viewer) ?? 0) + 1);
    },

    check(judged: Judged, nativeTts: Pick<NativeTts, 'users' | 'voiceGate'>): Verdict {
      const { platform, user, sender } = judged;
      const { users, voiceGate } = nativeTts;
      const muted = whyMuted(judged, nativeTts);
      if (muted) return refused(muted);
      // Paid lines skip the allowlist, chat count, follow age and cooldown, but not the deny list
      // or a mute, which are checked above.
      if (judged.isPaid) return { allowed: true };
      const isAllowed = viewerList(users.allowList)({ ...sender, platform, user });
      if (users.allowListMode && !isAllowed) return refused('not on allowlist');

      const minimum = limitOf(voiceGate.minSessionChats);
      const count = chats.get(keyOf(judged)) ?? 0;
      if (count < minimum) return refused(`under min session chats (${count}/${minimum})`);

      const follow = followsTooShort(judged, limitOf(voiceGate.minFollowDays));
      if (follow) return refused(follow);

      const cooldownMs = limitOf(voiceGate.perUserCooldownSec) * 1000;
      // Who hasn't spoken yet gets a wait of minus infinity and passes. With a cooldown of 30 s
      // and a last clip 12.4 s ago, 17.6 s remain, shown as 18s.
      const waitMs =
        (spokenAt.get(keyOf(judged)) ?? Number.NEGATIVE_INFINITY) + cooldownMs - performance.now();
      if (cooldownMs && waitMs > 0) return refused(`cooldown ${Math.ceil(waitMs / 1000)}s`);
      return { allowed: true };
    },

    noteSpoke: (writer: Writer) => void spokenAt.set(keyOf(writer), performance.now()),
    // Forgets counts and cooldowns only; mutes live in the settings and stay.
    reset() {
      chats.clear();
      spokenAt.clear();
    },
  };
}
export type VoiceGate = ReturnType<typeof createVoiceGate>;
