/*
 * Holds ready-made actions for Stream Deck keys, which the streamer can add and then edit. Each
 * entry pairs the words shown on the page with a build function that makes the real action through
 * newAction. The step is made inside build and not when the list loads, so two actions built from
 * one template don't share a step object. Helpers at either end adapt the result: one takes the
 * Twitch link out of an action, the other shortens a title for display.
 */
import { msg, verbatim } from '#shared/msg.ts';
import type { Action } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { viewerWords } from '../../i18n/index.ts';
import { newAction, SILENT_STEP } from '../actions/index.ts';

/**
 * What the page shows before anything is added, and the way to make the action. Only build makes
 * something that can be saved.
 */
interface Template {
  key: string;
  /** Only for those who use VRChat. */
  vr?: true;
  /**
   * Carries the "Stream Deck →" part in front, which shortTitle cuts off: "Stream Deck → Play
   * sound" becomes "Play sound".
   */
  title: string;
  summary: string;
  /** What it can't do yet. */
  note?: string;
  /** By it, the page knows that the streamer has it already. */
  name: string;
  /**
   * Gives a new action at each call, under the template's own name. Change that name, and actions
   * added under the old one no longer match.
   */
  build: () => Action;
}
/**
 * The type of one item in the list that newAction takes as its fourth argument, so the steps here
 * follow the actions feature without a type of their own.
 */
type Step = Parameters<typeof newAction>[3][number];

/** Runs on a key press alone. */
const template = (
  key: string,
  title: string,
  summary: string,
  name: string,
  step: () => Step,
  { queue = 'default', ...more }: { queue?: string; vr?: true; note?: string } = {},
): Template => ({
  key,
  title,
  summary,
  name,
  ...more,
  // The queue is taken out of the options above and goes into the action alone; vr and note stay
  // on the template for the page to read.
  build: () => newAction(name, queue, { type: 'manual' }, [step()]),
});

const TWITCH_LINK = verbatim(' https://twitch.tv/{channelLogin}');

/** Whoever isn't on Twitch has no page there to send others to. */
export const withoutTwitch = (action: Action): Action => ({
  ...action,
  events: action.events.map(step =>
    step.content ? { ...step, content: toText(step.content).replace(TWITCH_LINK, '') } : step,
  ),
});

/**
 * Returns a function, as template() wants a step it can make later. Each use below passes either
 * paused or enabled, as the text 'true' or 'false', and the step says nothing about the other one,
 * so pausing a reward doesn't also enable it. The title is a sample for the streamer to replace.
 */
const reward = (change: object) => (): Step => ({
  type: 'twitch_reward_update',
  rewardTitle: 'TTS Message',
  ...change,
});

/**
 * Speech goes to the 'tts' queue, sounds and scenes to 'concurrent', and the rest to 'default'.
 * The deck_ keys tell the entries apart and have to stay unique.
 */
export const TEMPLATES: readonly Template[] = [
  template(
    'deck_tts_phrase',
    msg('Stream Deck → Speak a phrase'),
    msg(
      'Speak a fixed phrase through whichever TTS engine is selected globally. Edit the text after creating.',
    ),
    'Deck: Speak phrase',
    () => ({ type: 'speak', text: viewerWords.t('Hello chat!'), engine: '', readUsername: false }),
    { queue: 'tts' },
  ),
  template(
    'deck_pause_redeem',
    msg('Stream Deck → Pause a channel-point redeem'),
    msg(
      'Pause an app-managed channel-point reward (Twitch hides it from the redemption menu). Edit the reward title to match yours.',
    ),
    'Deck: Pause redeem',
    reward({ paused: 'true' }),
  ),
  template(
    'deck_resume_redeem',
    msg('Stream Deck → Resume a channel-point redeem'),
    msg('Un-pause an app-managed channel-point reward.'),
    'Deck: Resume redeem',
    reward({ paused: 'false' }),
  ),
  template(
    'deck_disable_redeem',
    msg('Stream Deck → Disable a channel-point redeem'),
    msg('Fully hide an app-managed reward (stronger than pause: it disappears, not just greyed out).'),
    'Deck: Disable redeem',
    reward({ enabled: 'false' }),
  ),
  template(
    'deck_enable_redeem',
    msg('Stream Deck → Enable a channel-point redeem'),
    msg('Re-enable a previously disabled app-managed reward.'),
    'Deck: Enable redeem',
    reward({ enabled: 'true' }),
  ),
  template(
    'deck_shoutout_last_raider',
    msg('Stream Deck → Discord ping'),
    msg("Post a 'live now' message to Discord. Edit the webhook + content after creating."),
    'Deck: Discord ping',
    () => ({ type: 'discord_webhook', webhookId: '', content: viewerWords.t("We're live!") + TWITCH_LINK }),
  ),
  template(
    'deck_play_sound',
    msg('Stream Deck → Play sound'),
    msg('Trigger a sound on the overlay. Edit the URL/path to your sound file.'),
    'Deck: Play sound',
    () => ({ type: 'play_sound', src: '', volume: 1 }),
    { queue: 'concurrent', note: SILENT_STEP },
  ),
  template(
    'deck_vrchat_busy',
    msg('Stream Deck → VRChat busy'),
    msg('Set your VRChat availability dot to busy + custom status text.'),
    'Deck: VRChat busy',
    () => ({ type: 'vrchat_status', statusDescription: 'Streaming!', availability: 'busy' }),
    { vr: true },
  ),
  template(
    'deck_vrchat_joinme',
    msg('Stream Deck → VRChat join-me'),
    msg('Set VRChat to join-me for viewer hangouts after the stream.'),
    'Deck: VRChat join-me',
    () => ({ type: 'vrchat_status', statusDescription: verbatim('Come hang out!'), availability: 'join me' }),
    { vr: true },
  ),
  template(
    'deck_custom_scene',
    msg('Stream Deck → Play a custom scene'),
    msg('Play one of your scenes from Alerts → Scene Editor. Pick it after adding.'),
    'Deck: Play custom scene',
    () => ({ type: 'custom_scene_play', sceneId: '' }),
    { queue: 'concurrent' },
  ),
];

/** Without what stands before the arrow, in every language. */
export const shortTitle = (title: string) => title.replace(/^.*?→\s*/s, '');
