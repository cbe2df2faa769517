/*
 * Turns steps of actions into calls to OBS and logs what was done. Names of scenes, sources and
 * filters are first settled by the call's own name helper, which gets a check against the names
 * that OBS lists at that moment. Then the OBS call is awaited, and only after it comes the log
 * line, so a call that throws logs no success. Every step but obs_stream is wrapped by orError,
 * with one label for the main canvas and another for the vertical one.
 */
import { cut } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { ON_SCREEN } from '../expand.ts';
import { type Call, orError, type Step, type Steps } from './step.ts';

interface Deps {
  obs: ObsWs;
  /** Starts and ends the stream, where the streamer lets actions do it. */
  stream: { fromAction(mode: string): Promise<unknown> };
}

/**
 * Whatever is neither of the two words toggles: with "show" and "hide", "show" gives true, "hide"
 * gives false, and an empty choice gives "toggle".
 */
function switchOf(choice: string, on: string, off: string) {
  if (choice === on) return true;
  return choice === off ? false : 'toggle';
}

/** Scenes, sources and outputs of OBS. */
export function createObsSteps({ obs, stream }: Deps): Steps {
  const act = (step: Step) => orError('obs error', step);
  const vertical = (step: Step) => orError('obs vertical error', step);
  // Called from within the checks, so OBS is asked for its list only when a check runs, and
  // nothing is remembered between steps.
  const sceneNames = async () => (await obs.listScenes()).map(({ sceneName }) => sceneName);
  const sourceNames = async () => (await obs.listInputs()).map(({ inputName }) => inputName);

  const sceneOf = ({ name }: Call) => name('scene', async typed => (await sceneNames()).includes(typed));
  /** A scene may be a source of another one. */
  const sourceOf = ({ name }: Call) =>
    name('source', async typed => [...(await sourceNames()), ...(await sceneNames())].includes(typed));
  // The vertical canvas has a list of scenes of its own, so a name from the main canvas doesn't
  // count here.
  const verticalSceneOf = ({ name }: Call) =>
    name('scene', async typed => (await obs.listVerticalScenes()).includes(typed));

  // Makes the three steps that show, hide and toggle. They differ in nothing but this value.
  const source = (visible: boolean | 'toggle') =>
    act(async call => {
      const { step, stored, name, log } = call;
      // Has to come first: the source is looked for among the items of this very scene.
      const scene = await sceneOf(call);
      // It may be a group, too.
      const source = await name('source', async typed =>
        (await obs.listSceneItems(scene)).some(item => item.name === typed),
      );
      await obs.setSourceVisible(scene, source, visible);
      log(`obs ${step.type} ${stored('scene')}/${stored('source')}`);
    });

  return {
    obs_scene: act(async call => {
      await obs.setScene(await sceneOf(call));
      call.log(`obs scene -> ${call.stored('scene')}`);
    }),
    obs_source_show: source(true),
    obs_source_hide: source(false),
    obs_source_toggle: source('toggle'),
    obs_mute: act(async call => {
      const { stored, isOn, log } = call;
      await obs.setInputMute(await sourceOf(call), isOn('muted'));
      log(`obs mute ${stored('source')}=${isOn('muted')}`);
    }),
    obs_refresh_browser: act(async call => {
      await obs.refreshBrowserSource(await sourceOf(call));
      call.log(`obs refresh ${call.stored('source')}`);
    }),
    // Catches its own errors instead of using act, so that the notice names the mode that wasn't
    // carried out.
    async obs_stream({ choice, log, failed }) {
      const mode = choice('mode', 'start');
      try {
        await stream.fromAction(mode);
        log(`obs stream ${mode}`);
      } catch (error) {
        failed(`obs stream ${mode} not done: ${(error as Error).message}`);
      }
    },
    obs_recording: act(async ({ choice, log }) => {
      const mode = choice('mode', 'toggle');
      await obs.setRecording(mode);
      log(`obs recording ${mode}`);
    }),
    obs_replay_buffer: act(async ({ choice, log }) => {
      const mode = choice('mode', 'save');
      await obs.setReplayBuffer(mode);
      log(`obs replay ${mode}`);
    }),
    obs_filter: act(async call => {
      const { stored, name, choice, log } = call;
      const enabled = choice('enabled', 'toggle');
      const source = await sourceOf(call);
      // Filters are listed by source, so the source must be settled before the filter's name can
      // be checked.
      const filter = await name('filter', async typed => (await obs.listFilters(source)).includes(typed));
      // The choice is a text, and OBS gets a boolean for "true" and "false". Anything else
      // toggles.
      await obs.setSourceFilterEnabled(source, filter, switchOf(enabled, 'true', 'false'));
      log(`obs filter ${stored('source')}/${stored('filter')} = ${enabled}`);
    }),
    obs_set_text: act(async call => {
      const { stored, fill, log } = call;
      // Filled before OBS is asked for anything: if filling throws, the text on screen stays as it
      // was.
      const text = fill('text', ON_SCREEN);
      await obs.setInputText(await sourceOf(call), text);
      // Only the log is cut to 60 characters. OBS has got the whole text.
      log(`obs text ${stored('source')} -> "${cut(text, 60)}"`);
    }),

    obs_vertical_scene: vertical(async call => {
      const scene = await verticalSceneOf(call);
      await obs.setVerticalScene(scene);
      call.log(`obs vertical scene -> ${scene}`);
    }),
    obs_vertical_source: vertical(async call => {
      const { choice, log } = call;
      // The scene is checked against the vertical canvas, the source against the sources and
      // scenes of the main one.
      const [scene, source] = [await verticalSceneOf(call), await sourceOf(call)];
      const visible = choice('visible', 'toggle');
      await obs.setVerticalSourceVisible(scene, source, switchOf(visible, 'show', 'hide'));
      // The scene may be empty here, which the log shows as "(on air)".
      log(`obs vertical ${visible} ${scene || '(on air)'}/${source}`);
    }),
    obs_vertical_mute: vertical(async call => {
      const { isOn, log } = call;
      const source = await sourceOf(call);
      await obs.setVerticalMute(source, isOn('muted'));
      log(`obs vertical mute ${source}=${isOn('muted')}`);
    }),
    obs_vertical_virtualcam: vertical(async ({ choice, log }) => {
      const mode = choice('mode', 'toggle');
      // "toggle" doesn't tell how it ended, so the log takes the state from the answer.
      const { active } = await obs.setVerticalVirtualCam(mode);
      log(`obs vertical virtual camera ${mode} -> ${active ? 'on' : 'off'}`);
    }),
  };
}
