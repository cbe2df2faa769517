/*
 * Turns what is known of the plugin into the items a streamer sees before going live.
 * `pluginItems` goes from the gravest state to the mildest: not known, missing, not loaded, wrong
 * sign-in, outdated. The first two end it at once, while the later ones can add up. During a
 * stream the one item left is that the plugin isn't loaded.
 */
import type { ObsPluginStatus } from '#shared/contract/obsCheck.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { checkItem, type RelayCheckItem } from '#shared/relay/rules/index.ts';

interface Situation {
  isLive: boolean;
  /** OBS reaches the relay without the plugin. */
  sendsOtherwise: boolean;
  /** OBS runs on another PC. */
  isElsewhere: boolean;
  /** The app's own account. */
  email: string;
}

function missing({ sendsOtherwise, isElsewhere }: Situation, t: Translate) {
  // A stream that works without the plugin comes first, even where OBS is on another PC: then it
  // is a mere suggestion, and the item is "info" instead of "warn".
  const detail = sendsOtherwise
    ? t(
        'Your stream works without it. The plugin signs OBS in for you and keeps the server and key right, so you never paste them again.',
      )
    : isElsewhere
      ? t(
          'It connects OBS to Sendaro with one sign-in, no server or key to paste. Your OBS is on another PC: run the installer there, then open OBS again.',
        )
      : t(
          'It connects OBS to Sendaro with one sign-in, no server or key to paste. Download it, run the installer, then open OBS again.',
        );
  const title = t("The Sendaro plugin isn't in OBS.");
  return checkItem(sendsOtherwise ? 'info' : 'warn', 'obs-plugin-missing', title, detail, 'plugin-download');
}

/** What to do about our plugin in OBS before a stream. A running one isn't disturbed for it. */
export function pluginItems(plugin: ObsPluginStatus, situation: Situation, t: Translate): RelayCheckItem[] {
  const { isLive, email } = situation;
  const { installed, loaded, signedIn, sameAccount, account, outdated, latest, version } = plugin;
  // Null means that it couldn't be told, and a guess would send people to install what they may
  // already have.
  if (installed === null) return [];
  if (!installed) return isLive ? [] : [missing(situation, t)];
  const items: RelayCheckItem[] = [];
  const warn = (...told: [id: string, title: string, detail: string, action?: RelayCheckItem['action']]) =>
    items.push(checkItem('warn', ...told));
  // Compared with false, since null only says that OBS couldn't be asked. The same goes for
  // `signedIn` and `sameAccount` below.
  if (loaded === false) {
    warn(
      'obs-plugin-not-loaded',
      t("OBS hasn't loaded the Sendaro plugin."),
      t(
        'Close OBS fully (also from the tray, by the clock) and open it again. The plugin needs OBS 31.1 or newer: Help, then Check For Updates in OBS.',
      ),
    );
  }
  // What follows asks for a new sign-in or for closing OBS, which has to wait until the stream is
  // over.
  if (isLive) return items;
  // At most one of these two: whose account it is matters only once somebody is signed in.
  if (signedIn === false) {
    warn(
      'obs-plugin-signed-out',
      t("The Sendaro plugin in OBS isn't signed in."),
      t(
        "In OBS's Sendaro dock, press Sign in with your browser and approve it. Then OBS sends your stream here by itself.",
      ),
      'obs-setup',
    );
  } else if (sameAccount === false) {
    warn(
      'obs-plugin-other-account',
      t('OBS is signed in to another Sendaro account ({account}).', { account }),
      t(
        "Your stream would go to that account, not this one. In OBS's Sendaro dock, sign out, then sign in again as {email}.",
        { email },
      ),
    );
  }
  // Stands apart from the sign-in, so a plugin can be signed out and outdated at once, and both
  // are listed.
  if (outdated) {
    warn(
      'obs-plugin-update',
      t('A new Sendaro plugin is ready ({latest}).', { latest }),
      t(
        'You have {version}. Download it, close OBS, run the installer, then open OBS again. Your settings stay.',
        { version },
      ),
      'plugin-download',
    );
  }
  return items;
}
