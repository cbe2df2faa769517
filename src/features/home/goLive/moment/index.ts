import { startFailed } from '#shared/startFailed.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { t } from '../../../../i18n/index.ts';
import { spanText } from '../../../../i18n/times.ts';
import { BEFORE_STREAM, readyView, sentNowhere } from './before.ts';
import { endElsewhere, endStream, start, stopButton, turnOn } from './buttons.ts';
import { type Facts, factsOf } from './facts.ts';
import { connectingText, onAirView } from './onAir.ts';
import type { MomentInputs, MomentView, StreamFacts } from './types.ts';

export { destinationNames } from './facts.ts';
export type * from './types.ts';

export const ENDED_SHOWN_FOR = 30 * 60_000;
const SILENT_AFTER = 3;

/** Whether a stream runs, whatever the moment says: without a network it goes on, too. */
export const isStreamOnAir = (inputs: StreamFacts) => factsOf(inputs).isOnAir;

/** Nobody ended it. It may be open again by now. */
const brokenOffText = (isObsConnected: boolean) =>
  isObsConnected
    ? t("Your stream broke off, and OBS didn't bring it back.")
    : t('OBS closed or crashed, so your stream ended.');

function endedView({ lastReport, endedMs, brokeOff, isObsConnected }: Facts): MomentView {
  const { startedAt = 0, endedAt = 0, platforms = [] } = lastReport ?? {};
  const time = spanText(startedAt && endedAt ? endedAt - startedAt : endedMs);
  const lost = lastReport?.findings.find(({ kind }) => kind === 'obs_lost');
  const names = formatList(platforms.map(({ name }) => name));
  return {
    key: 'ended',
    title: t('Stream ended'),
    sub: lost
      ? lost.text
      : brokeOff
        ? brokenOffText(isObsConnected)
        : names
          ? t('Nice one. {time} on {platforms}.', { time, platforms: names })
          : t('Nice one. You streamed for {time}.', { time }),
    primary: { label: t('See full recap'), act: 'recap' },
    secondary: isObsConnected ? start(t('Go live again')) : undefined,
    dismiss: { label: t('Done'), act: 'forgetEnd' },
    box: 'nothing',
  };
}

function whyUnseen({ refusal, isOff, isStopped }: Facts): Pick<MomentView, 'sub' | 'primary' | 'dest'> {
  if (refusal) return { sub: refusal };
  if (isOff) return { sub: t('Sendaro is off, so no platform gets your stream'), primary: turnOn() };
  return {
    sub: isStopped
      ? t('You stopped every platform. Press Start beside one, and it gets your stream again.')
      : t('No platform is on. Switch one on, and it gets your stream at once.'),
    primary: { label: t('Choose platforms'), act: 'platforms' },
    dest: true,
  };
}

/** Each answers its moment, or null when it isn't that one. The first that holds wins. */
const MOMENTS: readonly ((facts: Facts) => MomentView | null)[] = [
  ({ online, relayOn, relay, signedOut, relayFails }) =>
    online && relayOn && !relay && !signedOut && relayFails === 0 ? { key: 'loading', box: 'nothing' } : null,

  ({ online, isOnAir, isSentElsewhere }) =>
    online || (isOnAir && isSentElsewhere)
      ? null
      : {
          key: 'offline',
          title: t("You're offline"),
          sub: t('Check your Wi-Fi or cable. Chat and Go live come back by themselves.'),
          box: isOnAir ? 'stats' : undefined,
        },

  facts =>
    facts.isTest
      ? {
          key: 'test',
          dot: 'starting',
          title: facts.audience.name,
          sub: facts.audience.text,
          primary: { label: t('Go live'), act: 'endTest' },
          ...(facts.canStop
            ? { secondary: stopButton(t('Stop streaming'), t('Click again to stop')) }
            : { note: endElsewhere(facts) }),
          dest: true,
        }
      : null,

  facts =>
    facts.isUnseen
      ? {
          key: 'unseen',
          dot: 'warn',
          warn: true,
          title: t('Nobody sees your stream'),
          secondary: endStream(facts),
          ...whyUnseen(facts),
        }
      : null,

  ({ isConnecting, canStop }) =>
    isConnecting
      ? {
          key: 'starting',
          on: true,
          dot: 'starting',
          title: t('Going live'),
          sub: connectingText(),
          secondary: canStop ? stopButton(t('Stop going live'), t('Click again to stop')) : undefined,
        }
      : null,

  facts => (facts.isOnAir ? onAirView(facts) : null),

  facts => {
    const { obs, now, relayOn } = facts;
    if (!obs || !startFailed(obs, now)) return null;
    return (
      sentNowhere(facts) ?? {
        key: 'notstarted',
        dot: 'warn',
        warn: true,
        title: t('OBS did not start the stream'),
        sub: t('Look at OBS: it says why.'),
        primary: obs.elsewhere ? undefined : { label: t('Show OBS'), act: 'openObs' },
        secondary: start(t('Try again')),
        dest: relayOn,
      }
    );
  },

  ({ relayOn, signedOut }) =>
    relayOn && signedOut
      ? {
          key: 'signedout',
          title: t('Sign in to Sendaro Cloud'),
          sub: t(
            'Your platforms go live through your Sendaro account. Sign in once and this PC remembers it.',
          ),
          primary: { label: t('Sign in'), act: 'platforms', view: 'stream' },
        }
      : null,

  ({ relayOn, relayFails }) =>
    relayOn && relayFails >= SILENT_AFTER
      ? {
          key: 'unreachable',
          title: t("Sendaro isn't answering"),
          sub: t(
            'Your internet is fine; our side is having trouble. We keep trying, and Go live comes back by itself.',
          ),
          note: t('Usually back within a few minutes'),
          help: true,
        }
      : null,

  facts => (facts.endedAt > 0 && facts.now - facts.endedAt < ENDED_SHOWN_FOR ? endedView(facts) : null),

  ...BEFORE_STREAM,
];

/** What the card says and offers: one thing at a time. */
export function streamMoment(inputs: MomentInputs): MomentView {
  const facts = factsOf(inputs);
  for (const momentOf of MOMENTS) {
    const moment = momentOf(facts);
    if (moment) return moment;
  }
  return readyView(facts);
}
