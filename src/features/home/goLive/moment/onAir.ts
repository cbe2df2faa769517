/*
 * Builds the card for a stream that runs. A YouTube broadcast still waiting for its go-live press
 * gets a card of its own, unless something more pressing is wrong. Otherwise the calm sentence is
 * the base, and what besides and troubleOf return is laid over it.
 */
import { clockTime } from '#shared/clockTime.ts';
import { t } from '../../../../i18n/index.ts';
import { destinationName, isIncoming } from '../../../relay/index.ts';
import { endElsewhere, endStream } from './buttons.ts';
import { type Facts, namesOf } from './facts.ts';
import { besides } from './goesPast.ts';
import { troubleOf } from './troubles.ts';
import type { MomentView } from './types.ts';

export const connectingText = () => t('Connecting to your platforms. This usually takes a few seconds.');

function calmSentence({ inState, watchable, onAir, isNowhereYet, quiet, readyChat }: Facts) {
  if (isNowhereYet) return connectingText();
  // Compared with all that the relay has live, not just the watchable ones: a platform that is
  // live there but not yet watchable must not slip in as one more.
  const live = inState('live');
  // A phone may stream to one more.
  const others = onAir.filter(({ key }) => !live.some(({ platform }) => platform === key));
  const platforms = namesOf([...watchable.map(one => ({ label: destinationName(one) })), ...others]);
  if (quiet && readyChat.length === 0) {
    return platforms
      ? t('On {platforms}.', { platforms })
      : t('Connect a platform to see its chat here and go live from one place.');
  }
  // every() holds for an empty list too, so the length check keeps this sentence away when nothing
  // is on air.
  if (onAir.length > 0 && onAir.every(({ state }) => state)) {
    return t("On {platforms}. The chat isn't connected right now.", { platforms });
  }
  if (quiet) {
    return platforms
      ? t('On {platforms}. Chat lands below the moment someone says hi.', { platforms })
      : t('Chat lands below the moment someone says hi.');
  }
  return platforms
    ? t("On {platforms}. Everyone's chat lands below.", { platforms })
    : t("Everyone's chat lands below.");
}

export function onAirView(facts: Facts): MomentView {
  const { isHeld, isRefused, inState, relay, obs, liveMs, canEnd, isObsLost, isLinkLost, phone, enabled } =
    facts;
  // Else it may as well come from a phone that nobody has told of.
  const isWhereKnown = phone || isLinkLost || obs?.active || isIncoming(relay);
  const shared = {
    on: true,
    title: isRefused ? t('Nobody sees your stream') : t('Live'),
    timer: liveMs > 0 ? clockTime(liveMs) : undefined,
    secondary: endStream(facts),
    box: 'stats',
  } as const;
  // Without a relay the defaults leave waiting undefined, and the branch below is skipped.
  const { waiting: [waiting] = [], auto } = relay?.youtubeLive ?? {};
  // Each of these conditions leaves the card to troubleOf, which has a finder for it.
  if (
    facts.online &&
    waiting &&
    !auto?.exposed &&
    !isHeld &&
    inState('reconnecting', 'failed').length === 0
  ) {
    return {
      ...shared,
      key: 'livetrouble',
      dot: 'warn',
      warn: true,
      pill: t('Not live on YouTube yet'),
      sub: t("YouTube has your stream, but you're not live there yet."),
      primary: { label: t('Go live on YouTube'), act: 'youtube', id: waiting.id },
      dest: true,
    };
  }
  const trouble = troubleOf(facts);
  // Later spreads win: a trouble replaces the calm sentence, and even a primary it sets to
  // undefined clears an earlier one. The note and dest come last, so neither spread can change
  // them.
  return {
    ...shared,
    key: trouble ? 'livetrouble' : 'live',
    dot: trouble ? 'warn' : 'live',
    warn: trouble !== null,
    sub: calmSentence(facts),
    ...besides(facts),
    ...trouble,
    note: isWhereKnown && !canEnd && !isObsLost ? endElsewhere(facts) : undefined,
    dest: enabled.length > 0 || (relay?.destinations.length ?? 0) > 0,
  };
}
