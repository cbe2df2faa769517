import './home.css';
import { Suspense, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { msg } from '#shared/msg.ts';
import { toast } from '../../components/layers/index.ts';
import { Presence } from '../../components/motion/index.ts';
import { revealSearchHit } from '../../components/palette/index.ts';
import { giveFocus } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { isRemoteMode } from '../../services/address.ts';
import { listen, openTab } from '../../services/pageEvents.ts';
import { say } from '../../services/say.ts';
import { useLatest } from '../../services/useLatest.ts';
import { whenCalm } from '../../services/whenCalm.ts';
import { usePlatformFacts } from '../platforms/index.ts';
import { judge, PreflightBar, PreflightResults, usePreflight } from '../preflight/index.ts';
import {
  loadFirstRunSetup,
  SetupLoadingSkeleton,
  SetupPanel,
  SetupSummaryLine,
  takeOpenSetup,
  useSetupChecklist,
} from '../setup/index.ts';
import { EngineDownBanner, useSpeakerBotDown } from '../speech/index.ts';
import { ConnectionChips, NeedsYouCard } from './ConnectionChips.tsx';
import { HomeChatFeed } from './chat/ChatFeed.tsx';
import { homeConnectionRows, sortRows } from './connectionRows.ts';
import { HomeDeck } from './deck/HomeDeck.tsx';
import { HomeGoalCard, useChosenGoal } from './GoalCard.tsx';
import { GoLiveCard, type StreamPhase } from './goLive/GoLiveCard.tsx';
import { useStreamState } from './goLive/useStreamState.ts';
import { ChatStylesNewsCard } from './news/ChatStylesNewsCard.tsx';
import { CommunityInviteCard } from './news/CommunityInviteCard.tsx';
import { StatsCards } from './stats/StatsCards.tsx';
import { StreamLists } from './stats/StreamLists.tsx';
import { useLogged, useStreamLog } from './streamLog.ts';
import { WorthSettingUp, worthSettingUp } from './WorthSettingUp.tsx';

function usePlatformRows() {
  const facts = usePlatformFacts();
  const liveState = useLive('liveState');
  const all = homeConnectionRows({ ...facts, liveState });
  // Viewer counts change each second, and none of it stands here.
  const known = JSON.stringify(all);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it says is all that counts.
  return useMemo(() => ({ all, ...sortRows(all) }), [known]);
}

const scrollToTop = (page: HTMLElement | null) =>
  page?.closest('main')?.scrollTo({ top: 0, behavior: 'smooth' });

/** The setup opens in the card, also for those who ask for it from another page. */
function useSetupFlow(phase: StreamPhase) {
  const page = useRef<HTMLDivElement>(null);
  const [flow, setFlow] = useState<{ isFirst: boolean; isAwaited?: boolean } | null>(null);
  const live = useLatest(phase === 'live');
  const sawStream = useRef(false);
  useLayoutEffect(() => {
    // It has led to this stream, and has nothing more to say.
    if (sawStream.current && phase === 'ended') setFlow(now => (now?.isAwaited ? now : null));
    if (phase !== 'before') sawStream.current = phase === 'live';
  }, [phase]);
  const isOpen = useLatest(flow !== null);
  useEffect(() => {
    // The stream's card takes the place of the guide, whose last button may be far below.
    if (phase === 'live' && isOpen.current) scrollToTop(page.current);
  }, [phase]);
  // Not while drawing: what React draws and throws away would take the request with it.
  useLayoutEffect(() => {
    function openIfAsked() {
      if (!takeOpenSetup()) return;
      setFlow({ isFirst: false, isAwaited: live.current });
      if (live.current) toast(t("You're live. Your setup opens here when the stream ends."), 'info');
      scrollToTop(page.current);
    }
    openIfAsked();
    const stops = [
      listen('sendaro:open-setup', openIfAsked),
      listen('sendaro:close-setup', () => setFlow(null)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return {
    page,
    flow,
    open: useCallback((isFirst: boolean) => setFlow({ isFirst }), []),
    close: () => setFlow(null),
  };
}

function Dashboard() {
  const checklist = useSetupChecklist();
  const rows = usePlatformRows();
  const { needy, healthy } = rows;
  const [phase, setPhase] = useState<StreamPhase>(rows.onAir.length > 0 ? 'live' : 'before');
  const [isFirstSetup, setFirstSetup] = useState(false);
  const check = usePreflight({ onReport: () => checklist.markSeen('preflight') });
  const verdict = useMemo(() => check.report && judge(check.report), [check.report]);
  const goal = useChosenGoal();
  const speakerBot = useSpeakerBotDown();

  const isLive = phase === 'live';
  const { page, flow, open, close } = useSetupFlow(phase);
  const isEnded = phase === 'ended';
  const isBefore = phase === 'before';
  const hasWorth = worthSettingUp(checklist).length > 0;
  const shownGoal = needy.length === 0 ? goal : null;

  const latest = useLatest(check);
  useEffect(() => {
    // From here on the room is for chat, unless somebody has just asked for the check.
    if (isLive && !latest.current.isRunning) latest.current.setOpen(false);
  }, [isLive]);

  return (
    <div ref={page} className="home">
      <div className="home-first">
        <GoLiveCard
          platforms={rows}
          verdict={isBefore ? verdict : null}
          onPhase={setPhase}
          setup={flow && <SetupPanel first={flow.isFirst} onClose={close} />}
          onSetup={open}
          onFirstSetup={setFirstSetup}
          // Whoever asks for the check sees it, also while a stream runs.
          footer={
            (isBefore || check.isOpen) && (
              <PreflightBar
                check={check}
                trailing={isBefore && !isFirstSetup && <SetupSummaryLine onChange={() => open(false)} />}
              />
            )
          }
        />
        <PreflightResults check={check} />
        {speakerBot && <EngineDownBanner down={speakerBot} onOpenSetup={() => openTab('ttsEngine')} />}
        {!isLive && <ChatStylesNewsCard />}
        {isEnded && <CommunityInviteCard />}
        <Presence show={needy.length > 0}>
          <NeedsYouCard needy={needy} healthy={healthy} />
        </Presence>
        {/* Also when the stream has ended, while viewers say goodbye. */}
        <div className="home-row">
          <HomeChatFeed
            isLive={isLive}
            rows={rows.all}
            needy={needy}
            chips={
              <ConnectionChips
                rows={rows.all}
                notSetUp={rows.notSetUp}
                isLive={isLive}
                canAdd={!isLive && !flow}
              />
            }
          />
          {/* The website can't press its keys. */}
          {!isRemoteMode && <HomeDeck />}
        </div>
      </div>
      {!isEnded && (shownGoal || isLive || hasWorth) && (
        <div className="home-row">
          {shownGoal && <HomeGoalCard goal={shownGoal} />}
          {isLive ? <StreamLists isLive /> : hasWorth && <WorthSettingUp checklist={checklist} />}
        </div>
      )}
      {isEnded && <StreamLists isLive={false} />}
      {isLive && <StatsCards rows={rows.all} />}
      {isEnded && hasWorth && <WorthSettingUp checklist={checklist} />}
    </div>
  );
}

const ignore = () => {};

/** Somebody new sees nothing but the way to chat on stream. */
function FirstSteps() {
  const platforms = usePlatformRows();
  // OBS and the simulcast know of a stream before any platform does, which may never tell.
  const { isOnAir } = useStreamState(platforms);
  const { chat, counts } = useStreamLog();
  const rows = useLogged(chat, lines => lines);
  const [isGuideOpen, setGuideOpen] = useState(false);
  const { sourceChosen } = useSetupChecklist();
  const heading = useLatest(sourceChosen ? msg('Connect where you stream') : msg('What do you stream with?'));
  useEffect(() => {
    // Whoever finishes these steps by the Setup button has asked for nothing else.
    takeOpenSetup();
    // They are the setup that the page list leads to.
    return listen('sendaro:open-setup', () => takeOpenSetup() && revealSearchHit(heading.current));
  }, []);
  const FirstRunSetup = loadFirstRunSetup();
  if (isGuideOpen) {
    return (
      <div className="ui-card">
        <SetupPanel first onClose={() => setGuideOpen(false)} />
      </div>
    );
  }
  return (
    <div className="home">
      {/* Whoever goes live in the middle of it can end the stream, too. */}
      {isOnAir && (
        <GoLiveCard
          platforms={platforms}
          verdict={null}
          onPhase={ignore}
          setup={null}
          onSetup={ignore}
          onFirstSetup={ignore}
          footer={null}
        />
      )}
      <Suspense fallback={<SetupLoadingSkeleton />}>
        <FirstRunSetup
          platforms={platforms.all}
          chat={rows}
          lines={counts.lines()}
          isOnAir={isOnAir}
          onGuide={() => setGuideOpen(true)}
        />
      </Suspense>
    </div>
  );
}

/** The checklist needs a moment at the very first start. */
const PATIENCE_MS = 4000;

/** What the window opens with: going live, everybody's chat, and what needs the streamer. */
export default function HomePage() {
  const { ready, showStage, sourceChosen } = useSetupChecklist();
  const [isPatient, setPatient] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setPatient(false), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  const isFirst = useRef(true);
  useLayoutEffect(() => {
    // Each screen begins at its top, wherever the button stood that led to it.
    document.querySelector('main')?.scrollTo(0, 0);
    const wasFirst = isFirst.current;
    isFirst.current = !ready;
    // That button is gone, and with it the place where whoever listens was.
    const step = sourceChosen ? '[aria-current="step"] h3' : '.begin h2';
    const heading = document.querySelector(showStage ? step : '.golive h2');
    if (wasFirst) return undefined;
    giveFocus(heading);
    // All else on the page is new, too: some screen readers miss where they are.
    return showStage ? undefined : whenCalm(() => say(heading?.textContent ?? ''));
  }, [ready, showStage, sourceChosen]);
  if (!ready && isPatient) return <SetupLoadingSkeleton />;
  return showStage ? <FirstSteps /> : <Dashboard />;
}
