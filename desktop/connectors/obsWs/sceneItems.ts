import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { AskObs } from './operations.ts';

/** One thing that stands in a scene, or in a group there. */
export interface SceneItem {
  name: string;
  /** The scene or the group under which OBS knows it. */
  sceneName: string;
  sceneItemId: unknown;
  /** Of an input; a scene and a group have none. */
  inputKind: string;
  isGroup: boolean;
  /** Its own eye in OBS: one that is on may still be hidden together with its group. */
  isOn: boolean;
  isSeen: boolean;
}

/** Whether items of a scene are on, by their ids. */
export type Switches = ReadonlyMap<unknown, boolean>;

/** `aired`: what isn't as OBS tells it. */
async function read(request: AskObs, type: string, sceneName: string, aired?: Switches) {
  return itemsOf((await request(type, { sceneName })).sceneItems).map((item): SceneItem => {
    const sceneItemId = own(item, 'sceneItemId');
    const isOn = aired?.get(sceneItemId) ?? own(item, 'sceneItemEnabled') !== false;
    return {
      name: toText(own(item, 'sourceName')),
      sceneName,
      sceneItemId,
      inputKind: toText(own(item, 'inputKind')),
      isGroup: own(item, 'isGroup') === true,
      isOn,
      isSeen: isOn,
    };
  });
}

/** What a scene shows, and then what stands in its groups: OBS lists each of those by itself. */
export async function listSceneItems(
  request: AskObs,
  sceneName: string,
  aired?: Switches,
): Promise<SceneItem[]> {
  const items = await read(request, 'GetSceneItemList', sceneName, aired);
  const grouped = await Promise.all(
    items
      .filter(({ isGroup }) => isGroup)
      .map(async group => {
        const within = await read(request, 'GetGroupSceneItemList', group.name);
        return within.map(item => ({ ...item, isSeen: item.isOn && group.isOn }));
      }),
  );
  return [...items, ...grouped.flat()];
}

/** A source of the scene itself, or else of one of its groups. */
export async function findSceneItem(request: AskObs, sceneName: string, sourceName: string) {
  try {
    const { sceneItemId } = await request('GetSceneItemId', { sceneName, sourceName });
    return { sceneName, sceneItemId };
  } catch (refusal) {
    const items = await listSceneItems(request, sceneName).catch(() => []);
    const found = items.find(({ name }) => name === sourceName);
    if (!found) throw refusal;
    return { sceneName: found.sceneName, sceneItemId: found.sceneItemId };
  }
}
