import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import { sentences } from '#shared/sentences.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { leftOut, needsOf } from '../../../relay/index.ts';
import { start } from './buttons.ts';
import { destinationNames, type Facts } from './facts.ts';
import type { MomentView, Trouble } from './types.ts';

/** Why nothing of it comes in here. */
function whyPassedBy({ isOutOfReach, obs, relay }: Facts) {
  if (isOutOfReach) return t(STREAM_STAYS_THERE);
  const need = needsOf(relay).find(({ id }) => id === 'tools' || id === 'server');
  if (need) return need.title;
  if (!obs?.active) return t('It comes from another program or another PC.');
  if (relay?.obsMode === 'plugin') return t('The Sendaro plugin in OBS sends no copy of it.');
  const { kind, name: platform } = obs.sendsTo ?? {};
  if (kind === 'sendaro') return t('OBS streams to Sendaro, and nothing arrives.');
  const where =
    kind === 'service'
      ? t('OBS streams to {platform} itself.', { platform: platform ?? '' })
      : t('OBS streams to another server.');
  return sentences([
    where,
    relay?.where === 'pc' &&
      relay.obsMode === 'main' &&
      t('End the stream and go live again, and Sendaro gets it.'),
  ]);
}

const isObsIdle = ({ isObsConnected, obs }: Facts) =>
  (isObsConnected || obs?.running === false) && !obs?.active;
const notLiveOn = (platforms: string) => t('Not live on {platforms}', { platforms });

/** Those that get nothing of a stream that doesn't come in here. */
function missedBy(facts: Facts) {
  const { isPassedBy, relay, onAir } = facts;
  if (!isPassedBy || !relay) return [];
  // Where OBS would stream to, it sends nothing now.
  const direct = isObsIdle(facts) ? [] : relay.direct;
  return leftOut(
    { ...relay, direct },
    onAir.map(({ key }) => key),
  );
}

/** A phone's live on TikTok, say: what OBS sends goes elsewhere, and may be over or still to come. */
const isAnotherStream = (facts: Facts) =>
  isObsIdle(facts) &&
  facts.onAir.length > 0 &&
  !facts.relay?.destinations.some(({ platform }) => facts.onAir.some(({ key }) => key === platform));

/** Who waits for OBS's stream meanwhile. */
export function besides(facts: Facts): Pick<MomentView, 'pill' | 'primary'> | null {
  const waiting = missedBy(facts);
  if (waiting.length === 0 || !isAnotherStream(facts)) return null;
  return {
    pill: notLiveOn(destinationNames(waiting)),
    primary: facts.isObsConnected && facts.obs?.state === 'idle' ? start(t('Go live')) : undefined,
  };
}

/** Who should have a stream that doesn't come in here. */
export function passedByTrouble(facts: Facts): Trouble | null {
  const { isOutOfReach } = facts;
  const missing = isAnotherStream(facts) ? [] : missedBy(facts);
  if (missing.length === 0) return null;
  const platforms = destinationNames(missing);
  const sentence = tp(
    missing.length,
    "Sendaro doesn't get your stream, so {platforms} isn't live.",
    "Sendaro doesn't get your stream, so {platforms} aren't live.",
    { platforms },
  );
  return {
    sub: sentences([sentence, whyPassedBy(facts)]),
    pill: notLiveOn(platforms),
    primary: {
      label: isOutOfReach ? t('Send from Sendaro Cloud') : t('See why'),
      act: 'platforms',
      view: 'stream',
    },
  };
}
