/*
 * Lays out the scene editor in three columns and turns what each reports into a new `customScenes`
 * section for `onChange`. The settings stay with the parent; only the chosen scene, the chosen
 * layer and the scene on trial are state here, held as ids because each edit replaces the objects.
 * An edit of a layer goes through changeLayer to changeScene, which rebuilds the scene list and
 * hands over the whole section. The right column shows the inspector while a layer is chosen, and
 * otherwise the settings of the scene.
 */
import { changeById, removeById } from '#shared/byId.ts';
import '../scene.css';
import './editor.css';
import './narrow.css';
import { useState } from 'react';
import { type CustomScene, type SceneElement, sanitizeSceneElements } from '#shared/settings/customScenes.ts';
import type { Settings } from '#shared/settings/index.ts';
import { MutedText, tellIfFull } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { addLayer, copyLayer, newSceneElement, reorderLayers } from './edits.ts';
import { LayerList } from './LayerList.tsx';
import { SampleScene } from './SampleScene.tsx';
import { SceneCanvas } from './SceneCanvas.tsx';
import { SceneElementInspector } from './SceneElementInspector.tsx';
import { SceneList } from './SceneList.tsx';
import { SceneSettings } from './SceneSettings.tsx';

interface CustomScenesDockProps {
  cfg: Settings['customScenes'];
  onChange: (section: Settings['customScenes']) => void;
  /** Sends what waits to be saved, and answers whether the app has it. */
  saved: () => Promise<boolean>;
  /** What the streaming program calls a browser source. */
  browserSource: string;
}

/** The editor of custom scenes. */
export function CustomScenesDock({ cfg, onChange, saved, browserSource }: CustomScenesDockProps) {
  const { scenes, windowWidth, windowHeight } = cfg;
  const size = { width: windowWidth, height: windowHeight };
  const [sceneId, chooseScene] = useState('');
  const [layerId, chooseLayer] = useState<string>();
  const [trial, setTrial] = useState('');
  // An id that matches nothing, as after its scene was deleted, falls back to the first scene.
  // With no scenes at all this is undefined, and the middle column shows the sample.
  const scene = scenes.find(({ id }) => id === sceneId) ?? scenes[0];
  const layers = scene?.elements ?? [];
  // Not found once the layer is deleted, which brings back the scene's settings without layerId
  // being cleared.
  const layer = layers.find(({ id }) => id === layerId);

  // Finds the scene by identity, so `scene` has to come from this very `scenes` array. The other
  // scenes are passed on as the same objects.
  const changeScene = (fields: Partial<CustomScene>) =>
    onChange({ ...cfg, scenes: scenes.map(one => (one === scene ? { ...one, ...fields } : one)) });
  const changeLayer = (id: string, fields: Partial<SceneElement>) =>
    changeScene({ elements: changeById(layers, id, fields) });
  // Both new and copied layers come through here. A full scene stops before anything changes, so
  // it keeps its selection too. The new id is chosen at once and matches a layer as soon as the
  // parent passes the changed section down.
  function add(added: SceneElement) {
    if (tellIfFull(layers, sanitizeSceneElements.most)) return;
    changeScene({ elements: addLayer(layers, added) });
    chooseLayer(added.id);
  }
  const remove = (id: string) => changeScene({ elements: removeById(layers, id) });

  return (
    <div className="scenes">
      <div className="scenes-columns">
        <div className="scenes-lists">
          <SceneList
            scenes={scenes}
            selected={scene}
            onSelect={id => {
              // A layer belongs to one scene, so its selection is dropped together with the scene.
              chooseScene(id);
              chooseLayer(undefined);
            }}
            onChange={next => onChange({ ...cfg, scenes: next })}
            saved={saved}
            onTry={() => setTrial(scene!.id)}
          />
          {layers.length > 0 && (
            <LayerList
              layers={layers}
              selected={layer?.id}
              onSelect={chooseLayer}
              onReorder={(id, target) => changeScene({ elements: reorderLayers(layers, id, target) })}
              onDelete={remove}
            />
          )}
        </div>
        <div className="scenes-middle">
          {scene ? (
            <SceneCanvas
              scene={scene}
              selected={layer}
              isTried={scene.id === trial}
              onTried={() => setTrial('')}
              {...size}
              onSelect={chooseLayer}
              onUpdate={changeLayer}
              onAdd={type => add(newSceneElement(type))}
              onDelete={remove}
              onDuplicate={id => add(copyLayer(layers.find(one => one.id === id)!))}
            />
          ) : (
            <>
              <MutedText center>{t('Select a scene on the left, or press Add to create one.')}</MutedText>
              <SampleScene width={windowWidth} />
            </>
          )}
        </div>
        <aside className="scenes-inspector">
          {layer ? (
            <SceneElementInspector
              key={layer.id}
              layers={layers}
              layer={layer}
              {...size}
              onChange={fields => changeLayer(layer.id, fields)}
            />
          ) : (
            scene && <SceneSettings scene={scene} onChange={changeScene} browserSource={browserSource} />
          )}
        </aside>
      </div>
    </div>
  );
}
