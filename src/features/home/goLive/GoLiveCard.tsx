/*
 * Renders the home card from which a stream is started and followed. useStreamState turns the
 * platforms and the counts of the last check into a moment, and that moment decides the headline,
 * the buttons and what stands below them. A press either runs its action at once or is held in
 * `counted`, which swaps the headline for the countdown; the countdown's onStart then runs the
 * held action. An open setup replaces all of this until the stream is live. What the countdown
 * finds comes back as `issues` and takes the place of the check rows while it lasts.
 */
import './goLive.css';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { LiveState } from '#shared/live.ts';
import { countsViewers } from '#shared/platforms/list.ts';
import { StatusPill } from '../../../components/controls/index.ts';
import { useSmoothBox } from '../../../components/motion/index.ts';
import { CommunityHelpLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { useHeard } from '../../../services/useHeard.ts';
import type { Verdict } from '../../preflight/index.ts';
import { receivingPlaces } from '../../relay/index.ts';
import type { sortRows } from '../connectionRows.ts';
import { CountUpStat } from '../stats/parts.tsx';
import { useCounted, useLogged, useStreamLog } from '../streamLog.ts';
import { CheckRows } from './CheckRows.tsx';
import { goLiveChecks } from './checks.ts';
import { DestinationPicker } from './DestinationPicker.tsx';
import { type Found, GoLiveCountdown } from './GoLiveCountdown.tsx';
import { HeroLight } from './HeroLight.tsx';
import { MomentButton } from './MomentButton.tsx';
import { destinationNames, type MomentAction, type MomentView } from './moment/index.ts';
import { useMomentActs } from './useMomentActs.ts';
import { type StreamState, useStreamState } from './useStreamState.ts';

/**
 * Told to the parent through onPhase, so it has to stay in step with the order of cases in
 * GoLiveCard.
 */
export type StreamPhase = 'before' | 'live' | 'ended';

/**
 * Holds only where the card has a footer; without one the list is shown whole. Five checks above a
 * footer give three lines and the hint that 2 more stand below.
 */
const SHOWN_ISSUES = 3;

/** How many watch; null where no platform of the stream says so. */
const viewersOf = (state: LiveState | null) => {
  const live = Object.entries(state?.platforms ?? {}).filter(([, platform]) => platform.live);
  // One live platform that reports viewers is enough for the total to show. Null, which hides the
  // figure, needs at least one live platform and none among them that counts. With nobody live the
  // total is still given, or 0 without a state.
  return live.length === 0 || live.some(([id]) => countsViewers(id)) ? (state?.viewers.total ?? 0) : null;
};

function StreamStats() {
  // The supporters figure is worked out during render and not subscribed to itself. That is why
  // the list is listened to below although its rows go unused.
  const { support, counts } = useStreamLog();
  const viewers = useLive('liveState', viewersOf);
  const chatPerMin = useCounted(log => log.counts.linesPerMinute());
  // Their list changes with each of them.
  useLogged(support, rows => rows);
  return (
    <section className="golive-stats" aria-label={t('This stream')} data-light>
      {viewers !== null && <CountUpStat value={viewers} label={t('Watching')} />}
      <CountUpStat value={chatPerMin} label={t('Chats a minute')} />
      <CountUpStat
        value={counts.supporters()}
        label={t('Supporters')}
        tip={t('Each follow, sub, gift and tip counts, so one viewer may be counted several times.')}
      />
    </section>
  );
}

/** `most`: the others stand below the card's own part. */
const Issues = ({ found: { tone, checks }, most }: { found: Found; most: number }) => (
  <section
    className="golive-issues"
    aria-label={tone === 'bad' ? t('Things to fix') : t('Worth a look')}
    data-tone={tone}
    data-light
  >
    <ul>
      {checks.slice(0, most).map(({ group, label }) => (
        <li key={`${group} ${label}`}>{label}</li>
      ))}
    </ul>
    {checks.length > most && (
      <p className="sd-hint">{t('And {count} more below.', { count: checks.length - most })}</p>
    )}
  </section>
);

function Headline({ moment }: { moment: MomentView }) {
  const { title = '', dot, timer, pill, sub, warn } = moment;
  // Parts that are missing are dropped before joining, so no stray full stops are left. The line
  // below the title joins in only for a warning: 'Almost ready' without a pill or a warning is
  // handed on as just that.
  useHeard([title, pill, warn && sub].filter(Boolean).join('. '));
  return (
    <div className="golive-words">
      <div className="golive-title">
        {dot && <i className="golive-dot" data-state={dot} aria-hidden="true" />}
        <h2>{title}</h2>
        {timer && (
          <time className="golive-timer" role="timer">
            {timer}
          </time>
        )}
        {pill && <StatusPill tone="warning">{pill}</StatusPill>}
      </div>
      <p>{sub}</p>
    </div>
  );
}

/** Where the countdown says that the stream goes. After a test, that is where nobody has seen it yet. */
function whereOf({ inputs: { relayOn, relay, obs }, moment }: StreamState, isTest: boolean) {
  if (relayOn && relay) {
    // A planned stream names the destinations that are switched on, whatever state they are in.
    return destinationNames(isTest ? receivingPlaces(relay) : relay.destinations.filter(one => one.enabled));
  }
  // Also reached when the relay is on but there is no relay state yet. The moment's own word goes
  // before the name that OBS reports; with neither, the countdown shows its general line about
  // OBS.
  return moment.whereKey ?? obs?.sendsTo?.name ?? '';
}

export interface GoLiveCardProps {
  platforms: Pick<ReturnType<typeof sortRows>, 'broken' | 'refused' | 'readyChat' | 'onAir'>;
  /** Of the last pre-stream check; null where none counts. */
  verdict: Verdict | null;
  /**
   * Runs after the first render and on each change of phase. A new function identity runs it again
   * too, so pass a stable one.
   */
  onPhase: (phase: StreamPhase) => void;
  /** The setup takes the place of everything else while it is open. */
  setup: ReactNode;
  /** `isFirst`: nothing has been set up yet. */
  onSetup: (isFirst: boolean) => void;
  /**
   * Hears on mount, and again on each change, whether this is the first setup. onSetup in contrast
   * is called unasked just once.
   */
  onFirstSetup: (isFirst: boolean) => void;
  /**
   * Left out while the setup is open and while the moment is still loading.
   */
  footer: ReactNode;
}

/** The one place to go live from: says how the stream stands, and offers the next step. */
export function GoLiveCard(props: GoLiveCardProps) {
  const { platforms, verdict, onPhase, setup, onSetup, onFirstSetup, footer } = props;
  // The moment and the check rows need only the numbers. Null stays null, so that a check that
  // never ran isn't taken for one that found nothing.
  const found = verdict && { fails: verdict.fails.length, warns: verdict.warns.length };
  const state = useStreamState(platforms, found);
  const { inputs, isOnAir, moment } = state;
  const { key, dest, note, help, primary, secondary, dismiss, box } = moment;
  const isNew = key === 'new';
  // From these three moments the stream has no working route yet, so the setup opens as a first
  // one; from the others it is told false.
  const { isBusy, run, toggle } = useMomentActs(state, () =>
    onSetup(isNew || key === 'unfed' || key === 'nowhere'),
  );
  /** What begins when the countdown ends: a stream, or the public part of a test. */
  const [counted, setCounted] = useState<'start' | 'endTest' | null>(null);
  // Kept here and not in the countdown because the list is drawn below it. The countdown sets it,
  // and clears it again when it goes away.
  const [issues, setIssues] = useState<Found | null>(null);
  const card = useRef<HTMLElement>(null);
  const wasNew = useRef(false);
  const smooth = useSmoothBox();

  // Being on air outranks the moment's key, so 'ended' is reported only once the stream is really
  // off.
  const phase = isOnAir ? 'live' : key === 'ended' ? 'ended' : 'before';
  useEffect(() => onPhase(phase), [phase, onPhase]);
  useEffect(() => {
    onFirstSetup(isNew);
    // The setup opens by itself only for the first 'new' moment of this mount. The ref remembers
    // that without a render, so whoever closes the setup isn't sent back into it by the next run
    // of this effect.
    if (!isNew || wasNew.current) return;
    wasNew.current = true;
    onSetup(true);
  }, [isNew, onFirstSetup, onSetup]);
  // Whoever pressed Start Streaming in OBS was faster.
  useEffect(() => {
    // Closing unmounts the countdown together with its timer, so no second start follows. The
    // effect runs when isOnAir changes, which leaves alone a countdown that was opened while
    // already on air.
    if (isOnAir) setCounted(null);
  }, [isOnAir]);

  function press(action: MomentAction) {
    // 'endTest' counts down even on air, because the public part begins with it. The acts that
    // aren't held back run at once.
    const { act } = action;
    // Viewers who wait for the stream to come back wait no longer for that.
    if (act === 'endTest' || (act === 'start' && !isOnAir)) setCounted(act);
    else void run(action);
  }
  // Once the stream is live the setup gives way, even if the parent still passes one.
  const isSettingUp = setup !== null && phase !== 'live';
  // `dest` alone doesn't call for the row: the picker needs relay state to have destinations to
  // list.
  const hasButtons = primary || secondary || note || (dest && inputs.relay);
  const rows = goLiveChecks({ ...inputs, verdict: found });

  return (
    <section
      ref={card}
      className="ui-card golive"
      data-moment={key}
      data-on={moment.on}
      aria-label={t('Stream status')}
    >
      <HeroLight card={card} />
      <div ref={smooth} className="golive-content" data-setup={isSettingUp || undefined}>
        {isSettingUp ? (
          setup
        ) : counted ? (
          <GoLiveCountdown
            where={whereOf(state, counted === 'endTest')}
            onFound={setIssues}
            onStart={() => {
              // The countdown is taken away first. `counted` in the next line still holds the act,
              // since it is this render's constant and the setter changes only the next one.
              setCounted(null);
              void run({ act: counted });
            }}
            onClose={() => setCounted(null)}
          />
        ) : (
          <div className="golive-main-part">
            <Headline moment={moment} />
            {hasButtons && (
              <div className="golive-buttons">
                <MomentButton key={`${key} 1`} isMain action={primary} isBusy={isBusy} onRun={press} />
                <MomentButton key={`${key} 2`} action={secondary} isBusy={isBusy} onRun={press} />
                {dest && inputs.relay && (
                  <DestinationPicker
                    destinations={inputs.relay.destinations}
                    isOn={moment.on === true}
                    isBusy={isBusy}
                    onToggle={toggle}
                  />
                )}
                <MomentButton action={dismiss} isBusy={isBusy} onRun={press} />
                {note && <span className="sd-hint">{note}</span>}
              </div>
            )}
            {help && <CommunityHelpLink />}
          </div>
        )}
        {!isSettingUp &&
          (issues ? (
            <Issues found={issues} most={footer ? SHOWN_ISSUES : issues.checks.length} />
          ) : box === 'stats' ? (
            <StreamStats />
          ) : box === undefined ? (
            <CheckRows rows={rows} isStarting={key === 'starting'} />
          ) : null)}
      </div>
      {!isSettingUp && key !== 'loading' && footer}
    </section>
  );
}
