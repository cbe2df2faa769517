/*
 * Builds a table of handlers around one shared state object. A handler looks up what the request
 * names through small helpers, then returns response data, returns undefined for none, or throws
 * through `refuse` with a code that the caller turns into a failed status. Changes to scenes,
 * outputs and profiles are told as events; those of outputs wait for a microtask, so that the
 * answer goes out first. What must outlast a single request but isn't part of the state, such as a
 * running transition, is kept in the closure.
 */
import { isObject, type Members, own, toText } from '#shared/settings/rules.ts';
import { answerPlugin } from './plugin.ts';
import type { ObsItem, ObsState } from './state.ts';

export type Tell = (eventType: string, eventData: object) => void;
export type ObsAnswer = (data: Members) => object | undefined;

/** OBS refuses with a number, and mostly with words. */
export function refuse(code: number, comment?: string): never {
  // The code travels on the error itself, where the caller's catch reads it. Without words the
  // message is empty, and the status then carries no comment.
  throw Object.assign(new Error(comment), { code });
}

/** OBS has its names in the streamer's language. */
const CUT = 'Schnitt';

/** So long OBS answers that it streams, once it has told the end. */
const TRAILS_MS = 20;

/**
 * Cuts the time of day out of the ISO text: 3,723,004 ms becomes 01:02:03.004. After 24 hours it
 * starts from zero again.
 */
const timecode = (ms: number) => `${new Date(ms).toISOString().slice(11, 23)}`;

/** What OBS answers to each request, by its type. What it changes is told as an event too. */
export function obsRequests(state: ObsState, tell: Tell): Record<string, ObsAnswer> {
  const noSource = (name: string) => refuse(600, `No source was found by the name of \`${name}\`.`);
  const isEmpty = (field: string) => refuse(403, `The field value of \`${field}\` must not be empty.`);
  function nameIn(data: Members, field: string) {
    // A missing field and an empty one are told apart, by 300 and 403. Names are checked here
    // before any lookup, so 600 means that a name was given but not found.
    if (!Object.hasOwn(data, field)) refuse(300, `Your request is missing the \`${field}\` field.`);
    return toText(data[field]) || isEmpty(field);
  }

  function sceneOf(data: Members) {
    const name = nameIn(data, 'sceneName');
    return state.scenes.get(name) ?? noSource(name);
  }
  // Groups are tried first and without complaint; if none has the name, `sceneOf` does the
  // refusing, with the code that fits.
  const sceneOrGroupOf = (data: Members) => state.groups.get(toText(data.sceneName)) ?? sceneOf(data);
  function inputOf(data: Members, field = 'inputName') {
    const name = nameIn(data, field);
    return state.inputs.get(name) ?? noSource(name);
  }
  function soundOf(data: Members) {
    const input = inputOf(data);
    return input.hasSound ? input : refuse(604, 'The specified input does not support audio.');
  }
  // The id counts only within the named scene or group, and is compared strictly, so "3" doesn't
  // find 3.
  const itemOf = (data: Members) =>
    sceneOrGroupOf(data).find(({ id }) => id === own(data, 'sceneItemId')) ??
    refuse(
      600,
      `No scene items were found in scene \`${data.sceneName}\` with the ID \`${data.sceneItemId}\`.`,
    );
  // The index is the place in the array. `isGroup` has three values: null for an input, true for a
  // group, and false for what is neither, such as a scene within a scene.
  const listed = (items: readonly ObsItem[]) =>
    items.map(({ id, source, enabled }, sceneItemIndex) => ({
      sceneItemId: id,
      sceneItemIndex,
      sourceName: source,
      sceneItemEnabled: enabled,
      inputKind: state.inputs.get(source)?.kind ?? null,
      isGroup: state.inputs.has(source) ? null : state.groups.has(source),
    }));

  const studio = () => state.studio ?? refuse(506, 'Studio mode is not active.');
  let isChanging = false;
  /** Viewers get a copy, and what they saw before is the next to be prepared. */
  function airFromStudio(sceneName: string) {
    // Without a word.
    if (isChanging) return {};
    // Kept now, because `state.scene` changes at once while the new preview is set only after the
    // transition.
    const previous = state.scene;
    isChanging = true;
    state.scene = sceneName;
    // Copied as the transition begins: items that are switched in the scene afterwards don't
    // change what viewers see until it is aired again.
    const aired = structuredClone(state.scenes.get(sceneName)!);
    const filters = new Map(state.sceneFilters.get(sceneName));
    tell('SceneTransitionStarted', {});
    setTimeout(
      () => {
        // Until this runs, further switches are answered but have no effect. The state is complete
        // before the events go out, so whoever asks upon hearing them gets the new preview.
        isChanging = false;
        state.studio = { preview: previous, aired, filters };
        tell('CurrentPreviewSceneChanged', { sceneName: previous });
        tell('CurrentProgramSceneChanged', { sceneName });
        tell('SceneTransitionEnded', {});
      },
      state.sceneTransitions.get(sceneName) === CUT ? 0 : state.transitionMs,
    );
    return {};
  }

  // Gives the live map from filter name to whether it is on, so writing to it changes the state. A
  // scene's filters are tried before those of an input.
  const filtersOf = (data: Members) =>
    state.sceneFilters.get(toText(data.sourceName)) ?? inputOf(data, 'sourceName').filters;
  function filterOf(data: Members) {
    const filters = filtersOf(data);
    const name = nameIn(data, 'filterName');
    if (!filters.has(name)) {
      refuse(600, `No filter was found in the source \`${data.sourceName}\` with the name \`${name}\`.`);
    }
    return { filters, name };
  }

  // A moment on the clock of `performance.now()`, set when a stream stops and read by
  // GetStreamStatus.
  let trailsUntil = 0;
  type OutputName = 'stream' | 'record' | 'replayBuffer' | 'virtualCam';
  const EVENTS: Record<OutputName, string> = {
    stream: 'StreamStateChanged',
    record: 'RecordStateChanged',
    replayBuffer: 'ReplayBufferStateChanged',
    virtualCam: 'VirtualcamStateChanged',
  };
  const outputOf = (name: OutputName) => state[name] ?? refuse(604, 'Replay buffer is not available.');

  function turn(name: OutputName, on: boolean) {
    const output = outputOf(name);
    // Starting what already runs gives 500, and stopping what doesn't run gives 501, both without
    // words.
    if (output.active === on) refuse(on ? 500 : 501);
    // The account's key replaces the one in the settings whenever a stream is started, even if the
    // next check then keeps it from running.
    if (name === 'stream' && on && state.accountKey) {
      const { service, accountKey: key } = state;
      service.streamServiceSettings = { ...service.streamServiceSettings, key };
    }
    // A window says "No config URL available for the current service", and whoever asked hears nothing of it.
    if (name === 'stream' && on && state.isEnhanced && state.service.streamServiceType === 'rtmp_custom') {
      // No event is told and the output stays inactive, yet the request itself counts as a
      // success.
      return { outputActive: false };
    }
    // `outputActive` is true for STARTED alone; STARTING, STOPPING and STOPPED report false.
    const say = (word: string) =>
      tell(EVENTS[name], {
        outputActive: word === 'STARTED',
        outputState: `OBS_WEBSOCKET_OUTPUT_${word}`,
      });
    // OBS answers first.
    queueMicrotask(() => {
      say(on ? 'STARTING' : 'STOPPING');
      // Changed between the two events: whoever asks upon the second one finds the new state.
      Object.assign(output, { active: on, since: on ? Date.now() : 0 });
      // Set before STOPPED is told, so a status asked for right upon that event still says that it
      // streams.
      if (name === 'stream' && !on) trailsUntil = performance.now() + TRAILS_MS;
      say(on ? 'STARTED' : 'STOPPED');
    });
    return { outputActive: on };
  }
  // Start and Stop drop the result and answer without data; Toggle passes on `outputActive`, since
  // its caller can't know which way it went.
  const switched = (title: string, name: OutputName): Record<string, ObsAnswer> => ({
    [`Start${title}`]: () => void turn(name, true),
    [`Stop${title}`]: () => void turn(name, false),
    [`Toggle${title}`]: () => turn(name, !outputOf(name).active),
  });
  function running(name: OutputName) {
    const { active, since } = outputOf(name);
    const outputDuration = active ? Date.now() - since : 0;
    return { outputActive: active, outputDuration, outputTimecode: timecode(outputDuration) };
  }
  function frames() {
    // Derived from the running time, not counted: 10,000 ms with an `fpsNumerator` of 60 are 600
    // frames, and a stopped stream has 0.
    const outputTotalFrames = Math.floor(
      (running('stream').outputDuration * state.video.fpsNumerator) / 1000,
    );
    return { outputSkippedFrames: state.stream.skippedFrames, outputTotalFrames };
  }

  return {
    GetVersion: () => ({
      obsVersion: '31.0.1',
      obsWebSocketVersion: '5.5.4',
      rpcVersion: 1,
      platform: 'windows',
      platformDescription: 'Windows 11 Version 24H2',
    }),
    // The frames come last, so they win over numbers of the same name in `state.stats`.
    GetStats: () => ({ ...state.stats, renderTotalFrames: 100_000, ...frames() }),
    GetVideoSettings: () => state.video,
    SetVideoSettings(data) {
      if (state.stream.active || state.record.active) {
        refuse(500, 'Video settings cannot be changed while an output is active.');
      }
      Object.assign(state.video, data);
      return {};
    },

    // OBS lists the last scene first.
    GetSceneList: () => ({
      currentProgramSceneName: state.scene,
      scenes: [...state.scenes.keys()].map((sceneName, sceneIndex) => ({ sceneIndex, sceneName })).reverse(),
    }),
    GetCurrentProgramScene: () => ({ currentProgramSceneName: state.scene, sceneName: state.scene }),
    SetCurrentProgramScene(data) {
      // Called only to refuse an unknown scene; its items aren't needed.
      sceneOf(data);
      const sceneName = toText(data.sceneName);
      // In studio mode the events follow when the transition is over, so nothing may be told here.
      if (state.studio) return airFromStudio(sceneName);
      // Compared before the assignment, as picking the current scene again tells no event.
      if (sceneName !== state.scene) tell('CurrentProgramSceneChanged', { sceneName });
      state.scene = sceneName;
      return {};
    },

    GetStudioModeEnabled: () => ({ studioModeEnabled: state.studio !== null }),
    GetCurrentPreviewScene: () => ({ currentPreviewSceneName: studio().preview }),
    SetCurrentPreviewScene(data) {
      const sceneName = nameIn(data, 'sceneName');
      // OBS answers first.
      queueMicrotask(() => {
        studio().preview = sceneName;
        tell('CurrentPreviewSceneChanged', { sceneName });
      });
      return {};
    },
    GetSceneTransitionList: () => ({
      transitions: [
        { transitionName: 'Überblenden', transitionKind: 'fade_transition' },
        { transitionName: CUT, transitionKind: 'cut_transition' },
      ],
    }),
    GetSceneSceneTransitionOverride: data => ({
      transitionName: state.sceneTransitions.get(nameIn(data, 'sceneName')) ?? null,
    }),
    SetSceneSceneTransitionOverride: data =>
      void state.sceneTransitions.set(nameIn(data, 'sceneName'), data.transitionName),

    GetSceneItemList(data) {
      // Checked before the lookup of scenes, so that a group gets a code of its own and isn't
      // reported as unknown.
      if (state.groups.has(toText(data.sceneName))) {
        refuse(602, 'The specified source is not a scene. (Is group)');
      }
      return { sceneItems: listed(sceneOf(data)) };
    },
    GetGroupSceneItemList(data) {
      const name = nameIn(data, 'sceneName');
      return { sceneItems: listed(state.groups.get(name) ?? noSource(name)) };
    },
    GetSceneItemId(data) {
      const name = nameIn(data, 'sourceName');
      const item = sceneOrGroupOf(data).find(({ source }) => source === name);
      // `refuse` never returns, so `item` is known to be there below.
      if (!item) refuse(600, 'No scene items were found in the specified scene by that name or offset.');
      return { sceneItemId: item.id };
    },
    GetSceneItemEnabled: data => ({ sceneItemEnabled: itemOf(data).enabled }),
    SetSceneItemEnabled(data) {
      const item = itemOf(data);
      // Compared before the item is changed; otherwise no difference would be left to tell.
      const isNews = item.enabled !== data.sceneItemEnabled;
      item.enabled = data.sceneItemEnabled === true;
      if (isNews) tell('SceneItemEnableStateChanged', data);
      return {};
    },

    /** Of what viewers see as a copy, nothing is active but its sources. */
    GetSourceActive(data) {
      const name = nameIn(data, 'sourceName');
      if (state.scenes.has(name)) return { videoActive: name === state.scene && !state.studio };
      inputOf(data, 'sourceName');
      // Outside studio mode the scene itself is what viewers see. Only its direct items are
      // searched, not those inside a group.
      const seen = state.studio?.aired ?? state.scenes.get(state.scene)!;
      return { videoActive: seen.some(({ source, enabled }) => source === name && enabled) };
    },
    // The kind without its version loses an ending such as "_v3": "text_gdiplus_v3" becomes
    // "text_gdiplus".
    GetInputList: () => ({
      inputs: [...state.inputs].map(([inputName, { kind }]) => ({
        inputName,
        inputKind: kind,
        unversionedInputKind: kind.replace(/_v\d+$/, ''),
      })),
    }),
    GetGroupList: () => ({ groups: [...state.groups.keys()] }),
    GetSpecialInputs: () => state.specialInputs,
    GetInputMute: data => ({ inputMuted: soundOf(data).muted }),
    SetInputMute(data) {
      // `soundOf` hands out the input itself, so this writes to the state. The event is told even
      // if nothing changed.
      soundOf(data).muted = data.inputMuted === true;
      tell('InputMuteStateChanged', data);
      return {};
    },
    GetInputVolume(data) {
      const { volume } = soundOf(data);
      // A factor of 1 is 0 dB and 0.5 is about -6.02 dB. A factor of 0 gives -Infinity, which JSON
      // writes as null.
      return { inputVolumeMul: volume, inputVolumeDb: 20 * Math.log10(volume) };
    },
    SetInputVolume: data => void Object.assign(soundOf(data), { volume: Number(data.inputVolumeMul) }),
    GetInputSettings(data) {
      const { kind, settings } = inputOf(data);
      return { inputKind: kind, inputSettings: settings };
    },
    SetInputSettings(data) {
      const input = inputOf(data);
      // Unless `overlay` is exactly false, new settings are laid over the old: { a: 1 } and { b: 2
      // } give both. With false, the spread adds nothing and only the new ones remain.
      input.settings = { ...(data.overlay !== false && input.settings), ...(data.inputSettings as Members) };
      return {};
    },
    PressInputPropertiesButton(data) {
      if (inputOf(data).kind !== 'browser_source') refuse(600, 'Unable to find a property by that name.');
      return {};
    },
    GetSourceScreenshot(data) {
      const name = nameIn(data, 'sourceName');
      if (!state.scenes.has(name)) inputOf(data, 'sourceName');
      return { imageData: `data:image/${data.imageFormat};base64,${state.picture}` };
    },
    GetSourceFilterList: data => ({
      filters: [...filtersOf(data)].map(([filterName, filterEnabled], filterIndex) => ({
        filterIndex,
        filterName,
        filterEnabled,
      })),
    }),
    GetSourceFilter(data) {
      const { filters, name } = filterOf(data);
      return { filterEnabled: filters.get(name) };
    },
    SetSourceFilterEnabled(data) {
      const { filters, name } = filterOf(data);
      // The name is known to exist, and setting a known key keeps its place in the map, so
      // `filterIndex` stays the same.
      filters.set(name, data.filterEnabled === true);
      return {};
    },

    ...switched('Stream', 'stream'),
    ...switched('Record', 'record'),
    ...switched('ReplayBuffer', 'replayBuffer'),
    ...switched('VirtualCam', 'virtualCam'),
    // The order of the spreads matters: shortly after the end, `outputActive` is turned back to
    // true while the duration is already 0. Bytes follow from time and rate: 1,000 ms at 6,000
    // kbps are 750,000 bytes.
    GetStreamStatus: () => ({
      ...running('stream'),
      ...frames(),
      ...(performance.now() < trailsUntil && { outputActive: true }),
      outputReconnecting: state.stream.reconnecting,
      outputCongestion: 0,
      outputBytes: Math.floor((running('stream').outputDuration * state.stream.kbps) / 8),
    }),
    GetRecordStatus: () => running('record'),
    GetReplayBufferStatus: () => running('replayBuffer'),
    GetVirtualCamStatus: () => running('virtualCam'),
    SaveReplayBuffer() {
      // Two refusals are possible: 604 when there is no replay buffer at all, and 501 when it
      // isn't running.
      if (!outputOf('replayBuffer').active) refuse(501);
      tell('ReplayBufferSaved', { savedReplayPath: '/videos/replay.mkv' });
      return {};
    },

    GetStreamServiceSettings: () => state.service,
    SetStreamServiceSettings(data) {
      if (state.stream.active) refuse(500, 'You cannot change stream service settings while streaming.');
      // Settings that are missing are refused just like empty ones.
      if (Object.keys(own(data, 'streamServiceSettings') ?? {}).length === 0) {
        refuse(403, 'The field value of `streamServiceSettings` must not be empty.');
      }
      const { streamServiceType, streamServiceSettings } = state.service;
      // What isn't named stays, unless it belongs to another type.
      const before = data.streamServiceType === streamServiceType ? streamServiceSettings : {};
      // New values win over old ones. Within one type, a request with only a key keeps the server;
      // with another type, the old key is gone as well.
      const settings: Members = { ...before, ...(data.streamServiceSettings as Members) };
      // This service goes to no server but its own.
      if (/facebook/i.test(toText(settings.service)) && data.streamServiceType === 'rtmp_common') {
        // Replaces whatever server the request named, and is stored, so GetStreamServiceSettings
        // shows it too.
        settings.server = 'rtmps://rtmp-api.facebook.com:443/rtmp/';
      }
      state.service = {
        streamServiceType: toText(data.streamServiceType),
        streamServiceSettings: settings,
      };
      return {};
    },
    GetSceneCollectionList: () => ({
      currentSceneCollectionName: state.sceneCollections[0],
      sceneCollections: state.sceneCollections,
    }),
    // `otherProfiles` doesn't hold the current profile, which is therefore put in front here.
    GetProfileList: () => ({
      currentProfileName: state.profileName,
      profiles: [state.profileName, ...state.otherProfiles.keys()],
    }),
    SetCurrentProfile(data) {
      const profileName = nameIn(data, 'profileName');
      const next = state.otherProfiles.get(profileName);
      if (!next) refuse(600);
      // The two profiles trade places: the current service and parameters are put away under the
      // old name before the state takes over the new ones. Their objects are moved and not copied,
      // so changes to them are there again after switching back.
      const { service, profile } = state;
      state.otherProfiles.set(state.profileName, { service, profile });
      state.otherProfiles.delete(profileName);
      // Read afresh from the profile that takes over, as `turn` goes by this flag and not by the
      // parameter. Only the text "true" counts.
      const isEnhanced = next.profile.get('Stream1/EnableMultitrackVideo') === 'true';
      Object.assign(state, next, { profileName, isEnhanced });
      tell('CurrentProfileChanged', { profileName });
      return {};
    },
    GetProfileParameter: data => ({
      parameterValue: state.profile.get(`${data.parameterCategory}/${data.parameterName}`) ?? null,
      defaultParameterValue: null,
    }),
    SetProfileParameter(data) {
      // The category is part of the key, so parameters of the same name in two categories stay
      // apart.
      state.profile.set(`${data.parameterCategory}/${data.parameterName}`, toText(data.parameterValue));
      return {};
    },

    CallVendorRequest(data) {
      const vendorName = nameIn(data, 'vendorName');
      const requestType = nameIn(data, 'requestType');
      // Only an empty object is refused here; a request without the field goes on to the plugin.
      if (isObject(data.requestData) && Object.keys(data.requestData).length === 0) isEmpty('requestData');
      // A missing plugin and an unknown vendor get the same answer.
      if (vendorName !== 'sendaro-vertical' || !state.plugin) {
        refuse(600, 'No vendor was found by that name.');
      }
      // What the plugin tells is wrapped in a VendorEvent, with its own event type inside.
      const tellMore = (eventType: string, eventData: object) =>
        tell('VendorEvent', { vendorName, eventType, eventData });
      // A failure within the plugin shows only in `responseData`; the request around it still
      // succeeds.
      const responseData = answerPlugin(state.plugin, requestType, own(data, 'requestData'), tellMore);
      return { vendorName, requestType, responseData };
    },
  };
}
