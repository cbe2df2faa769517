import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CustomScene } from '#shared/settings/customScenes.ts';
import { useLatest } from '../../../../services/useLatest.ts';
import { ScenePlayer } from '../ScenePlayer.tsx';

/** Who sets off a test. */
export const VIEWER = { user: 'TestViewer', platform: 'twitch', avatarUrl: null };

interface SceneTrialProps {
  scene: CustomScene;
  /** The size of the stream, in pixels. */
  width: number;
  height: number;
  onEnd: () => void;
}

/** Plays a scene where it is edited, and nowhere else. */
export function SceneTrial({ scene, width, height, onEnd }: SceneTrialProps) {
  const place = useRef<HTMLDivElement>(null);
  const [scale, setScale] = useState(0);
  useLayoutEffect(() => setScale(place.current!.offsetWidth / width), [width]);
  // What is edited meanwhile doesn't make it longer.
  const [durationMs] = useState(scene.durationMs);
  const end = useLatest(onEnd);
  useEffect(() => {
    const timer = setTimeout(() => end.current(), durationMs);
    return () => clearTimeout(timer);
  }, [durationMs]);
  return (
    <div ref={place} className="canvas-trial">
      <div style={{ '--scene-width': `${width}px`, width, height, transform: `scale(${scale})` }}>
        <ScenePlayer scene={scene} context={VIEWER} width={width} />
      </div>
    </div>
  );
}
