import { createListeners } from '#shared/listeners.ts';
import { pathPart } from '#shared/pathPart.ts';
import { cut } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import { ApiError, apiRequest } from '../../../services/api.ts';
import { sendKept } from '../../../services/beacon.ts';
import { toast } from '../../../services/toast.ts';
import { identifierOf, type Viewer } from '../open.ts';

export const NOTE_MAX = 2000;
const SAVE_MS = 1200;

export interface Note {
  /** In the box. */
  text: string;
  /** What the app has kept; null as long as that isn't known. */
  saved: string | null;
  isSaving: boolean;
  /** Why it couldn't be read, or saved. */
  error: string;
  /** This app is older than the page, and keeps no notes. */
  isUnavailable: boolean;
}
const UNREAD: Note = { text: '', saved: null, isSaving: false, error: '', isUnavailable: false };

export const isUnsaved = ({ text, saved }: Note) => saved !== null && text.trim() !== saved.trim();

const keyOf = (viewer: Viewer) => `${viewer.platform}:${identifierOf(viewer)}`;
const paramsOf = (viewer: Viewer) => ({ platform: viewer.platform, identifier: identifierOf(viewer) });

/**
 * What the streamer writes down about viewers. It outlives its box: a text that wasn't saved yet, or couldn't be, is
 * there again when the viewer is.
 */
export function createNotes() {
  const notes = new Map<string, Note>();
  /** About whom something was written since the page was opened. */
  const typed = new Map<string, Viewer>();
  const running = new Map<string, Promise<void>>();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  const { subscribe, tell } = createListeners();
  const now = (viewer: Viewer) => notes.get(keyOf(viewer)) ?? UNREAD;

  function change(viewer: Viewer, news: Partial<Note>) {
    notes.set(keyOf(viewer), { ...now(viewer), ...news });
    tell();
  }

  async function write(viewer: Viewer) {
    let text: string;
    change(viewer, { isSaving: true, error: '' });
    try {
      do {
        text = now(viewer).text;
        const { note } = await apiRequest('POST /api/viewer-notes/:platform/:identifier', {
          params: paramsOf(viewer),
          body: { note: text },
        });
        change(viewer, { saved: note });
        // Something was typed meanwhile.
      } while (now(viewer).text !== text);
      change(viewer, { isSaving: false });
    } catch (error) {
      change(viewer, { isSaving: false, error: (error as Error).message });
    }
  }

  /** One at a time, so that an older text never replaces a newer one. */
  async function save(viewer: Viewer) {
    const key = keyOf(viewer);
    clearTimeout(timers.get(key));
    if (!running.has(key) && !isUnsaved(now(viewer))) return;
    const saving = running.get(key) ?? write(viewer).finally(() => running.delete(key));
    running.set(key, saving);
    await saving;
  }

  window.addEventListener('pagehide', () => {
    for (const viewer of typed.values()) {
      const { platform, identifier } = paramsOf(viewer);
      const address = `${APP_BASE}/api/viewer-notes/${pathPart(platform)}/${pathPart(identifier)}`;
      if (isUnsaved(now(viewer))) sendKept(address, JSON.stringify({ note: now(viewer).text }));
    }
  });

  return {
    now,
    subscribe,
    async read(viewer: Viewer) {
      if (isUnsaved(now(viewer)) || now(viewer).isSaving) return;
      change(viewer, UNREAD);
      try {
        const { note } = await apiRequest('GET /api/viewer-notes/:platform/:identifier', {
          params: paramsOf(viewer),
        });
        change(viewer, { text: note, saved: note });
      } catch (error) {
        const isUnavailable = error instanceof ApiError && error.status === 404;
        change(viewer, { isUnavailable, error: (error as Error).message });
      }
    },
    type(viewer: Viewer, text: string) {
      change(viewer, { text: cut(text, NOTE_MAX), error: '' });
      typed.set(keyOf(viewer), viewer);
      clearTimeout(timers.get(keyOf(viewer)));
      timers.set(keyOf(viewer), setTimeout(save, SAVE_MS, viewer));
    },
    save,
    /** Nobody sees the box any more, so a failure is told elsewhere. */
    async leave(viewer: Viewer) {
      await save(viewer);
      const { error } = now(viewer);
      if (!isUnsaved(now(viewer)) || !error) return;
      const name = viewer.user || identifierOf(viewer);
      toast.error(
        t("Your note on {name} wasn't saved: {error}. Open them again to keep it.", { name, error }),
      );
    },
  };
}
export type Notes = ReturnType<typeof createNotes>;
