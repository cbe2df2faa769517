/*
 * Holds the three ways in which OBS can send to the relay, with the words the setup shows for
 * each, and finds the one that matches a stored setting. A stored string that matches none gives
 * null, which the screens treat as not picked yet. The texts are marked with msg here and go
 * through t where they are rendered, so they follow the language in use then.
 */
import { msg } from '../../../../i18n/index.ts';

/** How OBS sends to the relay on this PC. */
export type ObsMode = 'plugin' | 'main' | 'manual';

/**
 * The value is what gets stored and looked up, so changing one makes settings saved with the old
 * one count as unpicked. The other fields are just text.
 */
interface ObsModeWords {
  value: ObsMode;
  title: string;
  tag: string;
  body: string;
  /** Heads the part that sets it up. */
  setUp: string;
  /** For whoever can't connect. */
  tips: readonly string[];
}

/**
 * The order counts twice: the pick list shows the modes in it, and ObsConnectStep takes the first
 * one's setUp as the heading when none is picked. The tips quote labels and step numbers from the
 * setup, such as "OBS is sending to the relay." in step 2, and have to change along with them.
 */
export const OBS_MODES: readonly ObsModeWords[] = [
  {
    value: 'main',
    title: msg("OBS's own stream"),
    tag: msg('Simplest'),
    body: msg(
      'One click sends everything from OBS through this app to all your platforms, Twitch too. Twitch then has no Enhanced Broadcasting.',
    ),
    setUp: msg('Send OBS to this app'),
    tips: [
      msg('Check that "OBS is sending to the relay." shows in step 2.'),
      msg('Restart OBS if it was open while you changed its settings.'),
    ],
  },
  {
    value: 'plugin',
    title: msg('Sendaro for OBS'),
    tag: msg("Keeps Twitch's quality options"),
    body: msg(
      'OBS keeps streaming straight to Twitch, and a free plugin sends a copy here for your other platforms. It takes a little more of your graphics card.',
    ),
    setUp: msg('Get the plugin'),
    tips: [
      msg('Check that Sendaro for OBS is installed: the Sendaro panel is on the right of OBS.'),
      msg('In OBS, Settings → Stream → Service must be Twitch.'),
    ],
  },
  {
    value: 'manual',
    title: msg('I set it up myself'),
    tag: msg('For an OBS with outputs of its own'),
    body: msg('You get a server and a key, and paste them where you want.'),
    setUp: msg('Paste the server and key'),
    tips: [
      msg('Check that Service is Custom…, and that the server and the key from step 2 were pasted whole.'),
      msg('OBS has to run on this PC: the address works nowhere else.'),
    ],
  },
];

/** Null until the streamer has picked one. */
export const pickedMode = (stored: string) => OBS_MODES.find(({ value }) => value === stored) ?? null;
