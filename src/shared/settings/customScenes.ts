/** Full-screen scenes that the streamer builds from layers. Positions and sizes are percent of the scene. */
import {
  asNumber,
  asText,
  clamp,
  cut,
  group,
  isNumber,
  isObject,
  isSwitch,
  isText,
  type Kept,
  list,
  oneOf,
  onOff,
  plainId,
  type Rule,
  record,
  strict,
  toNumber,
  toText,
  truthy,
} from './rules.ts';
import { STRING_MAX_LEN, section } from './schema.ts';

const PLATFORMS = ['twitch', 'tiktok', 'kick', 'youtube', 'instagram', 'facebook', 'rumble'] as const;
/**
 * The first entry is also the fallback: an animation saved as {} becomes 'fade'. Another order
 * would change what incomplete saves turn into.
 */
const ENTER_TYPES = ['fade', 'pop', 'slide-up', 'slide-down', 'slide-left', 'slide-right', 'bounce'] as const;
const EASINGS = ['ease-out', 'ease', 'ease-in', 'ease-in-out', 'linear', 'bounce'] as const;

/** 0 stays 0: a layer may start out of sight. */
const opacity: Rule<number> = value => {
  // Only a missing value is replaced before conversion; text that is no number becomes NaN and
  // gives 1 below, and 1.7 is clamped to 1.
  const number = value === undefined ? 1 : toNumber(value);
  return Number.isNaN(number) ? 1 : clamp(number, 0, 1);
};

/** A picture may stand here written out, and half of one is none. */
const imageUrl: Rule<string> = value => {
  const url = value ? toText(value) : '';
  if (!url.startsWith('data:')) return cut(url, 2000);
  // Too long a picture is dropped whole, since cutting it would leave data that can't be drawn.
  return url.length <= STRING_MAX_LEN ? url : '';
};

const sanitizeAnimSpec = record({
  type: oneOf(ENTER_TYPES),
  durationMs: asNumber(50, 5000, 400),
  easing: oneOf(EASINGS),
});

const sanitizeLoopSpec = record({
  type: oneOf(['wave', 'bounce', 'pulse', 'spin', 'shake']),
  durationMs: asNumber(100, 10_000, 1000),
  // The word has to be let through before the number rule, which would otherwise replace it. A
  // count of 250 becomes 100.
  iterationCount: (value): number | 'infinite' => (value === 'infinite' ? value : asNumber(1, 100, 1)(value)),
});

const layerType = oneOf(['text', 'image', 'emoji', 'avatar']);

const layer = record(
  {
    id: plainId,
    type: layerType,
    x: asNumber(0, 100, 0),
    y: asNumber(0, 100, 0),
    width: asNumber(1, 100, 20),
    height: asNumber(1, 100, 10),
    rotation: asNumber(-180, 180, 0),
    opacity,
    // NaN would pass through both round and clamp, so it becomes 0 first. Halves round up: 2.5
    // gives 3, and -2.5 gives -2.
    zIndex: value => clamp(Math.round(toNumber(value) || 0), -500, 500),
    text: asText(1000),
    imageUrl,
    // Counted in whole characters: one emoji may be made of seven.
    emoji: value => [...asText(100)(value)].slice(0, 8).join(''),
    /** "event": the platform of the event that played the scene. */
    avatarPlatform: oneOf(['event', ...PLATFORMS]),
    fontSize: asNumber(6, 300, 24),
    fontFamily: asText(100, 'Nunito'),
    // Converted first, because the list holds numbers: '800' is kept as 800, while 500 isn't in
    // the list and becomes 700.
    fontWeight: value => oneOf([400, 600, 700, 800, 900], 700)(toNumber(value)),
    // Six digits are required, so the short form '#f00' turns white, not red.
    color: value => (isText(value) && /^#[0-9a-f]{6}$/i.test(value) ? value : '#ffffff'),
    textAlign: oneOf(['left', 'center', 'right']),
    textShadow: truthy,
    // What isn't an object means no animation and is stored as null; an empty object still gets a
    // full set of defaults.
    enterAnimation: value => sanitizeAnimSpec(value) ?? null,
    loopAnimation: value => sanitizeLoopSpec(value) ?? null,
    exitAnimation: value => sanitizeAnimSpec(value) ?? null,
    enterDelay: asNumber(0, 10_000, 0),
    aspectLocked: truthy,
    flipX: truthy,
    flipY: truthy,
  },
  ({ id }) => id !== '',
);
export type SceneElement = Kept<typeof layer>;

/** Only text may be pulled out of shape unless the streamer says so. */
export const sanitizeSceneElement = (value: unknown): SceneElement | undefined =>
  layer(
    isObject(value) && !isSwitch(value.aspectLocked)
      ? { ...value, aspectLocked: layerType(value.type) !== 'text' }
      : value,
  );

export const sanitizeSceneElements = list(30, sanitizeSceneElement);

/**
 * Only a missing id loses the scene. Other bad fields are repaired: a duration of 100 becomes 500,
 * and 'x' becomes 5000.
 */
const scene = record(
  {
    id: plainId,
    name: asText(100),
    durationMs: asNumber(500, 60_000, 5000),
    opacity,
    trigger: group({
      type: oneOf(['manual', 'follow', 'sub', 'gift', 'raid', 'chat_command']),
      chatCommand: asText(100),
      platform: oneOf(['*', ...PLATFORMS]),
    }),
    elements: sanitizeSceneElements,
  },
  ({ id }) => id !== '',
);
export type CustomScene = Kept<typeof scene>;

export const sanitizeScenes = list(50, scene);

/**
 * Stricter than asNumber in the layers: text such as '600' isn't converted but refused, so a bad
 * size doesn't overwrite one with the default.
 */
const pixels = (min: number, max: number, initial: number) =>
  strict(value => (isNumber(value) ? clamp(value, min, max) : undefined), initial);

export const customScenes = section({
  enabled: onOff(true),
  windowWidth: pixels(400, 7680, 1920),
  windowHeight: pixels(300, 4320, 1080),
  scenes: sanitizeScenes,
});
