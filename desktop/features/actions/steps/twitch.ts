/*
 * Builds the steps that act on the streamer's Twitch channel: moderation, chat modes, title and
 * category, clips, markers, polls and predictions. Each step is wrapped in orError with the label
 * for its errors, so the bodies simply await the Twitch call and log afterwards. Steps aimed at a
 * viewer go through onViewer, which first works out whom the field means and skips made-up viewers
 * and those of other platforms. Where Twitch answers with further names that failed, these are
 * reported one by one beside the success.
 */
import type { Words } from '#shared/amountWords.ts';
import { namedViewer } from '#shared/channelName.ts';
import { choicesOf } from '#shared/choicesOf.ts';
import { PLATFORM_IDS } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { cut, toText } from '#shared/settings/rules.ts';
import type { AskedTwitch, TwitchActions } from '../../../adapters/index.ts';
import type { PostChat } from '../../../hub/index.ts';
import type { Shown } from '../expand.ts';
import { metaFor } from '../sendMeta.ts';
import { type Call, orError, type Step, type Steps } from './step.ts';

interface Deps {
  twitch: TwitchActions;
  postChat: PostChat;
  viewerWords: Pick<Words, 't'>;
}

/**
 * Passed when filling in text that Twitch viewers will read: the title, and the questions and
 * options of polls and predictions.
 */
const ON_TWITCH: Shown = { chats: ['twitch'] };

/** Twitch goes by the login, which isn't always the name that viewers see. */
const LOGINS = new Map([
  ['{user}', '{userName}'],
  ['{fromUser}', '{fromUserLogin}'],
]);
/** Whoever set the action off. */
const SENDER = /\{\s*(?:user|userName|userId|uniqueId|fromUser|fromUserLogin)\s*\}/;

/** Anybody on another platform may have taken the name of somebody on Twitch. */
const isStranger = (named: string, platform: unknown) =>
  SENDER.test(named) && platform !== 'twitch' && PLATFORM_IDS.some(id => id === platform);

/** Acts on the viewer whom the field "user" names. */
const onViewer =
  (what: string, act: (login: string, call: Call) => Promise<unknown>, otherwise = ''): Step =>
  async call => {
    const { stored, expand, message, log, skipped } = call;
    const named = stored('user').trim() || otherwise;
    const name = expand(named).trim();
    // Somebody on Twitch may really be called so.
    if (name && message.simulated && !message.isNamed && SENDER.test(named)) {
      return skipped(`${what}: skipped (${name} was made up for a test)`);
    }
    // The viewer's own platform goes first, because the message's platform may be a part of the
    // app, such as the wheel.
    const home = toText(message.viewerPlatform ?? message.platform);
    // With "{user}" stored, a viewer from YouTube is skipped. A name typed into the field, or
    // "{arg1}", passes whatever the platform, since it doesn't stand for the sender.
    if (isStranger(named, home)) {
      return skipped(`${what}: skipped (${name} is a viewer on ${platformLabel(home)}, not on Twitch)`);
    }
    // Only a field that is exactly "{user}" or "{fromUser}" is swapped for its login token. For a
    // viewer shown as サム with the login sam_jp, "{user}" becomes "{userName}" and gives sam_jp. If
    // the login comes out empty, the shown name is used.
    const login = namedViewer(expand(LOGINS.get(named) ?? named).trim() || name);
    await act(login, call);
    log(`${what} ${login}`);
  };

/** The streamer's Twitch channel and its chat. */
export function createTwitchSteps({ twitch, postChat, viewerWords }: Deps): Steps {
  const act = (step: Step, asked?: AskedTwitch) => orError('twitch error', step, asked);
  // The four chat modes differ only in the name handed to Twitch; the log takes its wording from
  // the step's own type.
  const mode = (name: string) =>
    act(async ({ step, isOn, number, log }) => {
      const enabled = isOn('enabled');
      // Both limits are read for every mode, with 5 seconds and 0 minutes as fallbacks, and
      // setChatMode gets them together with the switch.
      const limits = { seconds: number('seconds', 5), minutes: number('minutes', 0) };
      await twitch.setChatMode(name, enabled, limits);
      log(`${step.type} ${enabled}`);
    });

  return {
    twitch_shoutout: orError(
      'shoutout error',
      onViewer('shoutout', login => twitch.shoutout(login), '{user}'),
      'shoutout',
    ),
    twitch_clear: act(async ({ log }) => {
      await twitch.clearChat();
      log('clear chat');
    }),
    twitch_slow: mode('slow_mode'),
    twitch_emote_only: mode('emote_mode'),
    twitch_followers_only: mode('follower_mode'),
    twitch_sub_only: mode('subscriber_mode'),
    twitch_timeout: act(
      onViewer('timeout', (login, { number, fill }) =>
        twitch.timeoutUser(login, number('seconds', 60), fill('reason')),
      ),
      'ban',
    ),
    twitch_ban: act(
      onViewer('ban', (login, { fill }) => twitch.banUser(login, fill('reason'))),
      'ban',
    ),

    twitch_set_title: orError('set title error', async ({ fill, log, failed, skipped }) => {
      const title = fill('title', ON_TWITCH).trim();
      if (!title) return skipped('set title: skipped (empty)');
      const { also } = await twitch.updateChannelInfo({ title });
      log(`title -> "${cut(title, 80)}"`);
      // The title is already changed at this point, so a failure here concerns only the name it
      // mentions.
      for (const { name, error } of also) failed(`set title on ${name} failed: ${error}`);
    }),
    twitch_set_category: orError('set category error', async ({ fill, log, failed, skipped }) => {
      const gameName = fill('gameName').trim();
      if (!gameName) return skipped('set category: skipped (empty)');
      const { also } = await twitch.updateChannelInfo({ gameName });
      log(`category -> "${gameName}"`);
      for (const { name, error } of also) failed(`set category on ${name} failed: ${error}`);
    }),
    twitch_clip: orError('clip error', async ({ stored, message, log, failed }) => {
      const { url } = await twitch.createClip();
      log(`clip created: ${url}`);
      // Only the text "false" keeps the link out of chat; any other value posts it.
      if (stored('announce') === 'false') return;
      // The clip exists by now, so a failed post is reported on its own and doesn't undo the line
      // about the clip. The key "words" stands after the spread so that it wins over one from
      // metaFor.
      const { ok, error } = await postChat('twitch', viewerWords.t('Clip: {url}', { url }), {
        ...metaFor(message, 'twitch'),
        words: 'ours',
      });
      if (!ok) failed(`clip link not posted in chat: ${toText(error)}`);
    }),
    twitch_marker: orError('marker error', async ({ fill, log }) => {
      await twitch.createMarker(fill('description'));
      log('marker created');
    }),

    twitch_poll_create: orError(
      'twitch poll error',
      async ({ fill, number, log, failed }) => {
        const choices = choicesOf(fill('options', ON_TWITCH));
        const durationSec = number('durationSec', 60);
        const title = fill('question', ON_TWITCH);
        const poll = await twitch.createPoll({ title, choices, durationSec });
        log(`twitch poll started (${choices.length} choices)`);
        // An answer without failedOn, or no answer, counts as no failures.
        for (const { name, error } of poll?.failedOn ?? []) failed(`twitch poll on ${name} failed: ${error}`);
      },
      'vote',
    ),
    twitch_prediction_create: orError(
      'prediction error',
      async ({ fill, number, log }) => {
        const outcomes = choicesOf(fill('options', ON_TWITCH));
        const windowSec = number('windowSec', 120);
        // Awaited before the log, so the line about the start appears only once Twitch has taken
        // the prediction.
        await twitch.createPrediction({ title: fill('question', ON_TWITCH), outcomes, windowSec });
        log(`prediction started (${outcomes.length} outcomes)`);
      },
      'vote',
    ),
  };
}
