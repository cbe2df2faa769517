import { msg } from '../msg.ts';
import type { Rule } from './rules.ts';

/** Why a line isn't spoken. Of chat only the log hears this; whoever tries a voice needs to know what to do. */
export const SPEECH_RULES: readonly Rule[] = [
  {
    text: /\bno alias(?:es)? configured\b/,
    say: msg('No voice is set up yet. Add one in TTS, Voices.'),
  },
  {
    text: /\(blockedUser\b/,
    say: msg('You chose never to read this name out. Change that in TTS, Who gets read.'),
  },
  {
    text: /\bengine \w+ disabled\b/,
    say: msg(
      "This voice's service is turned off. Turn it on in TTS, Engine, More voice services, or pick another voice.",
    ),
  },
  {
    text: /\bunknown engine \S/,
    say: msg("This voice's service doesn't work on this PC. Pick another voice in TTS, Voices."),
  },
  {
    text: /\bSAPI powershell is restricted\b/,
    say: msg(
      "Smart App Control, or a rule of this PC's owner, blocks Windows' own voices. Pick a voice of another service.",
    ),
  },
  {
    text: /\bover char limit\b/,
    say: msg("That's longer than the longest message you allow. Change the limit in TTS, Behavior."),
  },
  {
    text: /\bqueue full \(\d+\/\d+\)|\bper-user pending limit\b/,
    say: msg(
      'Earlier lines are still waiting to be spoken. If you hear none of them, no TTS audio source is open: copy its link from OBS Sources into your streaming app, and keep the source visible.',
    ),
  },
  {
    text: /\bcensor stripped to empty\b/,
    say: msg("Your word censor takes out all of it, so there's nothing to say."),
  },
];
