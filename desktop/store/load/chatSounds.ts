import { DEFAULTS } from '#shared/settings/index.ts';
import { layered, sameRecords } from '#shared/settings/layers.ts';
import { isObject, type Members, own } from '#shared/settings/rules.ts';

/** What each chime of the chat windows was before chat sounds had a section of their own. */
const WINDOW_CHIME_DEFAULTS: Record<string, { enabled: boolean; preset: string; volume: number }> = {
  message: { enabled: false, preset: 'tick', volume: 0.18 },
  event: { enabled: false, preset: 'bell', volume: 0.3 },
  gift: { enabled: true, preset: 'coin', volume: 0.35 },
  activity: { enabled: false, preset: 'pop', volume: 0.2 },
  firstTime: { enabled: true, preset: 'chord', volume: 0.32 },
};

/** A chime that was on by default says nothing of the streamer's wish unless its sound was changed. */
function wasChosen(name: string, chime: Members) {
  const original = WINDOW_CHIME_DEFAULTS[name];
  return (
    Boolean(chime.enabled) &&
    (!original?.enabled || chime.preset !== original.preset || Number(chime.volume) !== original.volume)
  );
}

/** Chat sounds once lived in the chat windows and played only while one was open. */
export function mergeChatSounds(savedSettings: unknown): Members {
  const defaults = DEFAULTS.settings.chatSounds;
  const saved = own(savedSettings, 'chatSounds');
  if (isObject(saved)) {
    return { ...layered(defaults, saved), chimes: sameRecords(defaults.chimes, own(saved, 'chimes')) };
  }
  const windows = ['vrChatOverlay', 'desktopChatOverlay'].map(name =>
    own(own(savedSettings, name), 'chimes'),
  );
  const chosen = Object.keys(defaults.chimes).flatMap(name => {
    const chime = windows
      .map(chimes => own(chimes, name))
      .find(found => isObject(found) && wasChosen(name, found));
    return chime ? [[name, { ...(chime as Members), enabled: true }]] : [];
  });
  return { ...layered(defaults, {}), chimes: sameRecords(defaults.chimes, Object.fromEntries(chosen)) };
}
