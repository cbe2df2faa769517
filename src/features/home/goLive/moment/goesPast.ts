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

/** Who gets nothing of a stream that doesn't come in here. */
export function passedByTrouble(facts: Facts): Trouble | null {
  const { isPassedBy, isOutOfReach, isObsConnected, relay, obs, onAir } = facts;
  const seenOn = onAir.map(({ key }) => key);
  // Where OBS would stream to, it sends nothing now.
  const isIdle = (isObsConnected || obs?.running === false) && !obs?.active;
  const missing =
    isPassedBy && relay ? leftOut({ ...relay, direct: isIdle ? [] : relay.direct }, seenOn) : [];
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
