import { clockTime } from '#shared/clockTime.ts';
import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { destinationName, hasFailed, leftOut, needsOf } from '../../../relay/index.ts';
import { keysLacking } from './before.ts';
import { endElsewhere, endStream, start } from './buttons.ts';
import { destinationNames, type Facts, namesOf } from './facts.ts';
import type { MomentAction, MomentView } from './types.ts';

const SHORT_DROP_MS = 60_000;
const VERTICAL_COMES_MS = 20_000;

interface Trouble {
  sub: string;
  pill: string;
  primary?: MomentAction;
}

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
  return relay?.where === 'pc' && relay.obsMode === 'main'
    ? `${where} ${t('End the stream and go live again, and Sendaro gets it.')}`
    : where;
}

function passedByTrouble(facts: Facts): Trouble | null {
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
    sub: `${sentence} ${whyPassedBy(facts)}`.trim(),
    pill: t('Not live on {platforms}', { platforms }),
    primary: {
      label: isOutOfReach ? t('Send from Sendaro Cloud') : t('See why'),
      act: 'platforms',
      view: 'stream',
    },
  };
}

/** Whoever takes the upright picture gets nothing of the other one. */
function verticalTrouble({ isPassedBy, relay, inState, liveMs }: Facts): Trouble | null {
  const isMainAlone = relay?.feeds.main.online === true && !relay.feeds.vertical.online;
  const waiting = inState('waiting').filter(({ feed }) => feed === 'vertical');
  if (!waiting[0] || !isMainAlone || isPassedBy || liveMs < VERTICAL_COMES_MS) return null;
  const platforms = destinationNames(waiting);
  return {
    sub: t(
      'No vertical stream comes in for {platforms}. Send one with the Sendaro plugin for OBS, or set the canvas to Horizontal.',
      { platforms },
    ),
    pill: t('Not live on {platforms}', { platforms }),
    primary: {
      label: t('Fix {platform}', { platform: destinationName(waiting[0]) }),
      act: 'platforms',
      view: waiting[0].platform,
    },
  };
}

/** What viewers notice, the worst first. */
function troubleOf(facts: Facts): Trouble | null {
  const {
    now,
    online,
    isHeld,
    relay,
    inState,
    watchable,
    who,
    isObsApp,
    isVideo,
    obs,
    isObsConnected,
    isObsLost,
    isLinkLost,
    dropWarnPct,
  } = facts;
  const fine =
    watchable.length > 1
      ? t('{platforms} are fine.', { platforms: destinationNames(watchable) })
      : watchable.length === 1 && t('{platforms} is fine.', { platforms: destinationNames(watchable) });
  const say = (...parts: (string | false)[]) => parts.filter(Boolean).join(' ');
  const bringBack = (): MomentAction | undefined => {
    if (!isObsApp || isVideo || obs?.elsewhere) return;
    return isObsConnected ? start(t('Go live again')) : { label: t('Open {who}', { who }), act: 'openObs' };
  };
  const { exposed, notice = '', error: refusal = '' } = relay?.youtubeLive?.auto ?? {};
  const onYoutube = (pill: string, sub = notice): Trouble => ({
    sub,
    pill,
    primary: { label: t('Fix {platform}', { platform: 'YouTube' }), act: 'platforms', view: 'youtube' },
  });
  if (!online) {
    return { sub: t('Your stream may go on. Chat comes back by itself.'), pill: t("You're offline") };
  }
  if (exposed) return onYoutube(t('Anyone can watch you on YouTube'));
  if (isHeld) {
    return {
      sub:
        relay?.keptOut ??
        t("{who} dropped, so your viewers see your BRB screen until it's back.", { who: capitalize(who) }),
      pill: t('Viewers see your BRB screen'),
      primary: obs?.active ? undefined : bringBack(),
    };
  }
  if (isObsLost) {
    const name = { who: capitalize(who) };
    return {
      sub: t('{who} closed in the middle of your stream, so your viewers see nothing new.', name),
      pill: t('{who} stopped', name),
      primary: bringBack(),
    };
  }
  // The same words as in its notice.
  if (obs?.state === 'reconnecting') {
    return {
      sub: t('OBS lost its connection, and tries again by itself.'),
      pill: t('Your stream dropped'),
    };
  }
  const passedBy = passedByTrouble(facts);
  if (passedBy) return passedBy;
  const failed = inState('failed', 'reconnecting').filter(hasFailed);
  if (failed[0]) {
    const [first] = failed;
    const label = destinationName(first);
    return {
      sub: say(first.error?.message ?? t('{platform} refused the stream.', { platform: label }), fine),
      pill: t('Not live on {platforms}', { platforms: destinationNames(failed) }),
      primary: {
        label: t('Fix {platform}', { platform: label }),
        act: 'platforms',
        view: first.platform,
      },
    };
  }
  const back = inState('reconnecting');
  // It has never had the stream, or not for so long that this is no short drop.
  const lasting = back.filter(
    ({ wasLive, downSince = 0, error }) =>
      error && (!wasLive || (downSince > 0 && now - downSince >= SHORT_DROP_MS)),
  );
  if (lasting[0]) {
    return {
      sub: say(lasting[0].error?.message ?? '', fine),
      pill: t('Not live on {platforms}', { platforms: destinationNames(lasting) }),
    };
  }
  if (back.length > 0) {
    const platforms = destinationNames(back);
    return {
      sub: say(
        back.length > 1
          ? t("{platforms} dropped for a moment and we're reconnecting them.", { platforms })
          : t("{platforms} dropped for a moment and we're reconnecting it.", { platforms }),
        fine,
      ),
      pill: t('{platforms} reconnecting', { platforms }),
    };
  }
  const vertical = verticalTrouble(facts);
  if (vertical) return vertical;
  const lacking = keysLacking(facts);
  if (lacking) {
    const { sub, primary, platforms } = lacking;
    return { sub, primary, pill: t('Not live on {platforms}', { platforms }) };
  }
  if (refusal && inState('live').length > watchable.length) {
    return onYoutube(t('Not live on {platforms}', { platforms: 'YouTube' }), say(refusal, fine));
  }
  const [late] = needsOf(relay).filter(({ id }) => id === 'upload');
  if (late) {
    return {
      sub: late.detail,
      pill: late.title,
      primary: { label: t('Choose platforms'), act: 'platforms' },
    };
  }
  // It shows the stream to fewer than the streamer wants.
  if (notice) return onYoutube(t('YouTube changed who can watch'));
  if (isLinkLost) {
    return { sub: t('Lost the link to OBS, your stream may go on.'), pill: t('No link to OBS') };
  }
  if (!obs?.active || obs.droppedPct < dropWarnPct) return null;
  return {
    sub: t('Your internet is unsteady, so viewers may see buffering. Pausing big downloads usually helps.'),
    pill: t('Internet unsteady'),
  };
}

function calmSentence({ inState, watchable, onAir, quiet, readyChat }: Facts) {
  const live = inState('live');
  // A phone may stream to one more.
  const others = onAir.filter(({ key }) => !live.some(({ platform }) => platform === key));
  const platforms = namesOf([...watchable.map(one => ({ label: destinationName(one) })), ...others]);
  if (quiet && readyChat.length === 0) {
    return platforms
      ? t('On {platforms}.', { platforms })
      : t('Connect a platform to see its chat here and go live from one place.');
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
  const { isHeld, isRefused, inState, relay, liveMs, isObsConnected, canEnd, isObsLost } = facts;
  const { phone, enabled, endsInCloud } = facts;
  // Else it comes from a place that nobody here knows.
  const isWhereKnown = phone || !isObsConnected || endsInCloud !== null;
  const shared = {
    on: true,
    title: isRefused ? t('Nobody sees your stream') : t('Live'),
    timer: liveMs > 0 ? clockTime(liveMs) : undefined,
    secondary: endStream(facts),
    box: 'stats',
  } as const;
  const { waiting: [waiting] = [], auto } = relay?.youtubeLive ?? {};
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
  return {
    ...shared,
    key: trouble ? 'livetrouble' : 'live',
    dot: trouble ? 'warn' : 'live',
    warn: trouble !== null,
    sub: calmSentence(facts),
    ...trouble,
    note: isWhereKnown && !canEnd && !isObsLost ? endElsewhere(facts) : undefined,
    dest: enabled.length > 0 || (relay?.destinations.length ?? 0) > 0,
  };
}
