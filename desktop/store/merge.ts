import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { isObject, type Members, own, put } from '#shared/settings/rules.ts';

/** Sections whose sparse event switches per platform follow the section's global ones. */
const EVENT_OVERRIDE_SLICES = ['vrChatOverlay', 'desktopChatOverlay'] as const;

/** Member by member; lists are replaced whole, and nothing is deleted. */
export function mergeInto(target: object, patch: object) {
  for (const [name, value] of Object.entries(patch)) {
    const stored = own(target, name);
    if (isObject(value) && isObject(stored)) mergeInto(stored, value);
    else if (value !== undefined) put(target, name, value);
  }
}

/** Maps whose entries a page deletes by sending the map without them. A merge would bring them back. */
function replaceMaps(settings: Members, clean: Members) {
  const whole = { nativeTts: ['userVoices'], actions: ['variables', 'userVariables'] };
  for (const [section, maps] of Object.entries(whole)) {
    for (const name of maps) {
      const sent = own(own(clean, section), name);
      const stored = own(settings, section);
      if (isObject(sent) && isObject(stored)) put(stored, name, sent);
    }
  }
  for (const section of EVENT_OVERRIDE_SLICES) {
    const sent = own(own(clean, section), 'eventTypesByPlatform');
    const stored = own(own(settings, section), 'eventTypesByPlatform');
    if (!isObject(sent) || !isObject(stored)) continue;
    for (const [platform, map] of Object.entries(sent)) put(stored, platform, map);
  }
}

/** Merges a clean patch into the stored settings. */
export function applyPatch(settings: Settings, clean: SettingsPatch) {
  mergeInto(settings, clean);
  replaceMaps(settings, clean);
}
