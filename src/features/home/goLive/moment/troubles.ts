/*
 * Picks the one trouble to show while a stream runs. troubleOf asks the finders in TROUBLES from
 * top to bottom and stops at the first that answers, so their order is the ranking. A later finder
 * can therefore rely on the earlier ones having found nothing, and moving one changes what the
 * others mean. The small helpers above the list word the parts that several finders share.
 */
import { sentences } from '#shared/sentences.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { t } from '../../../../i18n/index.ts';
import { destinationName, hasFailed, needsOf, seenFrom } from '../../../relay/index.ts';
import { keysLacking } from './before.ts';
import { start } from './buttons.ts';
import { destinationNames, type Facts } from './facts.ts';
import { passedByTrouble } from './goesPast.ts';
import type { MomentAction, Trouble } from './types.ts';

/**
 * A platform that was live and went down 45 seconds ago still counts as a short drop; from 60
 * seconds on, with an error, lastingly takes it.
 */
const SHORT_DROP_MS = 60_000;
/**
 * At 19,999 ms of stream time a lacking vertical feed is still passed over; at 20,000 ms it is
 * told.
 */
const VERTICAL_COMES_MS = 20_000;

const notLiveOn = (platforms: string) => t('Not live on {platforms}', { platforms });
const fix = (platform: string, view: string): MomentAction => ({
  label: t('Fix {platform}', { platform }),
  act: 'platforms',
  view,
});
const onYoutube = (pill: string, sub: string): Trouble => ({ sub, pill, primary: fix('YouTube', 'youtube') });

/** The same sentence also tells who has the stream all the same. */
function andFine(sentence: string, { watchable }: Facts) {
  const platforms = destinationNames(watchable);
  // With nobody watchable there is no one to call fine, so the sentence stays alone.
  if (watchable.length === 0) return sentence;
  const fine =
    watchable.length > 1
      ? t('{platforms} are fine.', { platforms })
      : t('{platforms} is fine.', { platforms });
  return sentences([sentence, fine]);
}

function bringBack({ isObsApp, isVideo, isObsConnected, obs, who }: Facts): MomentAction | undefined {
  // Undefined leaves the trouble without a button, since from here only OBS on this PC can be
  // opened or started.
  if (!isObsApp || isVideo || obs?.elsewhere) return;
  return isObsConnected ? start(t('Go live again')) : { label: t('Open {who}', { who }), act: 'openObs' };
}

/** Tries go on, and it has never had the stream, or not for so long that this is no short drop. */
const lastingly = ({ inState, now }: Facts) =>
  inState('reconnecting').filter(
    ({ wasLive, downSince = 0, error }) =>
      error && (!wasLive || (downSince > 0 && now - downSince >= SHORT_DROP_MS)),
  );

/** What viewers notice, the worst first. */
const TROUBLES: readonly ((facts: Facts) => Trouble | null | undefined)[] = [
  // All of the others are from then, too.
  ({ silentSince, online }) =>
    silentSince > 0
      ? {
          sub: sentences([seenFrom(silentSince), t('Your stream may go on. Chat comes back by itself.')]),
          pill: online ? t("Your PC isn't answering") : t("You're offline"),
        }
      : null,

  ({ online }) =>
    online
      ? null
      : { sub: t('Your stream may go on. Chat comes back by itself.'), pill: t("You're offline") },

  ({ relay }) => {
    // Only exposure ranks this high. A notice without it waits for a finder near the end of the
    // list.
    const { exposed, notice = '' } = relay?.youtubeLive?.auto ?? {};
    return exposed ? onYoutube(t('Anyone can watch you on YouTube'), notice) : null;
  },

  facts => {
    const { isHeld, relay, obs, who } = facts;
    if (!isHeld) return null;
    // A reason in keptOut goes before the general sentence. While OBS still sends there is nothing
    // to start again, so no button is offered.
    return {
      sub:
        relay?.keptOut ??
        t("{who} dropped, so your viewers see your BRB screen until it's back.", { who: capitalize(who) }),
      pill: t('Viewers see your BRB screen'),
      primary: obs?.active ? undefined : bringBack(facts),
    };
  },

  facts => {
    const who = capitalize(facts.who);
    if (!facts.isObsLost) return null;
    return {
      sub: t('{who} closed in the middle of your stream, so your viewers see nothing new.', { who }),
      pill: t('{who} stopped', { who }),
      primary: bringBack(facts),
    };
  },

  // The same words as in its notice.
  ({ obs }) =>
    obs?.state === 'reconnecting'
      ? {
          sub: t('OBS lost its connection, and tries again by itself.'),
          pill: t('Your stream dropped'),
        }
      : null,

  passedByTrouble,

  facts => {
    // Reconnecting ones are asked too, as hasFailed may hold for them while tries go on.
    const failed = facts.inState('failed', 'reconnecting').filter(hasFailed);
    const [first] = failed;
    if (!first) return null;
    const platform = destinationName(first);
    // Leaves out those already in failed, so the pill names each platform once. If Twitch has
    // failed and YouTube has been down for 70 seconds with an error, the pill names both, but the
    // sentence and the button are Twitch's.
    const others = lastingly(facts).filter(one => !hasFailed(one));
    return {
      sub: andFine(first.error?.message ?? t('{platform} refused the stream.', { platform }), facts),
      pill: notLiveOn(destinationNames([...failed, ...others])),
      primary: fix(platform, first.platform),
    };
  },

  facts => {
    // Nothing here has failed for good, or the finder above would have answered. The relay keeps
    // trying, so there is no button.
    const lasting = lastingly(facts);
    return lasting[0]
      ? {
          sub: andFine(lasting[0].error?.message ?? '', facts),
          pill: notLiveOn(destinationNames(lasting)),
        }
      : null;
  },

  facts => {
    // The lasting ones were caught above. What remains are short drops and those without an error.
    const back = facts.inState('reconnecting');
    const platforms = destinationNames(back);
    if (back.length === 0) return null;
    const sentence =
      back.length > 1
        ? t("{platforms} dropped for a moment and we're reconnecting them.", { platforms })
        : t("{platforms} dropped for a moment and we're reconnecting it.", { platforms });
    return { sub: andFine(sentence, facts), pill: t('{platforms} reconnecting', { platforms }) };
  },

  // Whoever takes the upright picture gets nothing of the other one.
  ({ isPassedBy, relay, inState, liveMs }) => {
    const isMainAlone = relay?.feeds.main.online === true && !relay.feeds.vertical.online;
    const waiting = inState('waiting').filter(({ feed }) => feed === 'vertical');
    const [first] = waiting;
    // Stays silent when the main feed is down as well, since then the vertical one isn't what is
    // missing.
    if (!first || !isMainAlone || isPassedBy || liveMs < VERTICAL_COMES_MS) return null;
    const platforms = destinationNames(waiting);
    return {
      sub: t(
        'No vertical stream comes in for {platforms}. Send one with the Sendaro plugin for OBS, or set the canvas to Horizontal.',
        { platforms },
      ),
      pill: notLiveOn(platforms),
      primary: fix(destinationName(first), first.platform),
    };
  },

  facts => {
    const lacking = keysLacking(facts);
    // A falsy result is passed on as it is, and troubleOf moves to the next finder.
    return lacking && { sub: lacking.sub, pill: notLiveOn(lacking.platforms), primary: lacking.primary };
  },

  facts => {
    const { error } = facts.relay?.youtubeLive?.auto ?? {};
    // With two platforms live and one watchable, 2 > 1 means that one is hidden. Without such a
    // gap the error isn't shown.
    const isHidden = facts.inState('live').length > facts.watchable.length;
    return error && isHidden ? onYoutube(notLiveOn('YouTube'), andFine(error, facts)) : null;
  },

  ({ relay }) => {
    const late = needsOf(relay).find(({ id }) => id === 'upload');
    return (
      late && {
        sub: late.detail,
        pill: late.title,
        primary: { label: t('Choose platforms'), act: 'platforms' },
      }
    );
  },

  // It shows the stream to fewer than the streamer wants.
  ({ relay }) => {
    // An exposed stream was answered further up, so this notice is about one that isn't.
    const { notice } = relay?.youtubeLive?.auto ?? {};
    return notice ? onYoutube(t('YouTube changed who can watch'), notice) : null;
  },

  ({ isLinkLost }) =>
    isLinkLost ? { sub: t('Lost the link to OBS, your stream may go on.'), pill: t('No link to OBS') } : null,

  ({ obs, dropWarnPct }) =>
    obs?.active && obs.droppedPct >= dropWarnPct
      ? {
          sub: t(
            'Your internet is unsteady, so viewers may see buffering. Pausing big downloads usually helps.',
          ),
          pill: t('Internet unsteady'),
        }
      : null,
];

/**
 * Null means that nothing is wrong, and onAirView then keeps its calm card.
 */
export function troubleOf(facts: Facts): Trouble | null {
  for (const find of TROUBLES) {
    const trouble = find(facts);
    if (trouble) return trouble;
  }
  return null;
}
