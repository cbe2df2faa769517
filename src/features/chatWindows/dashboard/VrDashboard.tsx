/*
 * Puts the dashboard window together: it creates the page handed to `PageProvider`, and shows the
 * top bar above the cards that the `vrDashboard` setting turns on. It also holds the id of the
 * pill that last succeeded, shared through the `Pressed` context. A pill sets the id and a timer
 * here clears it, so no two pills show a tick at once.
 */
import './dashboard.css';
import { useEffect, useMemo, useState } from 'react';
import { Toaster, TooltipLayer } from '../../../components/layers/index.ts';
import { PageProvider, useSetting } from '../../../live/index.tsx';
import { createWindow } from '../../../live/window.ts';
import { ChatPlatformsCard } from './ChatPlatformsCard.tsx';
import { ConnectionsCard } from './ConnectionsCard.tsx';
import { ModulesCard } from './ModulesCard.tsx';
import { Pressed } from './Pill.tsx';
import { SpeechCard } from './SpeechCard.tsx';
import { SystemCard } from './SystemCard.tsx';
import { TestCard } from './TestCard.tsx';
import { TopBar } from './TopBar.tsx';
import { TopLikersCard } from './TopLikersCard.tsx';
import { VrFiltersCard } from './VrFiltersCard.tsx';
import { WatchersCard } from './WatchersCard.tsx';

// Inside OBS it is a window for the streamer too, and no overlay.
document.documentElement.dataset.surface = 'app';

/**
 * Created once as the module loads, so a new render keeps the same page.
 */
const page = createWindow();

/**
 * Pairs a flag in `vrDashboard` with the card it shows; the order here is the order on screen.
 */
const CARDS = [
  ['showWatchers', WatchersCard],
  ['showTopLikers', TopLikersCard],
  ['showQuickCommands', SpeechCard],
  ['showConnections', ConnectionsCard],
  ['showModules', ModulesCard],
  ['showChatPlatformFilter', ChatPlatformsCard],
  ['showVrFilter', VrFiltersCard],
  ['showTest', TestCard],
  ['showSystem', SystemCard],
] as const;

/**
 * A component of its own, so that its `useSetting` runs beneath the `PageProvider` that
 * `VrDashboard` renders.
 */
function Cards() {
  const shown = useSetting('vrDashboard');
  return CARDS.map(([key, Card]) => shown[key] && <Card key={key} />);
}

/** A small window over the game, to watch and steer the stream from inside VR. */
export default function VrDashboard() {
  const [last, setLast] = useState('');
  // Takes the tick away after 650 ms. If another pill succeeds sooner, the cleanup drops the old
  // timer, which would otherwise cut the new tick short. The same pill succeeding again in that
  // time changes no state, so its timer isn't restarted.
  useEffect(() => {
    if (!last) return;
    const timer = setTimeout(setLast, 650, '');
    return () => clearTimeout(timer);
  }, [last]);
  // Keeps one tuple until `last` changes; a new one on each render would redraw every pill that
  // reads the context.
  const pressed = useMemo(() => [last, setLast] as const, [last]);
  return (
    <PageProvider page={page}>
      <Pressed value={pressed}>
        <div className="vr-dashboard">
          <TopBar />
          <main>
            <Cards />
          </main>
        </div>
      </Pressed>
      <Toaster />
      <TooltipLayer />
    </PageProvider>
  );
}
