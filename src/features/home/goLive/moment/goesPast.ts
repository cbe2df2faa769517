import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import { sentences } from '#shared/sentences.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { leftOut, needsOf } from '../../../relay/index.ts';
import { destinationNames, type Facts } from './facts.ts';
import type { Trouble } from './types.ts';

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

/** A stream of its own, such as a phone's on TikTok: what OBS sends goes elsewhere, and may be over or still to come. */
export const isAnotherStream = (facts: Facts) =>
  facts.isPassedBy &&
  isObsIdle(facts) &&
  facts.onAir.length > 0 &&
  !facts.relay?.destinations.some(({ platform }) => facts.onAir.some(({ key }) => key === platform));

/** Who gets nothing of a stream that doesn't come in here. */
export function passedByTrouble(facts: Facts): Trouble | null {
  const { isPassedBy, isOutOfReach, relay, onAir } = facts;
  const seenOn = onAir.map(({ key }) => key);
  const missing =
    isPassedBy && relay && !isAnotherStream(facts)
      ? // Where OBS would stream to, it sends nothing now.
        leftOut({ ...relay, direct: isObsIdle(facts) ? [] : relay.direct }, seenOn)
      : [];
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
    pill: t('Not live on {platforms}', { platforms }),
    primary: {
      label: isOutOfReach ? t('Send from Sendaro Cloud') : t('See why'),
      act: 'platforms',
      view: 'stream',
    },
  };
}
