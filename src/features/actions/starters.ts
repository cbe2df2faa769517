/*
 * Holds ready-made actions that a streamer can add, and the rules for offering them. Each starter
 * pairs the texts for the list with a `build` that makes the action through newAction.
 * suggestedActions picks the starters that fit the streamer, missingPart finds what still has to
 * be filled in, and inAnyChat widens chat triggers that would go unheard. The placeholder
 * constants tie the two ends together: `build` writes them and missingPart searches for them.
 */
import { msg, verbatim } from '#shared/msg.ts';
import type { Action, ActionStep, ActionTrigger } from '#shared/settings/actions.ts';
import type { Settings } from '#shared/settings/index.ts';
import { toText } from '#shared/settings/rules.ts';
import { viewerWords } from '../../i18n/index.ts';
import { newActionId } from './actions.ts';

/** No page plays the sound that "Play sound" sends. */
export const SILENT_STEP = msg('"Play sound" steps don\'t play audio in this version');

export interface Starter {
  id: string;
  name: string;
  summary: string;
  /** What the streamer has to put in first. Until then the action is off. */
  needs?: string;
  /** Only for those who use VRChat. */
  vr?: true;
  /**
   * A function, not a finished action, so that each call asks for new ids and takes the viewer
   * texts as they are at that moment. Adding the same starter twice therefore doesn't share one
   * object.
   */
  build: () => Action;
}

/**
 * missingPart recognises an unfinished action by this exact text. A starter that spells the link
 * out by hand would pass as complete.
 */
const PLACEHOLDER_INVITE = verbatim('https://discord.gg/your-invite');
const PLACEHOLDER_CHANNEL = verbatim('https://your-channel.link');
const CHANNEL = msg("your channel's link in its message");
const REWARD_NAME = msg('the name of your channel-point reward');
const INVITE = msg('your Discord invite link in its chat message');

type Trigger = Partial<ActionTrigger> & { type: string };
/**
 * Steps are written without an id, because newAction gives them theirs.
 */
type Step = Omit<ActionStep, 'id'> & { type: string };

/**
 * The order of the spreads matters. `params` stands before the trigger, so it is only a default
 * for triggers such as STREAM_STARTS that bring none; `id` stands after it, so a passed one can't
 * survive. The starters with `needs` pass OFF as the last argument, and the others rely on the
 * default of true.
 */
export const newAction = (
  name: string,
  queue: string,
  trigger: Trigger,
  steps: readonly Step[],
  enabled = true,
): Action => ({
  id: newActionId(),
  name,
  enabled,
  queue,
  triggers: [{ params: {}, ...trigger, id: newActionId() }],
  events: steps.map(step => ({ ...step, id: newActionId() })),
});
const OFF = false;
/** On whatever platform. */
const STREAM_STARTS: Trigger = { type: 'stream_session_start' };
const STREAM_ENDS: Trigger = { type: 'stream_session_end' };
const chat = (text: string): Step => ({ type: 'send_chat', platform: 'trigger', text });

export const STARTERS: readonly Starter[] = [
  {
    id: 'preset_discord',
    name: verbatim('!discord'),
    summary: msg('Posts your Discord invite when someone types !discord'),
    needs: INVITE,
    // The action's name is saved in plain English, while the sentence for the chat goes through
    // viewerWords. The invite is added outside the translated text, so no translation can change
    // it.
    build: () =>
      newAction(
        '!discord: post invite',
        'concurrent',
        { type: 'chat_command', params: { command: 'discord', platform: 'any' }, permission: 'everyone' },
        [chat(`${viewerWords.t('Join the Discord!')} ${PLACEHOLDER_INVITE}`)],
        OFF,
      ),
  },
  {
    id: 'preset_raid_shoutout',
    name: msg('Auto-shoutout on raid'),
    summary: msg('When someone raids you, shouts them out and thanks them in chat'),
    // The steps run from shoutout to thanks with a pause of 1000 ms between them. The braces are
    // tokens that a `twitch_raid` trigger fills in: for Ana with 12 viewers the line begins
    // "Thanks for the raid Ana with 12 viewers!".
    build: () =>
      newAction('Raid → Shoutout', 'default', { type: 'twitch_raid', params: { minViewers: 1 } }, [
        { type: 'twitch_shoutout', user: '{fromUserLogin}' },
        { type: 'delay', ms: 1000 },
        chat(viewerWords.t('Thanks for the raid {fromUser} with {raidViewers} viewers! Go follow them ♥')),
      ]),
  },
  {
    id: 'preset_stream_live_discord',
    name: msg('Stream → Discord post'),
    summary: msg('When you go live, posts in a Discord channel of yours'),
    needs: msg("your Discord webhook and your channel's link in the message"),
    build: () =>
      newAction(
        'Stream live → Discord',
        'default',
        STREAM_STARTS,
        [
          {
            type: 'discord_webhook',
            content: `${viewerWords.t("🔴 We're LIVE! Come hang:")} ${PLACEHOLDER_CHANNEL}`,
          },
        ],
        OFF,
      ),
  },
  {
    id: 'preset_first_chat_welcome',
    name: msg('First-time chatter welcome'),
    summary: msg('Welcomes someone the first time they chat'),
    // The two conditions leave in opposite ways. The first jumps to the end when it holds: a
    // moderator who doesn't subscribe gives "true false", which contains "true". The second jumps
    // when it fails, which is when `greeted` is already 'yes'. An ordinary viewer gives "false
    // false", passes both, is marked and then welcomed; their next message stops at the second
    // condition. Without the `set_var` step they would be welcomed again each time.
    build: () =>
      newAction(
        'Welcome first-time chatter',
        'default',
        { type: 'chat_contains', params: { contains: '' }, cooldownMs: 0 },
        [
          // The streamer, moderators and subscribers are no newcomers.
          {
            type: 'if',
            left: '{isModerator} {isSubscriber}',
            op: 'contains',
            right: 'true',
            thenJumpToId: '__end__',
          },
          { type: 'if', left: '{user.var.greeted}', op: 'neq', right: 'yes', elseJumpToId: '__end__' },
          { type: 'set_var', scope: 'user', name: 'greeted', value: 'yes' },
          chat(viewerWords.t('Welcome {user}! 🎉')),
        ],
      ),
  },
  {
    id: 'preset_obs_panic',
    name: msg('!brb: switch scene'),
    summary: msg('A mods-only command that switches OBS to your Be Right Back scene'),
    // The command is tied to Twitch chat. For a streamer without Twitch, inAnyChat can turn that
    // into 'any'.
    build: () =>
      newAction(
        '!brb → BRB scene',
        'concurrent',
        { type: 'chat_command', params: { command: 'brb', platform: 'twitch' }, permission: 'mods' },
        [{ type: 'obs_scene', scene: 'BRB' }],
      ),
  },
  {
    id: 'preset_reward_free_live',
    name: msg('Make a redeem free while live'),
    summary: msg(
      'Sets a channel-point reward\'s price to 1, the least that Twitch takes, when you go live. Add "Restore redeem cost on stream end" too, to put the price back afterwards.',
    ),
    needs: REWARD_NAME,
    // The blank title is what missingPart reports as the missing reward name.
    build: () =>
      newAction(
        'Stream live → Make a reward free',
        'default',
        STREAM_STARTS,
        [{ type: 'twitch_reward_update', rewardTitle: '', cost: '1' }],
        OFF,
      ),
  },
  {
    id: 'preset_reward_restore_offline',
    name: msg('Restore redeem cost on stream end'),
    summary: msg(
      "Puts a channel-point reward's price back when your stream ends. Set the number in it to your normal price.",
    ),
    needs: msg("the reward's name and its normal cost"),
    // The old price isn't looked up anywhere: 100 is what gets set until the streamer writes in
    // their own. Nothing ties this action to the one that lowers the price except the reward title
    // entered in both.
    build: () =>
      newAction(
        "Stream offline → Restore a reward's cost",
        'default',
        STREAM_ENDS,
        [{ type: 'twitch_reward_update', rewardTitle: '', cost: '100' }],
        OFF,
      ),
  },
  {
    id: 'preset_vrchat_live',
    name: msg('VRChat status: Live'),
    summary: msg("When you go live, set your VRChat status to 'Streaming live!'"),
    vr: true,
    build: () =>
      newAction('Stream live → VRChat status', 'default', STREAM_STARTS, [
        { type: 'vrchat_status', statusDescription: verbatim('Streaming live!'), availability: 'busy' },
      ]),
  },
  {
    id: 'preset_vrchat_offline',
    name: msg('VRChat status: Offline'),
    summary: msg('When your stream ends, reset your VRChat status'),
    vr: true,
    // Undoes the live starter by moving the availability from 'busy' back to 'active'. It sets a
    // fixed text and doesn't remember what stood there before.
    build: () =>
      newAction('Stream offline → VRChat status', 'default', STREAM_ENDS, [
        { type: 'vrchat_status', statusDescription: "Just chillin'", availability: 'active' },
      ]),
  },
  {
    id: 'preset_redeem_tts',
    name: msg('Read a redeem out loud, for anyone'),
    summary: msg(
      'Anyone who redeems the reward hears their message read out loud, even when chat reading is set to subs only',
    ),
    needs: msg('the name of your channel-point reward (it\'s set to "TTS Message")'),
    // Runs in its own 'tts' queue instead of 'default'. `{redeemInput}` is filled by the
    // `twitch_redeem` trigger, so the step has nothing to read under a trigger that lacks it.
    build: () =>
      newAction(
        'Redeem → TTS message',
        'tts',
        { type: 'twitch_redeem', params: { rewardTitle: 'TTS Message' }, permission: 'everyone' },
        [{ type: 'speak', text: '{redeemInput}', voice: '', readUsername: true }],
        OFF,
      ),
  },
];

type ActionSettings = Pick<Settings['actions'], 'vrchat'> & { items: readonly Action[] };

const hasStep = (action: Action, test: (type: string) => boolean) =>
  action.events.some(({ type }) => test(type));

/** A name is saved, or some action sets the status. */
const usesVrChat = ({ vrchat, items }: ActionSettings) =>
  Boolean(vrchat.username) || items.some(item => hasStep(item, type => type.startsWith('vrchat')));

/** These run on the streamer's own PC alone. */
const PC_STEPS = ['http', 'discord_webhook', 'discord_embed', 'play_sound'];

/** Those of use to this streamer. `web`: the page is open on the service's website. */
export function suggestedActions<Kind extends Pick<Starter, 'vr' | 'build'>>(
  starters: readonly Kind[],
  settings: ActionSettings,
  { web = false } = {},
): Kind[] {
  const withVr = usesVrChat(settings);
  // With `web` set, a starter is built just to look at its step types, and the result is thrown
  // away. The Discord post drops out because of its `discord_webhook` step, whereas !discord
  // stays, since it only sends a chat line. Without `web`, `build` isn't called at all.
  return starters.filter(
    ({ vr, build }) => (!vr || withVr) && !(web && hasStep(build(), type => PC_STEPS.includes(type))),
  );
}

/** What a starter still waits for, in English; empty when it can be switched on. */
export function missingPart({ events }: Action): string {
  // Returns the first gap in step order, so one that is filled in may reveal the next. The links
  // are searched for inside the text, so rewording the sentence around a placeholder doesn't hide
  // it.
  for (const { type, text, content, rewardTitle } of events) {
    if ([text, content].some(said => toText(said).includes(PLACEHOLDER_INVITE))) return INVITE;
    if (toText(content).includes(PLACEHOLDER_CHANNEL)) return CHANNEL;
    // A title of nothing but spaces counts as missing too.
    if (type === 'twitch_reward_update' && !toText(rewardTitle).trim()) return REWARD_NAME;
  }
  return '';
}

/** A command for the chat of a platform that the streamer doesn't have would never be heard. */
export const inAnyChat = (action: Action, connected: readonly string[]): Action => ({
  ...action,
  triggers: action.triggers.map(trigger => {
    // With 'twitch' in the trigger and only 'youtube' connected, the platform becomes 'any'. A
    // trigger without a platform is handed back as it is. 'any' itself takes the rewriting branch
    // unless it is listed as connected, and comes out with the same value. The action passed in is
    // never changed; the result is a copy.
    const { platform } = trigger.params;
    const isHeard = !platform || connected.includes(toText(platform));
    return isHeard ? trigger : { ...trigger, params: { ...trigger.params, platform: 'any' } };
  }),
});
