import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { layered } from '#shared/settings/layers.ts';
import { APP_BASE, isRemoteMode } from '../services/address.ts';
import { saveSettings, warnSettingsNotSaved } from '../services/api.ts';
import { sendKept } from '../services/beacon.ts';
import { createUpdateConnection } from './connections.ts';
import { createPage, type PageOptions } from './page.ts';
import {
  type ChosenProfiles,
  effectiveSettings,
  routeNestedSetting,
  routeSetting,
  type SettingEdit,
} from './profileEdits.ts';
import { resetSpeech } from './resetSpeech.ts';
import { createSettingsEditor, type SettingsEditor } from './settingsEditor.ts';
import { derive } from './slice.ts';

type Key = keyof Settings;
/** A new value, or how it follows from the global one. */
type Next<K extends Key> = Settings[K] | ((old: Settings[K]) => Settings[K]);

/** A page that the streamer edits settings on. It shows nothing before the server's own are there. */
export function createEditingPage(options: Pick<PageOptions, 'onChat' | 'mayRest'> = {}) {
  let editor!: SettingsEditor;
  /** Of the relay's settings, what its status tells. */
  let relay: Partial<Settings['relay']> = {};
  /** The service's website is sent no keys, folders or hosts: where they are missing, the defaults stand. */
  const whole = (sent: Partial<Settings>) =>
    isRemoteMode
      ? (layered(layered(DEFAULTS.settings, { relay }), sent) as unknown as Partial<Settings>)
      : sent;
  /** What the window has noted by itself. */
  const noted = new Set<string>();
  const page = createPage({
    ...options,
    follow(live) {
      editor = createSettingsEditor({
        settings: live.settings,
        save(edits, save) {
          const isQuiet = edits.every(({ at: [key = ''] }) => noted.has(key));
          return saveSettings('PATCH /api/settings', { query: { save }, body: { edits } }, isQuiet);
        },
        onRefused: warnSettingsNotSaved,
      });
      return {
        look: derive([live.settings, live.profiles], (settings, { chat }) =>
          effectiveSettings(settings, chat),
        ),
        takeOwned: editor.takeOwned,
        takeSettings(settings, { fresh, save }) {
          if (fresh) editor.takeAll(whole(settings));
          else editor.takeSettings(whole(settings), save);
          // Drawn together with them: `loaded` a moment earlier would pass the defaults off as the streamer's own.
          live.loaded.change(() => true);
        },
      };
    },
  });
  const { live } = page;

  const edit = ([key, value]: SettingEdit, from?: Settings) => editor.edit(key, value, from);
  const editGlobal = (values: Partial<Settings>, from?: Settings) => {
    for (const entry of Object.entries(values)) edit(entry as SettingEdit, from);
  };
  /** What components make their values of. It may lack what others have just saved. */
  const { shown } = live.settings;

  /** The window may close, or reload after an update, within a moment of the last click, or while somebody types. */
  function saveLeftovers() {
    // Some boxes report when they are left, and a page that goes doesn't leave them.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const edits = editor.unsaved();
    if (edits.length === 0) return;
    sendKept(`${APP_BASE}/api/settings`, JSON.stringify({ edits }), 'PATCH');
  }
  window.addEventListener('pagehide', saveLeftovers);

  return {
    ...page,

    /** Settings that another way than the live connection has brought. */
    takeSettings: (settings: Partial<Settings>) => editor.takeSettings(whole(settings)),
    /** For the service's website, which never sees these. Before the others are there, nothing is shown of them. */
    takeRelay(told: typeof relay) {
      relay = told;
      if (editor.isReady()) editor.takeSettings({ relay: { ...DEFAULTS.settings.relay, ...relay } });
    },

    /** Saves one setting, into the profile that is being edited where the setting belongs to it. */
    updateSetting<K extends Key>(key: K, next: Next<K>) {
      const settings = typeof next === 'function' ? live.settings.now() : shown();
      const value = typeof next === 'function' ? next(settings[key]) : next;
      edit(routeSetting(settings, live.profiles.now(), key, value), settings);
    },
    /** The same for one field of a section. */
    updateNestedSetting<K extends Key, Field extends keyof Settings[K] & string>(
      key: K,
      field: Field,
      value: Settings[K][Field],
    ) {
      const settings = shown();
      edit(routeNestedSetting(settings, live.profiles.now(), key, field, value), settings);
    },
    /** Several settings at once, whatever profile is being edited. */
    updateGlobalSettings: (values: Partial<Settings>) => editGlobal(values, shown()),
    /** What the window notes by itself, such as news that were seen: when it can't be kept, nobody misses an edit. */
    remember(values: Partial<Settings>) {
      if (!editor.isReady()) return;
      for (const key of Object.keys(values)) noted.add(key);
      editGlobal(values);
    },
    /**
     * Sends at once what waits to be saved. True when the server has it: a test, a run or a sign-in that works with
     * stored settings begins after that, and not at all after a false, of which the streamer has been told.
     */
    saved() {
      // Whoever waits hears of every failure.
      noted.clear();
      return editor.saved();
    },

    /** Puts a group of chat settings back to how they came with the app, in the global look. */
    resetGroupToDefaults(keys: readonly Key[]) {
      const values = Object.fromEntries(keys.map(key => [key, DEFAULTS.settings[key]])) as Partial<Settings>;
      if (values.nativeTts) values.nativeTts = resetSpeech(live.settings.now().nativeTts, values.nativeTts);
      editGlobal(values);
    },
    /** Lets the chat profile that is being edited follow the global value again; without a key for everything. */
    removeProfileOverride(key?: string) {
      const { chat } = live.profiles.now();
      const chatProfiles = live.settings.now().chatProfiles.map(profile => {
        if (profile.id !== chat) return profile;
        const { [key ?? '']: _, ...overrides } = profile.overrides;
        return { ...profile, overrides: key === undefined ? {} : overrides };
      });
      editGlobal({ chatProfiles });
    },

    updateConnection: createUpdateConnection(live),

    chooseProfile(list: keyof ChosenProfiles, id: string | null) {
      live.profiles.set({ ...live.profiles.now(), [list]: id });
    },

    stop() {
      window.removeEventListener('pagehide', saveLeftovers);
      editor.stop();
      page.disconnect();
    },
  };
}
export type AppWindow = ReturnType<typeof createEditingPage>;
