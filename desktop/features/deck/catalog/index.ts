import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { IconName } from '../keyArt/icons.ts';
import type { DeckState } from './deckState.ts';
import type { DeckKey, DeckKeySpec, KeyGroup, ShownSettings } from './keySpec.ts';
import { CHAT_KEYS } from './keys/chat.ts';
import { FUN_KEYS } from './keys/fun.ts';
import { HIGHLIGHT_KEYS } from './keys/highlights.ts';
import { OBS_KEYS } from './keys/obs.ts';
import { PLATFORM_KEYS } from './keys/platform.ts';
import { SPEECH_AND_MUSIC_KEYS } from './keys/speechAndMusic.ts';
import { STREAM_KEYS } from './keys/stream.ts';

export { actionOf, sceneOf } from './chosen.ts';
export type * from './deckState.ts';
export type * from './keySpec.ts';
export { PLATFORM_NAMES } from './keys/platform.ts';
export { isLive, isOnBreak, isShown, kindOf } from './readings.ts';

const ALL_KEYS = {
  ...STREAM_KEYS,
  ...PLATFORM_KEYS,
  ...OBS_KEYS,
  ...CHAT_KEYS,
  ...HIGHLIGHT_KEYS,
  ...SPEECH_AND_MUSIC_KEYS,
  ...FUN_KEYS,
};
export type KeyId = keyof typeof ALL_KEYS;

/** Every key that Sendaro offers, in the order of the plugin's list. */
export const KEYS = Object.entries<DeckKey>(ALL_KEYS).map(([id, key]) => ({ id: id as KeyId, ...key }));
export const byId: ReadonlyMap<string, (typeof KEYS)[number]> = new Map(KEYS.map(key => [key.id, key]));

export const GROUPS: readonly { id: KeyGroup; name: string }[] = [
  { id: 'stream', name: msg('Stream') },
  { id: 'platforms', name: msg('Platforms') },
  { id: 'obs', name: 'OBS' },
  { id: 'chat', name: msg('Chat') },
  { id: 'highlights', name: msg('Highlights') },
  { id: 'tts', name: msg('TTS') },
  { id: 'music', name: msg('Music') },
  { id: 'fun', name: msg('Fun') },
  { id: 'actions', name: msg('Your actions') },
];

/** The dials of the Stream Deck +. `short` stands on the strip while it shows an answer. */
export const DIALS = {
  'vol-mic': {
    name: msg('Mic volume'),
    short: msg('Mic'),
    icon: 'Mic',
    tip: msg("Turn for your mic's volume in OBS. Press to mute."),
  },
  'vol-desktop': {
    name: msg('Game & desktop volume'),
    short: msg('Game & desktop'),
    icon: 'Volume2',
    tip: msg('Turn for desktop sound in OBS. Press to mute.'),
  },
  'vol-tts': {
    name: msg('TTS volume'),
    short: msg('TTS'),
    icon: 'Speech',
    tip: msg('Turn for how loud chat is read. Press to skip a message.'),
  },
  scenes: {
    name: msg('Scene picker'),
    short: msg('Scene'),
    icon: 'Clapperboard',
    tip: msg('Turn to pick a scene, press to switch to it.'),
  },
} satisfies Record<string, { name: string; short: string; icon: IconName; tip: string }>;
export type DialId = keyof typeof DIALS;

/** Stream Deck turns its pages itself: these are only drawn. */
export const PAGE_KEYS: Readonly<Record<string, { icon: IconName; label: string }>> = {
  more: { icon: 'Ellipsis', label: msg('More') },
  back: { icon: 'ChevronLeft', label: msg('Back') },
};

/** For the plugin's build, which isn't part of the app: what Stream Deck's own list says of it. */
export const PLUGIN_DESCRIPTION = msg(
  "Go live, switch scenes, mute, clip, run chat and your own actions from Stream Deck. Every key shows what's happening right now.",
);

/** What a closed app's keys take their names from, where nothing better is known. */
const RESTING: DeckState = {
  stream: { kind: 'offline' },
  obs: { connected: true, vertical: true, mic: { name: '', muted: false } },
  twitch: { connected: true },
};

/** The stream may still be on air: no key claims that anything is off, and one brings the app back. */
function closedLook(
  { id, group, icon, look, closed }: (typeof KEYS)[number],
  settings: ShownSettings,
  state: DeckState | null,
  t: Translate,
): DeckKeySpec {
  if (id === 'golive') return { icon: 'Power', label: t('Open Sendaro'), group, tone: 'accent' };
  if (closed) return { ...closed(t), group, tone: 'dim' };
  const { confirm: _, flash: __, ...plain } = settings;
  const { brand, badge, label, ...known } = look({
    state: { ...RESTING, ...state?.last, app: true },
    settings: plain,
    t,
  });
  return { icon: known.icon ?? icon, brand, badge, label, group, tone: 'dim' };
}

/** What a key shows, in each situation. */
export function lookOf(
  id: string,
  state: DeckState | null,
  settings: ShownSettings,
  t: Translate,
): DeckKeySpec {
  if (Object.hasOwn(PAGE_KEYS, id)) {
    const { icon, label } = PAGE_KEYS[id]!;
    return { icon, label: t(label), group: 'page', tone: state && !state.app ? 'dim' : 'idle' };
  }
  const key = byId.get(id);
  // The plugin is newer than the app.
  if (!key) return { icon: 'TriangleAlert', label: t('Update app'), tone: 'warn' };
  if (!state?.app) return closedLook(key, settings, state, t);

  const { group } = key;
  const look = key.look({ state, settings, t });
  const { flash } = settings;
  if (!flash) return { ...look, group };
  const { ok, text } = flash;
  const picture = { icon: look.icon ?? key.icon, brand: look.brand, group };
  if (ok) return { ...picture, label: text || t('Done'), tone: 'on' };
  return {
    ...picture,
    label: t("Didn't work"),
    tone: 'danger',
    ...(text && { status: { text, tone: 'danger' } }),
  };
}
