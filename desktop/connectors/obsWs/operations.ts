import type { ObsInput, ObsScene } from '#shared/contract/integrations.ts';
import { itemsOf, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { findSceneItem, listSceneItems } from './sceneItems.ts';
import type { StudioMode } from './studioMode.ts';

export type AskObs = (type: string, data?: object, timeoutMs?: number) => Promise<Members>;
/** What isn't "toggle" counts as on or off. */
export type Switch = boolean | 'toggle';

/** OBS refuses to start what runs already, and to stop what doesn't run. */
const RUNS = 500;
const STANDS = 501;

/** A request, and the refusal that says that all is as wanted. */
type Turn = readonly [type: string, asWanted?: number];
const RECORDING = new Map<string, Turn>([
  ['start', ['StartRecord', RUNS]],
  ['stop', ['StopRecord', STANDS]],
]);
const REPLAY_BUFFER = new Map<string, Turn>([
  ['start', ['StartReplayBuffer', RUNS]],
  ['stop', ['StopReplayBuffer', STANDS]],
  ['save', ['SaveReplayBuffer']],
]);
async function turn(request: AskObs, [type, asWanted]: Turn): Promise<Members> {
  try {
    return await request(type);
  } catch (refusal) {
    if (asWanted && (refusal as { code?: unknown }).code === asWanted) return {};
    throw refusal;
  }
}

/** What the app asks of OBS, each by its name. All reject with OBS's own words. */
export const obsOperations = (request: AskObs, { airAgain, stillAired }: StudioMode) => ({
  setScene: (sceneName: string) => request('SetCurrentProgramScene', { sceneName }),
  async getCurrentScene() {
    const { sceneName, currentProgramSceneName } = await request('GetCurrentProgramScene');
    return toText(sceneName) || toText(currentProgramSceneName);
  },
  listScenes: async () => itemsOf((await request('GetSceneList')).scenes) as ObsScene[],
  listInputs: async () => itemsOf((await request('GetInputList')).inputs) as ObsInput[],

  /** As viewers have them, where the scene is on air. */
  listSceneItems: async (sceneName: string) =>
    listSceneItems(request, sceneName, await stillAired(sceneName)),

  async setSourceVisible(sceneName: string, sourceName: string, visible: Switch) {
    const item = await findSceneItem(request, sceneName, sourceName);
    const isOn = async () =>
      (await stillAired(item.sceneName))?.get(item.sceneItemId) ??
      (await request('GetSceneItemEnabled', item)).sceneItemEnabled;
    const sceneItemEnabled = visible === 'toggle' ? !(await isOn()) : Boolean(visible);
    const answer = await request('SetSceneItemEnabled', { ...item, sceneItemEnabled });
    await airAgain(sceneName);
    return answer;
  },
  listFilters: async (sourceName: string) =>
    itemsOf((await request('GetSourceFilterList', { sourceName })).filters).map(filter =>
      toText(own(filter, 'filterName')),
    ),
  async setSourceFilterEnabled(sourceName: string, filterName: string, enabled: Switch) {
    const filter = { sourceName, filterName };
    const filterEnabled =
      enabled === 'toggle' ? !(await request('GetSourceFilter', filter)).filterEnabled : Boolean(enabled);
    const answer = await request('SetSourceFilterEnabled', { ...filter, filterEnabled });
    // It may be a scene's.
    await airAgain(sourceName);
    return answer;
  },
  setInputMute: (inputName: string, muted: boolean) =>
    request('SetInputMute', { inputName, inputMuted: Boolean(muted) }),
  /** The text's font and colours stay. */
  setInputText: (inputName: string, text: string) =>
    request('SetInputSettings', { inputName, inputSettings: { text: toText(text) }, overlay: true }),
  refreshBrowserSource: (inputName: string) =>
    request('PressInputPropertiesButton', { inputName, propertyName: 'refreshnocache' }),

  /** Any other mode toggles. */
  setRecording: (mode = '') => turn(request, RECORDING.get(mode) ?? ['ToggleRecord']),
  setReplayBuffer: (mode = '') => turn(request, REPLAY_BUFFER.get(mode) ?? ['ToggleReplayBuffer']),
  startStream: () => request('StartStream'),
  stopStream: () => request('StopStream'),
  getStats: () => request('GetStats'),

  /** A plugin of OBS answers, and says itself when it can't. */
  async vendorRequest(vendorName: string, requestType: string, data: object = {}): Promise<Members> {
    // OBS refuses one that is there and empty.
    const requestData = Object.keys(data).length > 0 ? data : undefined;
    const answer = await request('CallVendorRequest', { vendorName, requestType, requestData });
    const reply = membersOf(answer.responseData);
    if (reply.ok === false) throw new Error(toText(reply.error) || `${vendorName} ${requestType} failed`);
    return reply;
  },
});
