/*
 * Builds the whole list of gates for a made-up viewer first, each with its verdict and an
 * explanation, and then cuts it off after the first refusal. The verdicts come from the same
 * audience and limit checks in entryGates that real requests can be held against, fed with the
 * current counts. Nothing is counted or queued here.
 */
import type { PretendViewer } from '#shared/contract/music.ts';
import { musicRequestSource } from '#shared/music/rules.ts';
import type { Settings } from '#shared/settings/index.ts';
import { own } from '#shared/settings/rules.ts';
import { audienceRefusal, type Counts, LIMITS } from './entryGates.ts';

/**
 * A null `deniedBy` means that the gate lets the viewer through; otherwise it holds the kind of
 * refusal.
 */
type Gate = [label: string, deniedBy: string | null, detail: string];

/**
 * What the rules would say to a made-up viewer who asks in chat, up to the first one that refuses. It takes the
 * viewer's flags as they are, and asks nobody.
 */
export function dryRun(music: Settings['music'], counts: Counts, viewer: PretendViewer) {
  const { user, platform, isFollower, isSubscriber, isModerator } = viewer;
  const asker = { user, platform, viewer: '' };
  // The role matters for the streamer alone. A viewer with the role of a moderator but without the
  // isModerator flag is treated as no moderator.
  const isStreamer = viewer.role.toLowerCase() === 'broadcaster';
  const { enabled, cooldownMs, maxQueuePerUser, maxQueueOverall, maxPerStreamPerUser, maxPerStreamOverall } =
    music;
  const audience = music.audience || 'everyone';
  // A platform without an entry is closed, as nothing but true opens it.
  const isOpen = own(music.platforms, platform) === true;
  const source = musicRequestSource(music);
  const isChat = source === 'chat';
  // Kept because both the verdict and the seconds are needed. With a cooldown of 60000 ms and a
  // song accepted 45500 ms ago, 14500 ms are left, shown as 15s.
  const cooldown = LIMITS.cooldown(music, counts, asker);
  const freeCooldown = cooldownMs > 0 ? 'within window' : 'no cooldown configured';

  // In the order of LIMITS, so that the first refusal here is the one limitRefusal would find. The
  // last row can't refuse and is reached only when all before it pass.
  const limits: Gate[] = [
    [
      `Cooldown ${cooldownMs}ms`,
      cooldown?.kind ?? null,
      cooldown ? `${cooldown.vars.seconds}s remaining for ${user}` : freeCooldown,
    ],
    [
      `Per-user cap ${maxQueuePerUser || 'none'}`,
      LIMITS.ownWaiting(music, counts, asker)?.kind ?? null,
      `${user} has ${counts.waitingOf(asker)} queued`,
    ],
    [
      `Overall cap ${maxQueueOverall || 'none'}`,
      LIMITS.waiting(music, counts)?.kind ?? null,
      `queue has ${counts.waiting()} pending`,
    ],
    [
      `Per-user stream cap ${maxPerStreamPerUser || 'none'}`,
      LIMITS.ownStream(music, counts, asker)?.kind ?? null,
      `${user} had ${counts.streamOf(asker)} this stream`,
    ],
    [
      `Stream cap ${maxPerStreamOverall || 'none'}`,
      LIMITS.stream(music, counts)?.kind ?? null,
      `${counts.stream()} accepted this stream`,
    ],
    ['All gates passed', null, 'Real !play would now run search → queue on Spotify'],
  ];
  // Order decides the answer, as only the first refusal is reported. The streamer gets one passing
  // row in place of the limits, but is still stopped by a disabled module, a closed platform or a
  // source other than chat.
  const gates: Gate[] = [
    ['Music module enabled', enabled ? null : 'moduleOff', enabled ? '' : 'settings.music.enabled is false'],
    [
      `Platform allowed: ${platform}`,
      isOpen ? null : 'platformBlocked',
      `settings.music.platforms.${platform} = ${isOpen}`,
    ],
    [
      'Chat !play enabled (requestSource allows chat)',
      isChat ? null : 'playDisabled',
      isChat
        ? ''
        : `requestSource=${source}: !play in chat is disabled; viewers must use the channel-point redeem`,
    ],
    [
      `Audience: ${audience}`,
      audienceRefusal(audience, {
        broadcaster: isStreamer,
        moderator: isModerator,
        vip: false,
        subscriber: isSubscriber,
        follower: isFollower,
      }),
      `audience=${audience} · isFollower=${isFollower} · isSubscriber=${isSubscriber} · isModerator=${isModerator} · broadcaster=${isStreamer}`,
    ],
    ...(isStreamer
      ? [['Broadcaster bypass', null, 'Broadcaster skips cooldown / quotas / explicit gate'] satisfies Gate]
      : limits),
  ];

  // -1 when nobody refuses, which makes `gates[refusing]` undefined and `deniedBy` null below.
  const refusing = gates.findIndex(([, deniedBy]) => deniedBy);
  // The refusing gate itself stays in: a blocked platform is at index 1, so two steps are shown,
  // the second one failed.
  const asked = refusing < 0 ? gates : gates.slice(0, refusing + 1);
  return {
    allowed: refusing < 0,
    steps: asked.map(([label, deniedBy, detail]) => ({ label, pass: deniedBy === null, detail })),
    deniedBy: gates[refusing]?.[1] ?? null,
  };
}
