import '../../overlay/page.css';
import { CustomScenes } from './scenes/CustomScenes.tsx';

/** The streamer's own scenes, in OBS or in a window above the game. */
export default function CustomScenesOverlay() {
  return (
    <div className="overlay-page">
      <CustomScenes />
    </div>
  );
}
