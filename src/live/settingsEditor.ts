import { at, type Edit, editsBetween, type Place, withEdits } from '#shared/settings/edits.ts';
import type { Settings } from '#shared/settings/index.ts';
import { itemsOf, newId, own, toText } from '#shared/settings/rules.ts';
import type { Slice } from './slice.ts';

const SAVE_AFTER_MS = 250;
/** From the service's website, where some settings can't be changed. */
const NOT_ALLOWED = 403;
const TOO_LARGE = 413;

interface Deps {
  settings: Slice<Settings>;
  /** The `settings` frame that follows names the id. `refused` are edits that can't be made from here, by number. */
  save: (
    edits: readonly Edit[],
    id: string,
  ) => Promise<{ ok: boolean; status?: number; refused?: readonly number[] }>;
  /** Told when an edit can't be taken, since the server's settings never arrived. */
  onRefused: () => void;
}

const isIn = (place: Place, holder: Place) => holder.every((step, index) => step === place[index]);
const holdsFile = ({ to }: Edit) => Boolean(JSON.stringify(to)?.includes('"data:'));

/**
 * The window's copy of the settings. What the streamer edits here is sent by its place; all else follows the server,
 * since other pages and the app's own engines write to the same tree.
 */
export function createSettingsEditor({ settings, save, onRefused }: Deps) {
  /** The server's last word. */
  let stored = settings.now();
  /** The same, with what was saved here as it was typed. What is shown beyond it has yet to be saved. */
  let agreed = stored;
  let isReady = false;
  let sent: { id: string; edits: Edit[] } | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: Promise<boolean> = Promise.resolve(true);
  let next: Promise<boolean> | null = null;

  const unsaved = () => editsBetween(agreed, settings.now());

  /**
   * With what was typed beside it and the server shows otherwise: whoever types a key, and its website afterwards, means
   * it for that one.
   */
  function withTyped(edit: Edit): Edit[] {
    const record = edit.at.slice(0, -1);
    if (record.length < 2 || typeof edit.to !== 'string') return [edit];
    const beside = editsBetween(at(stored, record), at(agreed, record));
    return [...beside.map(({ at: place, ...typed }) => ({ ...typed, at: [...record, ...place] })), edit];
  }
  const toSend = () => unsaved().flatMap(withTyped);

  /**
   * The frame that follows an own save changes nothing under the streamer's hands: the server may have trimmed a text
   * that is still being typed, or masked a key. Files alone go by their short address from now on.
   */
  function settle(edits: readonly Edit[], changes: readonly Edit[]) {
    agreed = withEdits(agreed, edits);
    const typed = edits.filter(({ order }) => !order);
    const others = changes.filter(change => !typed.some(edit => isIn(change.at, edit.at)));
    return [...others, ...typed.filter(holdsFile).map(edit => ({ ...edit, to: at(stored, edit.at) }))];
  }

  /** Takes settings from the server. `id` is that of the save which they follow. */
  function takeSettings(frame: Partial<Settings>, id?: string) {
    const before = stored;
    stored = { ...stored, ...frame };
    isReady = true;
    let changes = editsBetween(before, stored);
    if (sent && sent.id === id) {
      changes = settle(sent.edits, changes);
      sent = null;
    }
    if (changes.length === 0) return;
    const own = unsaved();
    agreed = withEdits(agreed, changes);
    settings.change(() => withEdits(agreed, own));
  }

  /** Shows again what the server has there. A deleted record comes back to its place. */
  function takeBack(refused: readonly Edit[]) {
    if (sent) sent.edits = sent.edits.filter(edit => !refused.includes(edit));
    const values = refused
      .filter(({ order }) => !order)
      .map(edit => ({ at: edit.at, to: at(stored, edit.at) }));
    const lists = refused.map(edit => (edit.order ? edit.at : edit.at.slice(0, -1)));
    const orders = lists.map(place => ({
      at: place,
      order: itemsOf(at(stored, place)).map(item => toText(own(item, 'id'))),
    }));
    const before = [...values, ...orders];
    agreed = withEdits(agreed, before);
    settings.change(now => withEdits(now, before));
  }

  async function post(edits: Edit[]): Promise<boolean> {
    if (edits.length === 0) return true;
    sent = { id: newId('save_'), edits };
    const { ok, status, refused } = await save(edits, sent.id);
    if (status === NOT_ALLOWED) takeBack(edits);
    if (refused) takeBack(edits.filter((_, index) => refused.includes(index)));
    if (status !== TOO_LARGE) return ok && !refused;
    if (edits.length > 1) {
      const half = Math.ceil(edits.length / 2);
      const first = await post(edits.slice(0, half));
      return (await post(edits.slice(half))) && first;
    }
    // A sound may be too large by itself. It waits for its next edit, and holds back no other.
    agreed = withEdits(agreed, edits);
    return false;
  }

  /** One at a time: two requests may overtake each other, and the older value would stay. */
  function send() {
    clearTimeout(timer);
    next ??= running.then(() => {
      next = null;
      running = post(toSend());
      return running;
    });
    return next;
  }

  function plan() {
    clearTimeout(timer);
    timer = setTimeout(send, SAVE_AFTER_MS);
  }

  return {
    takeSettings,
    /** Takes what engines wrote by themselves. */
    takeOwned(values: Record<string, unknown>) {
      takeSettings(
        withEdits(
          stored,
          Object.entries(values).map(([path, to]) => ({ at: path.split('.'), to })),
        ),
      );
    },
    /** Takes the settings of a fresh connection. What couldn't be saved meanwhile is sent again. */
    takeAll(frame: Partial<Settings>) {
      takeSettings(frame);
      if (unsaved().length > 0) plan();
    },

    /** `from` are the settings that the value was made of. What others have saved since then stays. */
    edit<Key extends keyof Settings>(key: Key, value: Settings[Key], from = settings.now()) {
      // A section built on the defaults would replace the streamer's own.
      if (!isReady) return onRefused();
      const newest = settings.now();
      const isWhole = from[key] === newest[key] || typeof value !== 'object';
      const next = isWhole ? value : withEdits(newest[key], editsBetween(from[key], value));
      settings.set({ ...newest, [key]: next });
      plan();
    },

    /** Whether the server's settings have arrived. Nothing can be edited before. */
    isReady: () => isReady,
    /** Sends at once what waits. Answers whether the server has it all then. */
    saved: send,
    /** For a page that is closing: what it still has to save. */
    unsaved: toSend,
    stop: () => clearTimeout(timer),
  };
}
export type SettingsEditor = ReturnType<typeof createSettingsEditor>;
