/*
 * Tells what a backup would hold, writes one as a download, and restores one from a request. A
 * restore first checks the file, then copies the current settings, and only then changes the
 * store; viewer notes follow last with a copy of their own. Settings are read from the store at
 * each request, so the videos named after a restore are those the restored settings need.
 */
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import express from 'express';
import type { NotesRestored } from '#shared/contract/backup.ts';
import { type Members, own, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { AlertMedia } from '../../media/index.ts';
import {
  backup as backups,
  createBackupWriter,
  keepCopy,
  keepSettings,
  type PreparedRestore,
  type Store,
  stamp,
} from '../../store/index.ts';
import { type Route, reply } from '../router.ts';

/** Only a backup outgrows the common limit: it carries the overlay pictures inside. */
export const BACKUP_BODIES = { '/api/backup/restore': express.json({ limit: '256mb' }) };

/** The streamer's private notes about viewers. */
interface ViewerNotes {
  exportAll(): Members;
  importAll(notes: Members): NotesRestored;
  /**
   * Null when there is no file to copy before an import.
   */
  file(): string | null;
}

interface Deps {
  store: Store;
  broadcastSettings: () => void;
  version: string;
  /** In the streamer's language. */
  t: (text: string, values?: Record<string, string | number>) => string;
  alertMedia: AlertMedia;
  /** Null while the app keeps none. */
  viewerNotes: () => ViewerNotes | null;
  isOnAir: () => boolean;
  /** Lets what runs and what is connected follow the restored settings. */
  afterRestore: (restored: PreparedRestore) => unknown;
}

const megabytes = (bytes: number) => Math.round(bytes / 1024 / 1024);

export function mountBackupRoutes(route: Route, deps: Deps) {
  const { store, broadcastSettings, version, t, alertMedia, viewerNotes, isOnAir, afterRestore } = deps;
  const writeBackup = createBackupWriter();
  const videos = () => alertMedia.forBackup(store.settings.alertBoxOverlay);
  const notes = () => viewerNotes()?.exportAll() ?? {};
  // A folder beside the settings file, for the copies of the viewer notes.
  const folder = () => join(dirname(store.filePath() ?? ''), 'backups');

  route('GET /api/backup/info', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const { files, missing, bytes, maxBytes, tooBig } = videos();
    const media = { count: files.length, bytes, maxBytes, tooBig, missing: missing.length };
    // If the notes can't be read, the count is 0 and the rest of the info still arrives.
    const known = guard('backup', 'reading the viewer notes', notes) ?? {};
    return { ok: true, notes: Object.keys(known).length, media };
  });

  route('GET /api/backup/export', async ({ query, res }) => {
    store.flushNow();
    const media = query.media === '1' ? videos() : null;
    // Checked before any header of the download is set, so the refusal can still go out as an
    // ordinary error.
    if (media?.tooBig) {
      const sizes = { bytes: megabytes(media.bytes), maxBytes: megabytes(media.maxBytes) };
      const error = t(
        'Your alert videos total {bytes} MB, more than a backup file can carry ({maxBytes} MB). Download the backup without them and copy the alert videos folder by hand.',
        sizes,
      );
      return reply(413, { error });
    }
    const file = writeBackup({
      settings: store.settings,
      pictures: store.pictures?.dir ?? null,
      videos: media?.files ?? [],
      connections: store.connections,
      version,
      includeSecrets: query.secrets === '1',
      viewerNotes: notes(),
    });
    res.set({
      'Cache-Control': 'no-store',
      'Content-Type': 'application/json; charset=utf-8',
      'Content-Disposition': `attachment; filename="sendaro-backup-${stamp()}.json"`,
    });
    // Waits until the whole file has gone out; the route returns no value because the response is
    // already written.
    await pipeline(file, res);
  });

  // The settings are in place by the time this runs, so a failure to copy or import is reported in
  // the result instead of failing the whole restore.
  function restoreNotes(restored: Members, at: string): NotesRestored {
    const none = { ok: true, added: 0, updated: 0, kept: 0 };
    const book = viewerNotes();
    if (!book || Object.keys(restored).length === 0) return none;
    try {
      const file = book.file();
      // Comes before the import: if the copy fails, the notes stay as they are.
      if (file && existsSync(file)) keepCopy(file, folder(), `viewer-notes-before-restore-${at}.json`);
      return book.importAll(restored);
    } catch (error) {
      return { ...none, ok: false, error: messageOf(error) };
    }
  }

  route('POST /api/backup/restore', ({ body }) => {
    const file = body.backup;
    let prepared: PreparedRestore;
    try {
      // Nothing has been changed up to here, so a file that is refused leaves no trace. The
      // message is meant for the streamer and goes through `t`.
      prepared = backups.prepareRestore(file, store);
    } catch (error) {
      return reply(400, { error: t(messageOf(error)) });
    }
    // One stamp for both copies, so settings and notes from the same restore can be matched by
    // name.
    const at = stamp();
    let savedAs: string;
    try {
      // Has to succeed before the first change, as this copy is the way back.
      savedAs = keepSettings(store, `before-restore-${at}.json`);
    } catch (error) {
      const why = { error: messageOf(error) };
      return reply(500, {
        error: t(
          'Could not save a copy of your current settings first ({error}), so nothing was restored.',
          why,
        ),
      });
    }

    // This and the next call change `prepared.settings` in place, so both must run before the
    // store takes it over.
    backups.leaveObsAlone(prepared.settings, store);
    backups.keepWhatRuns(prepared.settings, store.settings, isOnAir());
    store.updateSettings(prepared.settings);
    // A file without connections leaves those of this PC untouched.
    if (Object.keys(prepared.connections).length > 0) store.updateConnections(prepared.connections);
    broadcastSettings();
    // Runs after both updates, so whatever follows the settings finds the restored ones in the
    // store.
    guard('backup', 'post-restore apply', () => afterRestore(prepared));

    const restoredNotes = restoreNotes(prepared.viewerNotes, at);
    if (!restoredNotes.ok) console.warn('[backup] viewer notes were not restored:', restoredNotes.error);
    const createdAt = toText(own(file, 'createdAt'));
    const madeBy = toText(own(file, 'version'));
    console.log(
      `[backup] restored a backup made ${createdAt || '?'} by version ${madeBy || '?'}; before it: ${savedAs};`,
      `notes added ${restoredNotes.added}, updated ${restoredNotes.updated}`,
    );
    return {
      ok: true,
      savedAs,
      includesSecrets: own(file, 'includesSecrets') === true,
      createdAt,
      version: madeBy,
      notes: restoredNotes,
      mediaNeeded: videos().missing,
    };
  });
}
