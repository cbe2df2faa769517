import type { Members } from '#shared/settings/rules.ts';

export interface ObsItem {
  id: number;
  source: string;
  enabled: boolean;
}

export interface ObsInput {
  kind: string;
  settings: Members;
  /** Texts and pictures have none. */
  hasSound: boolean;
  muted: boolean;
  /** 1 is as loud as it was recorded. */
  volume: number;
  /** On or off, by name. */
  filters: Map<string, boolean>;
}

interface Service {
  streamServiceType: string;
  streamServiceSettings: Members;
}

interface Output {
  active: boolean;
  /** When it began; its frames and bytes are counted from there. */
  since: number;
}

const output = (): Output => ({ active: false, since: 0 });

/** All that a streamer has set up in OBS, by name. Tests change it, and every answer follows. */
export function createObsState() {
  const scenes = new Map<string, ObsItem[]>();
  /** Neither scenes nor inputs: only their own list names them. */
  const groups = new Map<string, ObsItem[]>();
  const inputs = new Map<string, ObsInput>();
  let lastItem = 0;

  function addInput(name: string, kind: string, settings: Members = {}) {
    const hasSound = !/^(?:text|image|color)_/.test(kind);
    const input: ObsInput = { kind, settings, hasSound, muted: false, volume: 1, filters: new Map() };
    inputs.set(name, input);
    return input;
  }
  /** Its items stand for inputs; the last one lies on top. */
  function addScene(name: string, ...sources: string[]) {
    const items = sources.map(source => ({ id: ++lastItem, source, enabled: true }));
    scenes.set(name, items);
    return items;
  }

  /** Lies on top of a scene. */
  function addGroup(scene: string, name: string, ...sources: string[]) {
    const items = sources.map(source => ({ id: ++lastItem, source, enabled: true }));
    groups.set(name, items);
    scenes.get(scene)!.push({ id: ++lastItem, source: name, enabled: true });
    return items;
  }

  addInput('Desktop Audio', 'pulse_output_capture');
  addInput('Mic/Aux', 'pulse_input_capture');
  addInput('Game', 'xcomposite_input');
  addInput('Webcam', 'v4l2_input').filters.set('Colour Correction', true);
  addInput('Title', 'text_ft2_source_v2', { text: 'Welcome', font: { size: 64 } });
  addInput('Chat', 'browser_source', { url: 'http://127.0.0.1:14563/?view=chat', width: 400, height: 800 });
  addScene('Starting soon', 'Title');
  addScene('Live', 'Game', 'Webcam', 'Chat');

  return {
    password: 'SECRET-obs',
    scenes,
    inputs,
    groups,
    addInput,
    addScene,
    addGroup,
    /** On air. */
    scene: 'Live',
    /** The scene that is being prepared, and what viewers see meanwhile. Null while studio mode is off. */
    studio: null as null | { preview: string; aired: ObsItem[]; filters?: Map<string, boolean> },
    /** By scene. */
    sceneFilters: new Map([['Live', new Map([['Blur', false]])]]),
    /** The streamer's own; a cut takes no time. */
    transitionMs: 300,
    /** By scene, what brings it on air in place of the streamer's own. */
    sceneTransitions: new Map<string, unknown>(),
    /** What is on air, as Base64: one dark pixel. */
    picture:
      'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    specialInputs: { desktop1: 'Desktop Audio', desktop2: null, mic1: 'Mic/Aux', mic2: null } as Record<
      string,
      string | null
    >,
    stream: { ...output(), reconnecting: false, skippedFrames: 0, kbps: 6000 },
    record: output(),
    /** Null until the streamer has switched it on in OBS's settings. */
    replayBuffer: output() as Output | null,
    virtualCam: output(),
    stats: { cpuUsage: 7.4321, memoryUsage: 512, activeFps: 60.000_002, renderSkippedFrames: 0 },
    video: {
      baseWidth: 1920,
      baseHeight: 1080,
      outputWidth: 1920,
      outputHeight: 1080,
      fpsNumerator: 60,
      fpsDenominator: 1,
    },
    /** Where its Stream button sends. */
    service: {
      streamServiceType: 'rtmp_common',
      streamServiceSettings: { service: 'Twitch', server: 'auto', key: 'SECRET-stream-key' },
    } as Service,
    /** Of the Twitch account that OBS is signed in to: each start of a stream puts it in place of what was set. */
    accountKey: '',
    /** The profile's own settings, by "category/name". */
    profile: new Map([['Output/Mode', 'Simple']]),
    profileName: 'Untitled',
    /** The open one first: all scenes are its own. */
    sceneCollections: ['Untitled'],
    /** Twitch's Enhanced Broadcasting, as it was ticked when the profile was opened: OBS heeds no later change. */
    isEnhanced: false,
    /** Those that aren't open: each has a stream and settings of its own. */
    otherProfiles: new Map<string, { service: Service; profile: Map<string, string> }>(),
    /** The vertical canvas of our plugin; null where it isn't installed. */
    plugin: {
      scene: 'Vertical',
      scenes: new Map([['Vertical', [{ id: 1, source: 'Webcam', enabled: true }]]]) as Map<string, ObsItem[]>,
      muted: new Set<string>(),
      virtualCam: false,
      followMain: false,
      picture: '/9j/2Q==',
    } as null | {
      scene: string;
      scenes: Map<string, ObsItem[]>;
      muted: Set<string>;
      virtualCam: boolean;
      followMain: boolean;
      /** What goes out, as a Base64 JPEG. */
      picture: string;
    },
  };
}
export type ObsState = ReturnType<typeof createObsState>;
