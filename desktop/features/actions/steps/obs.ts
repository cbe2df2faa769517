import { cut } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { orError, type Step, type Steps } from './step.ts';

interface Deps {
  obs: ObsWs;
  /** Starts and ends the stream, where the streamer lets actions do it. */
  stream: { fromAction(mode: string): Promise<unknown> };
}

function switchOf(choice: string, on: string, off: string) {
  if (choice === on) return true;
  return choice === off ? false : 'toggle';
}

/** Scenes, sources and outputs of OBS. */
export function createObsSteps({ obs, stream }: Deps): Steps {
  const act = (step: Step) => orError('obs error', step);
  const vertical = (step: Step) => orError('obs vertical error', step);
  const source = (visible: boolean | 'toggle') =>
    act(async ({ step, stored, fill, log }) => {
      await obs.setSourceVisible(fill('scene', 'name'), fill('source', 'name'), visible);
      log(`obs ${step.type} ${stored('scene')}/${stored('source')}`);
    });

  return {
    obs_scene: act(async ({ stored, fill, log }) => {
      await obs.setScene(fill('scene', 'name'));
      log(`obs scene -> ${stored('scene')}`);
    }),
    obs_source_show: source(true),
    obs_source_hide: source(false),
    obs_source_toggle: source('toggle'),
    obs_mute: act(async ({ stored, fill, isOn, log }) => {
      await obs.setInputMute(fill('source', 'name'), isOn('muted'));
      log(`obs mute ${stored('source')}=${isOn('muted')}`);
    }),
    obs_refresh_browser: act(async ({ stored, fill, log }) => {
      await obs.refreshBrowserSource(fill('source', 'name'));
      log(`obs refresh ${stored('source')}`);
    }),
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
    obs_filter: act(async ({ stored, fill, choice, log }) => {
      const enabled = choice('enabled', 'toggle');
      await obs.setSourceFilterEnabled(
        fill('source', 'name'),
        fill('filter', 'name'),
        switchOf(enabled, 'true', 'false'),
      );
      log(`obs filter ${stored('source')}/${stored('filter')} = ${enabled}`);
    }),
    obs_set_text: act(async ({ stored, fill, log }) => {
      const text = fill('text');
      await obs.setInputText(fill('source', 'name'), text);
      log(`obs text ${stored('source')} -> "${cut(text, 60)}"`);
    }),

    obs_vertical_scene: vertical(async ({ fill, log }) => {
      const scene = fill('scene', 'name');
      await obs.setVerticalScene(scene);
      log(`obs vertical scene -> ${scene}`);
    }),
    obs_vertical_source: vertical(async ({ fill, choice, log }) => {
      const [scene, source, visible] = [
        fill('scene', 'name'),
        fill('source', 'name'),
        choice('visible', 'toggle'),
      ];
      await obs.setVerticalSourceVisible(scene, source, switchOf(visible, 'show', 'hide'));
      log(`obs vertical ${visible} ${scene || '(on air)'}/${source}`);
    }),
    obs_vertical_mute: vertical(async ({ fill, isOn, log }) => {
      const source = fill('source', 'name');
      await obs.setVerticalMute(source, isOn('muted'));
      log(`obs vertical mute ${source}=${isOn('muted')}`);
    }),
    obs_vertical_virtualcam: vertical(async ({ choice, log }) => {
      const mode = choice('mode', 'toggle');
      const { active } = await obs.setVerticalVirtualCam(mode);
      log(`obs vertical virtual camera ${mode} -> ${active ? 'on' : 'off'}`);
    }),
  };
}
