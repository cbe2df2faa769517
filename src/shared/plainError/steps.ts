import { msg } from '../msg.ts';

/** What a step of an action, or the service behind it, says of a failure. */
export const STEP_RULES: readonly { text: RegExp; say: string }[] = [
  {
    text: /^OBS (?:is )?not connected$/,
    say: msg("OBS isn't connected. Connect it under Services on the Actions page."),
  },
  {
    text: /^starting the stream from actions is turned off$/,
    say: msg(
      "Actions aren't allowed to start your stream. Change that under Services, OBS, on the Actions page.",
    ),
  },
  {
    text: /^stopping the stream from actions is turned off$/,
    say: msg(
      "Actions aren't allowed to end your stream. Change that under Services, OBS, on the Actions page.",
    ),
  },
  { text: /^OBS error code 500$/, say: msg("That's already running in OBS.") },
  { text: /^OBS error code 501$/, say: msg("That isn't running in OBS. Start it there first.") },
  {
    text: /^No scene items were found/,
    say: msg('OBS has no such source in that scene. Open the step and pick both again.'),
  },
  {
    text: /^No source was found by the name|^The specified source is not an? (?:input|scene)\.$/,
    say: msg('OBS has nothing by that name. Open the step and pick it again.'),
  },
  {
    text: /^Replay buffer is not available/,
    say: msg('Turn on the replay buffer in OBS first, under Settings → Output.'),
  },
  {
    text: /^No filter was found/,
    say: msg('That source has no such filter in OBS. Open the step and pick it again.'),
  },
  {
    text: /^No vertical scene called |^No source called .+ in the vertical scene$/s,
    say: msg('The vertical canvas has nothing by that name. Open the step and pick it again.'),
  },
  {
    text: /^The specified input does not support audio/,
    say: msg('That source has no sound. Open the step and pick another one.'),
  },
  {
    text: /^Unable to find a property by that name/,
    say: msg("That source isn't a browser source. Open the step and pick another one."),
  },
  {
    text: /^The field value of .+ must not be empty|^Your request must contain at least one|^custom_scene_play: missing|: \w+ "" not found$/,
    say: msg('Something is left empty in this step. Open it and fill that in.'),
  },
  {
    text: /^empty login$/,
    say: msg('This step has nobody to act on: no viewer started the action, or no name was given.'),
  },
  {
    text: /^http: no key is known for this website$/,
    say: msg(
      'This step lacks its key: it was saved for another website, or on another PC. Open the step and type the key again.',
    ),
  },
  {
    text: /^http: viewers can choose who gets the key$/,
    say: msg(
      'Viewers can change where this step sends its key, so it was not sent. Let only moderators start the action that sets the address.',
    ),
  },
  {
    text: /\bERR_INVALID_URL$/,
    say: msg("That isn't a web address. Open the step and copy the address again, with its https://."),
  },
  {
    text: /^no chat to post in /,
    say: msg('There is no chat to post in. Turn one on under Sendaro Bot, General.'),
  },
  {
    text: /" is per viewer, but no viewer started this action$/,
    say: msg('This variable has a value for each viewer, but no viewer started this action.'),
  },
  {
    text: /^a chat poll is already running$/,
    say: msg('Another chat poll is still running.'),
  },
  {
    text: /^(?:need at least 2 options|polls need 2-5 choices|predictions need 2-10 outcomes)$/,
    say: msg('It needs at least two answers. Open the step and put | between them.'),
  },
  { text: /^wheel is already spinning$/, say: msg('The wheel is still spinning.') },
  {
    text: /^the wheel needs at least 2 entries$/,
    say: msg('The wheel needs at least two entries.'),
  },
  { text: /^can't clip: /, say: msg("Twitch makes clips only while you're live.") },
  {
    text: /^can't create marker: /,
    say: msg("Twitch sets markers only while you're live, and only where it keeps past streams."),
  },
  {
    text: /^timer_control: timer ".+" not found$/s,
    say: msg('There is no timer by that name. Open the step and pick one.'),
  },
  {
    text: /^goal_adjust: goal ".+" not found$/s,
    say: msg('There is no such goal any more. Open the step and pick one.'),
  },
  {
    text: /^custom_scene_play: scene ".+" not found$/s,
    say: msg('There is no such scene any more. Open the step and pick one.'),
  },
  {
    text: /^run_action: id .+ not found$/s,
    say: msg('There is no such action any more. Open the step and pick one.'),
  },
  {
    text: /^reward not found/,
    say: msg(
      'Sendaro made no reward by that name, and Twitch only lets it change its own. Make one under Redeems.',
    ),
  },
  { text: /^user not found: /, say: msg('Twitch has nobody by that name.') },
  {
    text: /^set (?:title|category): no platform can be edited right now$/,
    say: msg('No platform is connected where this can be changed. Connect one in Platforms.'),
  },
  {
    text: /^shield: Twitch refused /,
    say: msg('Twitch refused part of the lockdown. Reconnect Twitch in Platforms if this keeps happening.'),
  },
  { text: /^Twitch not connected$/, say: msg("Twitch isn't connected. Connect it in Platforms.") },
  {
    text: /^VRChat (?:not configured|not logged in|session expired)/,
    say: msg("VRChat isn't connected. Log in under Services on the Actions page."),
  },
  {
    text: /^Hue not paired$/,
    say: msg('No Hue bridge is paired. Pair it under Services on the Actions page.'),
  },
  {
    text: /^resource, \/lights\/.+, not available$/s,
    say: msg('The Hue bridge has no such light any more. Open the step and pick one.'),
  },
  {
    text: /^no discord webhook configured$/,
    say: msg("Discord isn't connected. Add a webhook under Services on the Actions page."),
  },
  {
    text: /^speakerbot not connected$/,
    say: msg("Speaker.bot isn't connected. Set it up in TTS, Engine."),
  },
  {
    text: /^ttsmonster not configured$/,
    say: msg('TTS Monster needs its key and a voice. Set them up in TTS, Engine.'),
  },
  { text: /^http timeout/, say: msg("The website didn't answer in time.") },
  {
    text: /^ABORT: (?:run_action nested|step limit)/,
    say: msg('This action never ends: it leads back to itself. Open it and change where it goes next.'),
  },
  {
    text: /^unknown event type/,
    say: msg("This version of Sendaro doesn't know the step. Update Sendaro, or delete the step."),
  },
];
