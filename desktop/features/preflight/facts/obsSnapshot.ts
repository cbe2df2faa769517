import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';

const SOURCE_MS = 3000;

/** What there is in OBS. */
export interface ObsSnapshot {
  scenes: readonly string[];
  /** All that a step can name as a source. Groups and scenes may stand in scenes, too. */
  sources: ReadonlySet<string>;
  /** What stands in each scene; one that OBS doesn't tell of is missing. */
  inScene: ReadonlyMap<string, ReadonlySet<string>>;
  browserSources: readonly { name: string; url: string }[];
  /** There are more scenes and sources, which OBS tells of only while they are open. */
  hasOtherCollections: boolean;
}

export type AskedObs = Pick<
  ObsWs,
  'isConnected' | 'request' | 'getCurrentScene' | 'listScenes' | 'listInputs' | 'listSceneItems'
>;

/** Fails when OBS can't be read. */
export async function readObs(obs: AskedObs): Promise<ObsSnapshot> {
  const [scenes, inputs, groups, collections] = await Promise.all([
    obs.listScenes(),
    obs.listInputs(),
    // No list of scenes or inputs names them.
    obs.request('GetGroupList').then(answer => itemsOf(answer.groups).map(toText)),
    obs.request('GetSceneCollectionList').then(answer => itemsOf(answer.sceneCollections)),
  ]);
  const sceneNames = scenes.map(({ sceneName }) => sceneName);
  const browserSources = await Promise.all(
    inputs
      .filter(({ inputKind }) => inputKind === 'browser_source')
      .map(({ inputName: name }) =>
        obs.request('GetInputSettings', { inputName: name }, SOURCE_MS).then(
          answer => ({ name, url: toText(own(answer.inputSettings, 'url')) }),
          () => null,
        ),
      ),
  );
  const inScene = new Map<string, ReadonlySet<string>>();
  await Promise.all(
    sceneNames.map(async scene => {
      const items = await obs.listSceneItems(scene).catch(() => null);
      if (items) inScene.set(scene, new Set(items.map(({ name }) => name)));
    }),
  );
  return {
    scenes: sceneNames,
    inScene,
    sources: new Set([...inputs.map(({ inputName }) => inputName), ...sceneNames, ...groups]),
    browserSources: browserSources.filter(source => source !== null),
    hasOtherCollections: collections.length > 1,
  };
}
