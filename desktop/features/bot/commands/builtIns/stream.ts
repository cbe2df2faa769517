/*
 * Answers questions about the stream and carries out clips and shoutouts. Handlers return a
 * `value` for the command's template, or a finished sentence where there is nothing to fill in.
 * Those that only Twitch can answer are wrapped by `onTwitch`; errors thrown here are told in
 * chat.
 */
import type { Words } from '#shared/amountWords.ts';
import { msg } from '#shared/msg.ts';
import { own } from '#shared/settings/rules.ts';
import type { Stream } from '../../../../hub/index.ts';
import { humanizeDuration, loginKey } from '../../../../platforms/botRules/index.ts';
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
export function createStreamCommands({ askTwitch, stream, viewerWords: { t } }: Deps) {
  // The platform is checked on each call, before the handler runs, so the handler can rely on a
  // Twitch message. The refusal is translated only then, in the viewers' current language.
  const onTwitch =
    (refusal: string, handler: Handler): Handler =>
    call => {
      if (call.message.platform !== 'twitch') throw new Error(t(refusal));
      return handler(call);
    };

  return {
    clip: onTwitch(msg('clips are Twitch-only'), async ({ message }) => {
      const { url } = await askTwitch(message, twitch => twitch.createClip());
      return { value: url };
    }),

    shoutout({ called: command, message, argument, viewer }) {
      const value = viewer(argument)?.name;
      if (!value) throw new Error(t('usage: {command} <user>', { command }));
      if (message.platform === 'twitch') {
        // Twitch allows few of its own, and the one in chat counts.
        askTwitch(message, twitch => twitch.shoutout(value)).catch(() => {});
      }
      return { value };
    },

    uptime() {
      const now = stream();
      return now ? { value: humanizeDuration(Date.now() - now.startedAt, t) } : t('Stream is offline.');
    },

    followage: onTwitch(msg('followage is Twitch-only'), async ({ message, argument, user, viewer }) => {
      const named = viewer(argument);
      // The login is preferred to the display name, which may be written quite differently.
      const asked = loginKey(named?.name || message.userName || user);
      // Only a 404 means that there is no such user; other errors pass through unchanged.
      const follow = await askTwitch(message, twitch => twitch.getFollowAge(asked)).catch(error => {
        throw own(error, 'status') === 404 ? new Error(t('user not found: {user}', { user: asked })) : error;
      });
      return follow?.followed_at
        ? { value: humanizeDuration(Date.now() - Date.parse(follow.followed_at), t), about: named }
        : t("@{user} isn't following.", { user: named?.name ?? user });
    }),

    adtimer: onTwitch(msg('ad timer is Twitch-only'), async ({ message }) => {
      // An end of 0 marks a platform that is still live. Without a stream, or without this
      // platform in it, the comparison is false.
      const live = stream()?.platforms[message.platform]?.endedAt === 0;
      try {
        const schedule = await askTwitch(message, twitch => twitch.getAdSchedule());
        return describeAdSchedule(schedule, Date.now(), t, live);
      } catch (error) {
        // The cause is of use to the streamer alone, so it goes to the console while chat gets a
        // plain sentence.
        console.warn('[bot] !adtimer: ad schedule unavailable:', (error as Error).message);
        return t("I can't see the ad timer right now.");
      }
    }),
  } satisfies Record<string, Handler>;
}
