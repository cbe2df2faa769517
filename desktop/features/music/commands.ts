import type { Words } from '#shared/amountWords.ts';
import type { Call } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { msg } from '#shared/msg.ts';
import { hasReward, musicRequestSource, takesRedeems } from '#shared/music/rules.ts';
import { rolesOf } from '#shared/roles.ts';
import type { Settings } from '#shared/settings/index.ts';
import { toText } from '#shared/settings/rules.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Store } from '../../store/index.ts';
import { audienceRefusal } from './entryGates.ts';
import type { MusicEvents } from './events.ts';
import type { Settle } from './redemptions.ts';
import { askerOf } from './request.ts';

type Music = Settings['music'];

interface Deps {
  store: Pick<Store, 'settings'>;
  events: MusicEvents;
  settle: Settle;
  /** What the reward is called now. */
  noteTitle: (rewardId: unknown, title: string) => void;
  play(message: ShownMessage, query: string): Promise<void>;
  skip(message: ShownMessage): Promise<void>;
  revoke(message: ShownMessage): Promise<void>;
  viewerWords: Pick<Words, 't'>;
}

const same = (one: string, other: unknown) => {
  const wanted = one.trim().toLowerCase();
  return wanted !== '' && wanted === toText(other).trim().toLowerCase();
};

/** The redeem that stands for a song request. */
function isSongReward({ redeemMatch, redeemRewardId, redeemRewardTitle }: Music, message: ShownMessage) {
  if (redeemMatch === 'any') return true;
  if (redeemMatch === 'id') return redeemRewardId.trim() !== '' && redeemRewardId.trim() === message.rewardId;
  return same(redeemRewardTitle, message.rewardTitle);
}

/** Finds the requests and commands among all that is said and redeemed. What they start goes on by itself. */
export function createMusicCommands({
  store,
  events,
  settle,
  noteTitle,
  play,
  skip,
  revoke,
  viewerWords,
}: Deps) {
  function start(message: ShownMessage, query: string) {
    play(message, query).catch(error => {
      events.tellError(toText(message.user) || null, messageOf(error) || 'Song request failed');
      void settle(askerOf(message), 'failed');
    });
    return true;
  }

  /** The filters may have taken off what was `typed`: it is looked up all the same. */
  function handleRedeem(music: Music, message: ShownMessage, typed: string) {
    if (message.type !== 'reward' || message.platform !== 'twitch') return false;
    // The choice of chats is for commands: this one was paid for.
    if (!takesRedeems(music)) return false;
    if (!isSongReward(music, message)) return false;
    noteTitle(message.rewardId, toText(message.rewardTitle));
    if (typed) return start(message, typed);
    // Paid for nothing that could be looked up.
    void settle(askerOf(message), 'failed');
    return false;
  }

  function handleSkip(music: Music, message: ShownMessage) {
    if (music.skipRequiresMod && !rolesOf(message).moderator) events.emit('skipModOnly', message);
    else {
      skip(message).catch(error =>
        events.emit('skipFailed', message, { error: messageOf(error) || msg('Skip failed') }),
      );
    }
    return true;
  }

  function handleRevoke(message: ShownMessage) {
    revoke(message).catch(error =>
      events.emit('revokeFailed', message, { error: messageOf(error) || msg('Revoke failed') }),
    );
    return true;
  }

  /** The first of the `calls` is meant, and `typed` is all that a viewer wrote. True when the message ends here. */
  return function maybeHandle(message: ShownMessage, [call]: readonly Call[], typed: string): boolean {
    const { music } = store.settings;
    if (message.kind === 'event') return handleRedeem(music, message, typed);
    if (!call) return false;
    const { word: command, argument } = call;
    const isPlay = call.command.id === 'play';
    if (!music.enabled) {
      events.emit('requestsOff', message);
      return true;
    }

    // Whoever may not ask in chat may redeem it.
    if (isPlay && musicRequestSource(music) === 'redeem') {
      if (!hasReward(music)) {
        if (!message.isRedemptionEcho) events.emit('requestsOff', message);
        return true;
      }
      const reward = music.redeemRewardTitle || viewerWords.t('Song Request');
      // Who redeems a song often begins with the command, and Twitch repeats it as a line of chat.
      if (!message.isRedemptionEcho) events.emit('useRedeem', message, { command, reward });
      return true;
    }
    const roles = rolesOf(message);
    // On Twitch everybody counts as a follower.
    const follower = roles.follower || message.platform === 'twitch';
    const refusal = audienceRefusal(music.audience, { ...roles, follower });
    if (refusal) {
      events.emit(refusal, message, { command });
      return false;
    }
    if (isPlay) return start(message, argument.replace(/\s+/g, ' '));
    return call.command.id === 'skip' ? handleSkip(music, message) : handleRevoke(message);
  };
}
