import './scene.css';
import { useEffect, useState } from 'react';
import type { CustomScene } from '#shared/settings/customScenes.ts';
import { phasesOf, type SceneContext } from './plays.ts';
import { type Phase, SceneLayer } from './SceneLayer.tsx';

interface ScenePlayerProps {
  scene: CustomScene;
  context: SceneContext;
  /** Of the canvas on which it was made, in pixels. */
  width: number;
}

/** Plays a scene once, from the moment when it is drawn. */
export function ScenePlayer({ scene, context, width }: ScenePlayerProps) {
  const [phase, setPhase] = useState<Phase>('enter');
  // What the streamer edits meanwhile is seen at once, but nothing begins anew.
  const [{ loopAt, exitAt }] = useState(() => phasesOf(scene));
  useEffect(() => {
    const steps = [setTimeout(setPhase, loopAt, 'loop'), setTimeout(setPhase, exitAt, 'exit')];
    return () => steps.forEach(clearTimeout);
  }, [loopAt, exitAt]);

  return (
    <div className="scene" style={{ opacity: scene.opacity }}>
      {scene.elements.map(layer => (
        <SceneLayer key={layer.id} layer={layer} context={context} width={width} phase={phase} />
      ))}
    </div>
  );
}
