/** How the stream reaches the relay, and what stands in its way. */
import type { RelayStatus } from '#shared/contract/relay.ts';
import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { checkItem, type RelayCheckItem } from '#shared/relay/rules/index.ts';
import { streamAppName } from '#shared/streamApps/index.ts';

/**
 * The part of the relay's status that the items need, with what the caller adds from the OBS link,
 * the feeder and the settings. The functions below read nothing else about OBS, so the same
 * situation gives the same items.
 */
export type ObsSituation = Pick<
  RelayStatus,
  | 'ingest'
  | 'ingestApp'
  | 'obsMode'
  | 'obsConnected'
  | 'obsOpen'
  | 'obsPointed'
  | 'obsNote'
  | 'obsPlugin'
  | 'obsScript'
> & {
  /** The link to OBS is switched on in the settings. */
  isLinkOn: boolean;
  /**
   * OBS runs on another PC. This ends the list early in obsItems, whatever the mode.
   */
  isElsewhere: boolean;
  /** Why there is no link. */
  linkFailure: string;
  /** OBS can't start a stream, for the reason in its note. */
  isStuck: boolean;
  /** It streams to Twitch, but without the Enhanced Broadcasting that is ticked in it. */
  lacksEnhanced: boolean;
  /** OBS used to send to Twitch, before it was pointed here. */
  usedTwitch: boolean;
  /**
   * Counts enabled destinations only, so a Twitch that is turned off is as good as not added.
   */
  twitchAdded: boolean;
};

/**
 * Made only while OBS isn't connected. With the link switched off it says how to switch it on;
 * with it on, it gives the known reason, or general advice where linkFailure is "".
 */
function linkItem({ obsMode, isLinkOn, linkFailure }: ObsSituation, t: Translate) {
  const detail = isLinkOn
    ? linkFailure || t('Open OBS and check Tools → Actions → OBS.')
    : t(
        'Switch on the OBS connection under Tools → Actions → OBS. In OBS, open Tools → WebSocket Server Settings and tick Enable WebSocket server.',
      );
  // Only main mode makes this a "fix", which keeps the whole check from being ok. In the other
  // modes it is a hint.
  return checkItem(obsMode === 'main' ? 'fix' : 'info', 'obs', t("OBS isn't connected."), detail);
}

/** What OBS sent to Twitch itself comes here. */
function twitchItems({ obsPointed, usedTwitch, twitchAdded }: ObsSituation, t: Translate) {
  // All three have to hold: OBS now sends here, it sent to Twitch before, and no enabled
  // destination takes over. Otherwise Twitch has lost nothing.
  if (!obsPointed || !usedTwitch || twitchAdded) return [];
  return [
    checkItem(
      'fix',
      'twitch-missing',
      t("Twitch isn't in your platforms."),
      t(
        "OBS used to stream to Twitch itself. Now that OBS sends to the relay, add Twitch here or it won't get your stream.",
      ),
    ),
  ];
}

function mainItems(obs: ObsSituation, t: Translate): RelayCheckItem[] {
  // Without the link there is nothing to say on top of the item that linkItem has already made.
  if (!obs.obsConnected) return [];
  const items: RelayCheckItem[] = [];
  if (!obs.obsPointed) {
    // With lacksEnhanced set, obsItems has already shown this note in its own item, so general
    // advice stands here instead of the same text twice.
    const detail = (!obs.lacksEnhanced && obs.obsNote) || t("Switch OBS's stream output to the relay.");
    items.push(checkItem('fix', 'obs-point', t("OBS isn't sending to the relay yet."), detail, 'point-obs'));
  }
  if (obs.isStuck) {
    items.push(checkItem('fix', 'obs-reopen', t("OBS can't start the stream yet."), obs.obsNote));
  }
  // Whoever never sent to Twitch from OBS has no Enhanced Broadcasting to lose, so the rest is
  // skipped.
  if (!obs.usedTwitch) return items;
  items.push(
    ...twitchItems(obs, t),
    checkItem(
      'info',
      'eb',
      t('Twitch loses Enhanced Broadcasting in this mode.'),
      t(
        'Viewers without Twitch transcodes lose quality options, and Dual Format (vertical on Twitch) stops. Sendaro for OBS keeps both: pick it in Setup.',
      ),
    ),
  );
  return items;
}

/**
 * Goes through the cases in order and answers with the first that fits: OBS pointed at the relay,
 * plugin installed, neither plugin nor script, and last the script alone.
 */
function pluginItems(
  { obsPlugin, obsScript, obsOpen, obsPointed, obsNote, ingest }: ObsSituation,
  t: Translate,
): RelayCheckItem[] {
  // In main mode this is the goal, but here it is the fault: OBS should stream to Twitch itself
  // while the plugin sends the copy.
  if (obsPointed) {
    const detail = obsNote || t('In OBS, open Settings → Stream and pick Twitch as the service.');
    return [checkItem('fix', 'obs-own', t("OBS doesn't send to Twitch itself yet."), detail)];
  }
  if (obsPlugin.installed) {
    // With the plugin in place, a script that still runs is the only thing left to mention.
    if (!obsScript.running) return [];
    return [
      checkItem(
        'warn',
        'script-old',
        t('Remove the old Sendaro Twitch tool from OBS.'),
        t(
          'Sendaro for OBS sends your copy now, and the two take turns. In OBS, open Tools → Scripts, select sendaro-relay.lua and click −.',
        ),
      ),
    ];
  }
  // The plugin's state has three values here: true was handled above, false means it was looked
  // for and isn't there, and null means unknown. Only false may ask for an installation.
  if (!obsScript.running) {
    // Nobody has looked yet, or can.
    if (obsPlugin.installed === null) return [];
    const item = checkItem(
      'fix',
      'plugin-get',
      t("Sendaro for OBS isn't installed yet."),
      t(
        "It's free. It keeps OBS streaming straight to Twitch and sends a copy here for your other platforms. Close OBS, install it, then open OBS again.",
      ),
      'plugin-download',
    );
    // Carries along whether OBS is open, since it has to be closed for the installation.
    return [{ ...item, obsOpen }];
  }
  // The script still does the job, so its own state is judged, even where the plugin's state is
  // null.
  return scriptItems(obsScript, ingest.server, t);
}

/** Of a set-up that still sends with the old script. */
function scriptItems(script: RelayStatus['obsScript'], server: string, t: Translate): RelayCheckItem[] {
  // The checks don't exclude one another: a wrong address and a missing automatic start give two
  // items, and a third always follows about moving to the plugin.
  const items: RelayCheckItem[] = [];
  if (script.wrongServer) {
    items.push(
      checkItem(
        'fix',
        'script-server',
        t('The OBS script sends to the wrong address.'),
        t(
          "It sends to {wrong}, but the relay is at {server}. Fix Relay server in the script's settings (Tools → Scripts).",
          { wrong: script.wrongServer, server },
        ),
      ),
    );
  }
  if (!script.auto) {
    items.push(
      checkItem(
        'warn',
        'script-auto',
        t("The OBS script won't start with Go Live."),
        t('Turn on "Start and stop with Go Live" in the script\'s settings (Tools → Scripts).'),
      ),
    );
  }
  // An error counts only while nothing is being sent. If the script has an error but is sending,
  // the item stays a mere hint to switch.
  items.push(
    script.error && !script.sending
      ? checkItem(
          'fix',
          'script-error',
          t("The old OBS script couldn't send your copy."),
          t(
            'Install Sendaro for OBS, which replaces it, then remove the script in OBS (Tools → Scripts, select sendaro-relay.lua, click −).',
          ),
          'plugin-download',
        )
      : checkItem(
          'info',
          'script-retired',
          t('Switch to Sendaro for OBS.'),
          t(
            'It replaces the Sendaro Twitch tool (the OBS script) and does the same job. Install it, then remove the script in OBS (Tools → Scripts, select sendaro-relay.lua, click −).',
          ),
          'plugin-download',
        ),
  );
  return items;
}

/**
 * Decides first by the program that streams, then by where OBS runs, and last by the mode. An
 * early return keeps advice that can't apply out of the list.
 */
export function obsItems(obs: ObsSituation, t: Translate): RelayCheckItem[] {
  const { ingestApp, obsMode, ingest } = obs;
  if (ingestApp !== 'obs') {
    const app = streamAppName(ingestApp, t);
    return [
      checkItem(
        'info',
        'manual',
        t('Point {app} at the relay.', { app }),
        t(
          'In {app}, add a custom RTMP server: server {server}, stream key main (or vertical for a vertical stream).',
          { app, server: ingest.server },
        ),
      ),
    ];
  }
  // A new array on each call, so the push below changes nothing that is shared.
  const items = obs.obsConnected ? [] : [linkItem(obs, t)];
  if (obs.isElsewhere) {
    return [
      ...items,
      checkItem('fix', 'obs-elsewhere', t("Sendaro can't take your stream here."), t(STREAM_STAYS_THERE)),
    ];
  }
  // Concerns OBS itself, so it goes in before the modes part ways.
  if (obs.lacksEnhanced) {
    items.push(checkItem('warn', 'obs-reopen', t("OBS doesn't use Enhanced Broadcasting yet."), obs.obsNote));
  }
  if (obsMode === 'main') return [...items, ...mainItems(obs, t)];
  if (obsMode === 'plugin') return [...items, ...pluginItems(obs, t)];
  // Neither main nor plugin: the output is set up by hand, so the address is shown each time.
  return [
    ...items,
    ...twitchItems(obs, t),
    checkItem(
      'info',
      'manual',
      t('Point an OBS output at the relay.'),
      t('Server {server}, stream key main (or vertical for a vertical canvas).', { server: ingest.server }),
    ),
  ];
}
