import { chatContent, chatLook } from '#shared/settings/chatOverlay.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isObject, type Members, own } from '#shared/settings/rules.ts';
import { applyOverrides, chatProfileOverrides } from './sourceAddress.ts';

/** The profile that the streamer edits in each list; null is the global look. */
export interface ChosenProfiles {
  chat: string | null;
  music: string | null;
  carrousel: string | null;
  likes: string | null;
}
export const NO_PROFILES: ChosenProfiles = { chat: null, music: null, carrousel: null, likes: null };

type ListKey = 'musicProfiles' | 'carrouselProfiles' | 'likesProfiles';

/** Settings sections of which each profile of a list holds a copy of its own. */
const SECTIONS: Partial<Record<string, { list: ListKey; chosen: keyof ChosenProfiles }>> = {
  nowPlaying: { list: 'musicProfiles', chosen: 'music' },
  carrouselOverlay: { list: 'carrouselProfiles', chosen: 'carrousel' },
  tiktokLikesOverlay: { list: 'likesProfiles', chosen: 'likes' },
};

/** Global when set whole; a single field of them may differ per profile. */
const PROFILE_EXEMPT_KEYS = new Set([
  ...['productionMode', 'previewZoomPref', 'customSwatches', 'censor', 'ttsEngine', 'talkmodachi', 'tts'],
  ...['nativeTts', 'vrChatOverlay', 'giftAlertOverlay', 'redeemTitlesSeen', 'redeemHiddenTitles'],
  ...['mutedUsers', 'chatShare', 'homeDashboard'],
]);

/** What a chat overlay is made of. Anything else that landed in a profile would have no effect. */
const CHAT_KEYS = new Set(Object.keys({ ...chatLook, ...chatContent }));

/** One top-level key and its new value: all that an edit comes down to. */
export type SettingEdit = { [Key in keyof Settings]: [key: Key, value: Settings[Key]] }[keyof Settings];

interface Profile {
  id: string;
}

function withProfile<P extends Profile>(
  profiles: readonly P[],
  id: string | null,
  change: (profile: P) => P,
) {
  return profiles.some(profile => profile.id === id)
    ? profiles.map(profile => (profile.id === id ? change(profile) : profile))
    : null;
}

/** Puts the result into the chosen profile, or answers null when the edit is a global one. */
function inProfile(
  settings: Settings,
  chosen: ChosenProfiles,
  key: string,
  /** Given what the profile has, if anything, and the global value. */
  next: (own: unknown, global: unknown) => unknown,
  mayDiffer: boolean,
): SettingEdit | null {
  const global = (settings as Members)[key];
  const section = SECTIONS[key];
  if (section) {
    const profiles = withProfile<Profile>(settings[section.list], chosen[section.chosen], profile => ({
      ...profile,
      [key]: next((profile as unknown as Members)[key] ?? {}, global),
    }));
    return profiles && ([section.list, profiles] as SettingEdit);
  }
  if (!mayDiffer) return null;
  const profiles = withProfile(settings.chatProfiles, chosen.chat, profile => ({
    ...profile,
    overrides: { ...profile.overrides, [key]: next(profile.overrides[key], global) },
  }));
  return profiles && ['chatProfiles', profiles];
}

/** Where a new value of a key belongs while profiles are being edited. */
export const routeSetting = (
  settings: Settings,
  chosen: ChosenProfiles,
  key: string,
  value: unknown,
): SettingEdit =>
  inProfile(settings, chosen, key, () => value, CHAT_KEYS.has(key) && !PROFILE_EXEMPT_KEYS.has(key)) ??
  ([key, value] as SettingEdit);

/** The same for one field of the object under a key. */
export function routeNestedSetting(
  settings: Settings,
  chosen: ChosenProfiles,
  key: string,
  field: string,
  value: unknown,
): SettingEdit {
  const withField = (holder: unknown) => ({ ...(isObject(holder) ? holder : {}), [field]: value });
  const mayDiffer = CHAT_KEYS.has(key) || PROFILE_EXEMPT_KEYS.has(key);
  return (
    // The other types of events go on following the global ones.
    inProfile(
      settings,
      chosen,
      key,
      (own, global) => withField(own ?? (key === 'events' ? {} : global)),
      mayDiffer,
    ) ?? ([key, withField((settings as Members)[key])] as SettingEdit)
  );
}

/** The settings as a chat profile changes them: what the chat preview and the profile's own source draw. */
export function effectiveSettings(settings: Settings, profileId: string | null | undefined): Settings {
  const overrides = chatProfileOverrides(settings, profileId);
  const events = own(overrides, 'events');
  return applyOverrides(
    applyOverrides(settings, overrides),
    isObject(events) && { events: { ...settings.events, ...events } },
  );
}
