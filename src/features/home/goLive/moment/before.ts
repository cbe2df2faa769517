/*
 * Works out what the card says and offers before a stream. Each entry of BEFORE_STREAM looks at
 * the same facts and gives a view if its obstacle is there, else null. Their order carries
 * meaning: the narrow cases of an unconnected OBS, such as a password, an address or another PC,
 * stand before the general one, which would swallow them if it came earlier. readyView is for the
 * case that no entry has anything to say, and words its text by who starts the stream and where it
 * goes.
 */
import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { t } from '../../../../i18n/index.ts';
import { toolsLook } from '../../../relay/index.ts';
import { goAnyway, morePlatforms, start, turnOn } from './buttons.ts';
import { destinationNames, type Facts } from './facts.ts';
import type { MomentView } from './types.ts';

/** The platforms that are on and have no stream key yet. */
export function keysLacking({ inState }: Facts) {
  // Without a lacking platform the result is null. With two of them the text names both, but the
  // button leads to the first alone; the next one follows once that key is in and the facts have
  // changed.
  const lacking = inState('needs_setup');
  const platforms = destinationNames(lacking);
  return lacking[0]
    ? {
        platforms,
        sub:
          lacking.length > 1
            ? t('{platforms} still need their stream keys.', { platforms })
            : t('{platforms} still needs its stream key.', { platforms }),
        primary: { label: t('Add the key'), act: 'platforms', view: lacking[0].platform } as const,
      }
    : null;
}

/** OBS can't start a stream then, and knows only that nobody answers. */
export const sentNowhere = ({ relayOn, isObsConnected, obs }: Facts): MomentView | null =>
  !relayOn && isObsConnected && obs?.sendsTo?.kind === 'sendaro'
    ? {
        key: 'relayoff',
        title: t('Almost ready'),
        sub: t('OBS sends your stream to Sendaro, but Sendaro is off, so it would go nowhere.'),
        primary: turnOn(),
        warn: true,
      }
    : null;

/** What may stand between the streamer and a stream, in the order in which it is told. */
export const BEFORE_STREAM: readonly ((facts: Facts) => MomentView | null)[] = [
  ({ relayOn, relay }) =>
    relayOn && relay && !relay.toolsPresent && (relay.tools?.state === 'failed' || relay.error)
      ? {
          key: 'toolsfailed',
          title: t('Not ready yet'),
          sub: t("Part of Sendaro didn't finish downloading. Check your internet, then try again."),
          primary: { label: t('Try again'), act: 'retryTools' },
          help: true,
        }
      : null,

  ({ relayOn, relay }) =>
    relayOn && relay?.destinations.length === 0
      ? {
          key: 'new',
          title: t('Your first stream'),
          sub: t('A few quick steps, about five minutes. Then you go live everywhere at once.'),
          primary: { label: t('Continue setup'), act: 'setup' },
        }
      : null,

  facts => {
    const { broken, readyChat } = facts;
    // One platform is told at a time, in the order of the list. When it is signed in again, the
    // next one moves up.
    const [first] = broken;
    if (!first) return null;
    const platform = first.label;
    // A platform can stand in both lists, so the broken ones are taken out by key. With Twitch and
    // Kick ready and Twitch broken, Kick is left, and the text offers to go live on the others;
    // with Twitch alone nothing is left, and it speaks only of the chat coming back.
    const others = readyChat.filter(({ key }) => !broken.some(one => one.key === key));
    // A lost sign-in is told before OBS is looked at, but it doesn't have to hold up the stream,
    // hence the second button beside the sign-in.
    return {
      key: 'signin',
      title: t('{platform} signed you out', { platform }),
      sub:
        others.length > 0
          ? t('That happens now and then. Sign in again, or go live on the others for now.')
          : t('That happens now and then. Sign in again and its chat comes back.'),
      primary: { label: t('Sign in to {platform}', { platform }), act: 'platforms', view: first.key },
      secondary: goAnyway(facts),
    };
  },

  facts => {
    // Stands after the signed-out platforms, so a refused link is told only when nobody is signed
    // out. Here too the first one goes first.
    const [first] = facts.refused;
    if (!first) return null;
    const platform = first.label;
    // Differs from the sign-in view in what it asks for, a fresh link, and in `help`, which makes
    // the card show the community link below the buttons.
    return {
      key: 'refused',
      title: t("{platform} isn't working", { platform }),
      sub: t("{platform} didn't accept your link. Paste a fresh one and its chat comes back.", { platform }),
      primary: { label: t('Fix {platform}', { platform }), act: 'platforms', view: first.key },
      secondary: goAnyway(facts),
      help: true,
    };
  },

  ({ obs }) =>
    obs && !obs.connected && obs.kind === 'password'
      ? {
          key: 'obsunreached',
          title: t('OBS is open, but not connected'),
          // It says where OBS shows the password, and whether the app has none or a wrong one.
          sub: obs.reason,
          primary: { label: t('Enter the password'), act: 'obsPassword' },
          note: t('Go live shows up once OBS is connected'),
        }
      : null,

  ({ obs }) =>
    obs && !obs.connected && obs.kind === 'address'
      ? {
          key: 'obsunreached',
          title: t('Almost ready'),
          sub: obs.reason,
          primary: { label: t('Open Actions (OBS settings)'), act: 'obsPassword' },
          note: t('Go live shows up once OBS is connected'),
        }
      : null,

  ({ obs }) =>
    obs && !obs.connected && obs.elsewhere
      ? {
          key: 'obsunreached',
          title: t("Can't reach OBS at {address}", { address: obs.elsewhere }),
          sub: obs.reason || t('Your OBS is on another PC. Open it there, and Sendaro connects by itself.'),
          note: t('Go live shows up once OBS is connected'),
        }
      : null,

  ({ obs }) =>
    obs && !obs.connected && obs.running
      ? {
          key: 'obsunreached',
          title: t('OBS is open, but not connected'),
          sub: t('In OBS, click Tools, then WebSocket Server Settings, and tick Enable WebSocket server.'),
          primary: { label: t('Show OBS'), act: 'openObs' },
          note: t('Go live shows up once OBS is connected'),
        }
      : null,

  ({ obs }) =>
    obs && !obs.connected
      ? {
          key: 'obs',
          title: t('Almost ready'),
          sub: t("Open OBS and you're set."),
          primary: { label: t('Open OBS'), act: 'openObs' },
          note: t('Go live shows up once OBS is open'),
        }
      : null,

  facts => {
    // The entry before this one catches any known OBS that isn't connected, so a missing key is
    // told only when OBS is connected or nothing is known of it.
    const lacking = keysLacking(facts);
    if (!lacking) return null;
    const { sub, primary } = lacking;
    // `dest` brings the destination picker, so a platform without a key can also be switched off
    // instead of getting one.
    return { key: 'needskey', title: t('Almost ready'), sub, primary, dest: true };
  },

  ({ relayOn, relay }) =>
    relayOn && relay && toolsLook(relay) === 'missing'
      ? {
          key: 'toolsfailed',
          title: t('The streaming tools are missing'),
          sub: t(
            "Install Sendaro again over this copy: your settings and platforms stay. Until then, your stream can't reach your platforms.",
          ),
          primary: { label: t('See why'), act: 'platforms', view: 'stream' },
        }
      : null,

  ({ relayOn, relay }) =>
    relayOn && relay && !relay.toolsPresent
      ? {
          key: 'tools',
          title: t('Getting ready'),
          sub: t('Sendaro is fetching what it needs to send your stream. This takes a minute, once.'),
          primary: start(t('Go live'), true),
          dest: true,
        }
      : null,

  sentNowhere,

  ({ isPhoneKeptOut }) =>
    isPhoneKeptOut
      ? {
          key: 'relayoff',
          title: t('Almost ready'),
          sub: t('Sendaro is off, so no platform gets your stream'),
          primary: turnOn(),
          warn: true,
        }
      : null,

  ({ isOutOfReach, enabled, isObsConnected }) =>
    isOutOfReach && enabled.length > 0
      ? {
          key: 'unfed',
          title: t('Almost ready'),
          sub: t(STREAM_STAYS_THERE),
          primary: { label: t('Send from Sendaro Cloud'), act: 'platforms', view: 'stream' },
          secondary: isObsConnected ? start(t('Go live anyway')) : undefined,
          dest: true,
        }
      : null,

  ({ isFed, enabled, who, isObsConnected }) =>
    !isFed && enabled.length > 0
      ? {
          key: 'unfed',
          title: t('Almost ready'),
          sub: t("{who} doesn't send your stream to Sendaro yet. A few steps set that up.", {
            who: capitalize(who),
          }),
          primary: { label: t('Continue setup'), act: 'setup' },
          secondary: isObsConnected ? start(t('Go live anyway')) : undefined,
          dest: true,
        }
      : null,

  ({ relayOn, readyChat, isObsConnected, obs }) =>
    !relayOn && readyChat.length > 0 && isObsConnected && obs?.sendsTo?.kind === 'none'
      ? {
          key: 'nowhere',
          title: t('Almost ready'),
          sub: t(
            "OBS doesn't know where to stream yet. Pick your platform in OBS under Settings → Stream, or let Sendaro send your stream.",
          ),
          primary: { label: t('Let Sendaro send it'), act: 'setup' },
          secondary: start(t('Go live anyway')),
        }
      : null,

  ({ relayOn, readyChat, isObsConnected, obs }) =>
    !relayOn && readyChat.length === 0 && !(isObsConnected && obs?.sendsTo && obs.sendsTo.kind !== 'none')
      ? {
          key: 'nothing',
          title: t('Nothing connected yet'),
          sub: t('Connect a platform to see its chat here and go live from one place.'),
          primary: { label: t('Connect a platform'), act: 'platforms' },
          secondary: morePlatforms(),
        }
      : null,
];

/** Nothing does. */
export function readyView(facts: Facts): MomentView {
  const { relayOn, relay, enabled, obs, isObsConnected, isObsApp, phone, who, startWord, isAllClear } = facts;
  // A relay that is on but has no state yet doesn't count as having no platform picked, so the
  // card doesn't ask for a pick too early.
  const isNoneEnabled = relayOn && relay !== null && enabled.length === 0;
  // The comparison turns a missing relay state into false, so the flag is a plain boolean.
  const isTestWaiting = relayOn && relay?.testHold === true;
  // Where OBS itself sends the stream matters only while the relay is off. With the relay on this
  // is null, which skips both texts about the OBS target and leaves `whereKey` undefined.
  const target = !relayOn && isObsConnected ? obs?.sendsTo : null;
  // The first case that fits speaks, so the order is part of the meaning: a waiting test goes
  // before a missing pick, and both go before anything said about OBS.
  function sub() {
    if (isTestWaiting) return t('A test waits for your stream. {seenBy}', { seenBy: facts.audience.text });
    if (isNoneEnabled) return t('Pick at least one platform to go live on.');
    // Only a service has a platform name to show. The same name goes into `whereKey` below, from
    // where the countdown takes it.
    if (target?.kind === 'service') return t('OBS goes live on {platform}.', { platform: target.name });
    if (target?.kind === 'custom') return t('OBS goes live on the server in its stream settings.');
    // Reached when OBS is connected and its target is neither a service nor a custom server, or
    // when the relay is on and OBS's own target is left aside.
    if (isObsConnected) {
      // isAllClear changes the words only. The button stays on offer with something left to look
      // at, because a finding in the checks is advice here and not a barrier.
      return isAllClear
        ? t('Everything checks out.')
        : t('You can go live, but something below needs a look first.');
    }
    // From here on OBS isn't connected, so the stream has to be started in another place and the
    // text says where. With the relay off nothing is said about sending, only about the chat.
    if (phone && !relayOn) return t('Go live from your phone. Your chat shows up here.');
    // OBS is only what is taken for granted.
    if (isObsApp && !relayOn) return t('Go live as you always do. Your chat shows up here.');
    // Left for a relay that is on, or for an app other than OBS. A phone gets a sentence of its
    // own; otherwise the app and the word on its start button are filled in.
    return phone
      ? t('Start the stream on your phone to go live')
      : t('Press {start} in {who} to go live', { start: startWord, who });
  }
  // Go live is offered only with OBS connected; without it the text above is the whole
  // instruction. On the second button a waiting test comes first, so that it can be called off,
  // and the offer of more platforms is kept for a relay that is off. With the relay on the picker
  // does that job through `dest`.
  return {
    key: 'ready',
    title: t('Ready to go live'),
    sub: sub(),
    whereKey: target?.kind === 'service' ? target.name : undefined,
    primary: isObsConnected ? start(t('Go live'), isNoneEnabled) : undefined,
    secondary: isTestWaiting
      ? { label: t('Cancel the test'), act: 'cancelTest' }
      : relayOn
        ? undefined
        : morePlatforms(),
    dest: relayOn,
  };
}
