/*
 * Checks whether the stream is ready to go live and answers with a sorted list of items and an ok
 * flag. While OBS is connected, a run first has its target read again. It then takes the status,
 * settings and enabled destinations, and works out from them whether the stream reaches Twitch.
 * These facts go to the item builders, whose lists are joined. The slower questions are asked side
 * by side before that, and no result is kept here for the next run.
 */
import type { RelayStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import {
  checkItem,
  cleanHidden,
  destinationItems,
  type RelayCheckItem,
  ruleItems,
  sortItems,
  uploadItem,
} from '#shared/relay/rules/index.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { guard } from '../../../lib/guard.ts';
import { inTime } from '../../../lib/inTime.ts';
import type { Store } from '../../../store/index.ts';
import type { ObsFeeder } from '../obs/feeder.ts';
import { isTwitchTarget } from '../obs/target.ts';
import { appRuleItems } from './appRules.ts';
import { obsItems } from './obsItems.ts';
import { protectionItem } from './protectionItems.ts';
import { virtualCamItem } from './virtualCam.ts';

const TITLE_PATIENCE_MS = 4000;

interface Deps {
  status: () => RelayStatus;
  store: Pick<Store, 'settings' | 'relay' | 'youtubeAuth'>;
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere' | 'request' | 'failureReason'>;
  feeder: Pick<ObsFeeder, 'readTarget' | 'target' | 'usedTwitch' | 'isStuck' | 'lacksEnhanced'>;
  /** Why a program is missing, and what to do. */
  toolsProblem: () => { title: string; detail: string };
  /** The stream's title on Twitch, as it is now. */
  twitchTitle: () => Promise<string>;
  /** None of the streamer's Kick channels earns anything. */
  kickEarnsNothing: () => Promise<boolean>;
  t: Translate;
}

/** What to put right, to look at and to keep in mind before going live. */
export function createReadiness(deps: Deps) {
  const { status, store, obs, feeder, toolsProblem, twitchTitle, kickEarnsNothing, t } = deps;

  /** The relay itself. */
  function ownItems({ toolsPresent, enabled, error }: RelayStatus, platforms: number) {
    const items: RelayCheckItem[] = [];
    if (!toolsPresent) {
      const { title, detail } = toolsProblem();
      items.push(checkItem('fix', 'tools', title, detail));
    }
    if (!enabled) {
      const detail = t('Turn it on to send your stream to the platforms below.');
      items.push(checkItem('fix', 'off', t('Sendaro is off.'), detail, 'enable'));
    }
    // While the tools are missing their own item covers it, so the server's error isn't shown as a
    // second problem.
    if (error && toolsPresent) items.push(checkItem('fix', 'server', error));
    // The caller passes the number of enabled destinations, so one that is added but turned off
    // still leads here.
    if (platforms === 0) {
      const detail = t('Add a platform and paste its stream key.');
      items.push(checkItem('fix', 'none', t('No platforms turned on.'), detail));
    }
    return items;
  }

  return async () => {
    // Has to come before the feeder is asked for its target and past use of Twitch below, or those
    // answers could describe an earlier look.
    if (obs.isConnected()) await guard('relay', "reading OBS's target", feeder.readTarget);
    const now = status();
    const { relay, actions, sendaroBot } = store.settings;
    const destinations = store.relay.destinations.filter(({ enabled }) => enabled);
    const platforms = new Set(destinations.map(({ platform }) => platform));
    const hidden = cleanHidden(relay.hiddenChecks);
    /** What has taken this stream to its platform is this stream's key, however long that runs. */
    const keysInUse = now.destinations
      .filter(({ wasLive, state }) => wasLive && state !== 'failed')
      .map(({ id }) => `session-${id}`);

    const target = feeder.target();
    // OBS streams to Twitch itself, beside the relay. The app must be OBS, because an OBS that is
    // merely open next to another streaming program has a target too but sends nothing.
    const isDirect =
      now.ingestApp === 'obs' && now.obsMode !== 'main' && target !== null && isTwitchTarget(target);
    const usedTwitch = feeder.usedTwitch();
    // In main mode a past use of Twitch is enough, even if Twitch isn't among the destinations
    // yet.
    const onTwitch = platforms.has('twitch') || isDirect || (now.obsMode === 'main' && usedTwitch);
    const isYoutubeLinked = Boolean(store.youtubeAuth.tokens?.access_token);
    // A title that can't be had becomes "", which matches no promotion, so the title warning is
    // left out and the check goes on. Without a Kick destination kickNoPayout is false and nobody
    // is asked.
    const [virtualCam, title, kickNoPayout] = await Promise.all([
      virtualCamItem(obs, t),
      onTwitch ? inTime(TITLE_PATIENCE_MS, twitchTitle(), 'late').catch(() => '') : '',
      platforms.has('kick') && kickEarnsNothing(),
    ]);

    const items = [
      ...ownItems(now, destinations.length),
      ...destinationItems(destinations, t).filter(({ id }) => !keysInUse.includes(id)),
      ...obsItems(
        {
          ...now,
          isLinkOn: actions.obs.enabled,
          isElsewhere: obs.elsewhere() !== '',
          linkFailure: obs.failureReason() ?? '',
          isStuck: feeder.isStuck(),
          lacksEnhanced: feeder.lacksEnhanced(),
          usedTwitch,
          twitchAdded: platforms.has('twitch'),
        },
        t,
      ),
      ...virtualCam,
      ...(now.protection ? protectionItem(now, t) : []),
    ];
    // Direct streaming and a Twitch destination are each fine alone; together they send two
    // streams to Twitch.
    if (isDirect && platforms.has('twitch')) {
      items.push(
        checkItem(
          'fix',
          'twitch-twice',
          t('Twitch would get your stream twice.'),
          t(
            'OBS already streams to Twitch itself, so remove Twitch from the platforms here (or turn it off). Two streams on one Twitch key knock each other off.',
          ),
        ),
      );
    }
    // A setting that was never made counts as on, but it matters only with a linked account.
    const youtubeAuto = isYoutubeLinked && relay.youtubeAuto !== false;
    items.push(...ruleItems({ platforms, onTwitch, youtubeAuto, kickNoPayout }, hidden, t));
    // Without an enabled destination the relay sends the stream nowhere else, so there is no other
    // place to point to.
    if (onTwitch && platforms.size > 0) items.push(...appRuleItems(title, sendaroBot, t));
    // Counts destinations, not platforms: two on the same platform that take the main feed count
    // twice.
    const onMain = destinations.filter(({ feed }) => feed === 'main').length;
    items.push(...uploadItem(now.feeds.main.kbps, onMain, t, { isVideo: now.ingestSource === 'video' }));

    // Only a "fix" makes ok false; a list of warnings and hints still passes.
    return { ok: !items.some(({ level }) => level === 'fix'), items: sortItems(items), hidden };
  };
}
