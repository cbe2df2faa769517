/*
 * Lays out the stream info page in two columns, with the editor and presets on one side and the
 * cards that need none of its state on the other.
 */
import './streamInfo.css';
import { AcrossPlatformsCard } from './AcrossPlatformsCard.tsx';
import { EditorCard } from './EditorCard.tsx';
import { MarkerCard } from './MarkerCard.tsx';
import { PresetsCard } from './PresetsCard.tsx';
import { ShieldModeCard } from './ShieldModeCard.tsx';
import { useStreamInfo } from './useStreamInfo.ts';

/** What stands above the stream on every platform. */
export default function StreamInfoPage() {
  // Called once and passed down, so a preset fills the very fields that the editor shows.
  const state = useStreamInfo();
  return (
    <div className="panel-columns">
      <div>
        <EditorCard state={state} />
        <PresetsCard state={state} />
      </div>
      <div>
        <ShieldModeCard />
        <MarkerCard />
        <AcrossPlatformsCard />
      </div>
    </div>
  );
}
