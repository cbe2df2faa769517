import type { Words } from '#shared/amountWords.ts';
import type { Stream } from '../../../../hub/index.ts';
import { humanizeDuration } from '../../../../platforms/botRules/index.ts';
import type { AskTwitch } from '../../askTwitch.ts';
import type { Handler } from '../call.ts';
import { describeAdSchedule } from './adSchedule.ts';

interface Deps {
  askTwitch: AskTwitch;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  viewerWords: Pick<Words, 't'>;
}

/** What viewers ask about the stream. */
export function createStreamCommands({ askTwitch, stream, viewerWords }: Deps) {
  const onTwitch =
    (what: string, handler: Handler): Handler =>
    call => {
      if (call.message.platform !== 'twitch') throw new Error(`${what} Twitch-only`);
      return handler(call);
    };

  return {
    clip: onTwitch('clips are', async ({ message }) => {
      const { url } = await askTwitch(message, twitch => twitch.createClip());
      return { value: url };
    }),

    shoutout({ called, message, argument, viewer }) {
      const value = viewer(argument)?.name;
      if (!value) throw new Error(`usage: ${called} <user>`);
      if (message.platform === 'twitch') {
        // Twitch allows few of its own, and the one in chat counts.
        askTwitch(message, twitch => twitch.shoutout(value)).catch(() => {});
      }
      return { value };
    },

    uptime() {
      const now = stream();
      return now
        ? { value: humanizeDuration(Date.now() - now.startedAt) }
        : viewerWords.t('Stream is offline.');
    },

    followage: onTwitch('followage is', async ({ message, argument, user, viewer }) => {
      const named = viewer(argument);
      const follow = await askTwitch(message, twitch =>
        twitch.getFollowAge(named?.name || String(message.userName || user)),
      );
      return follow?.followed_at
        ? { value: humanizeDuration(Date.now() - Date.parse(follow.followed_at)), about: named }
        : viewerWords.t("@{user} isn't following.", { user: named?.name ?? user });
    }),

    adtimer: onTwitch('ad timer is', async ({ message }) => {
      const live = stream()?.platforms[message.platform]?.endedAt === 0;
      try {
        const schedule = await askTwitch(message, twitch => twitch.getAdSchedule());
        return describeAdSchedule(schedule, Date.now(), live);
      } catch (error) {
        console.warn('[bot] !adtimer: ad schedule unavailable:', (error as Error).message);
        return "I can't see the ad timer right now.";
      }
    }),
  } satisfies Record<string, Handler>;
}
