/*
 * Shows the box for a note on one viewer and tells how its saving stands. The text lives in the
 * shared `notes` store, not in this component: typing goes to the store, which saves after a
 * pause, and the store's changes come back through the subscription. Mounting reads the note and
 * unmounting saves what is left.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { MutedText } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import type { Viewer } from '../open.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { isUnsaved, NOTE_MAX, type Note, type Notes } from './notes.ts';

/**
 * The order matters: an unread note has no saved text to compare with, and a note being saved
 * usually still differs from what is kept. A note kept as empty gets the last text, without
 * "Saved".
 */
function stateOf(note: Note) {
  if (note.saved === null) return t('Loading note…');
  if (note.isSaving) return t('Saving…');
  if (isUnsaved(note)) return t('Not saved yet');
  return note.saved
    ? t('Saved. Only you can see this.')
    : t('Only you can see this. Nothing here is shown on stream or to the viewer.');
}

/** The streamer's own words on a viewer. Draw it with a key: it belongs to one. */
export function ViewerNote({ viewer, notes }: { viewer: Viewer; notes: Notes }) {
  // `now` hands out the same object until something changes, as React requires of a snapshot;
  // building a new one per call would render without end.
  const note = useSyncExternalStore(notes.subscribe, () => notes.now(viewer));
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for the one viewer of this box.
  useEffect(() => {
    void notes.read(viewer);
    return () => void notes.leave(viewer);
  }, []);
  // Has to come before the error check, because a 404 on reading sets both `isUnavailable` and
  // `error`.
  if (note.isUnavailable) {
    return <MutedText>{t('Notes need Sendaro restarted once to finish updating.')}</MutedText>;
  }
  const isRead = note.saved !== null;
  // An error before the first successful read is a failed load; after it, a failed save, told
  // below the box with the text kept. `isAsking` can stay false, since a retry clears the error at
  // once and so leaves this branch.
  if (!isRead && note.error) {
    return <CouldntLoad error={new Error(note.error)} isAsking={false} ask={() => void notes.read(viewer)} />;
  }
  return (
    <label className="viewer-note">
      <span className="ui-label">{t('Your note on this viewer')}</span>
      <textarea
        className="ui-input"
        rows={3}
        maxLength={NOTE_MAX}
        disabled={!isRead}
        placeholder={t('For example: regular since launch, likes horror games, asked not to be read by TTS')}
        value={note.text}
        onChange={({ target }) => notes.type(viewer, target.value)}
        onBlur={() => notes.save(viewer)}
      />
      <span className="viewer-note-state">
        {note.error ? (
          <span role="alert">
            {t('Not saved: {error}. Your text is still here; click outside the box to try again.', {
              error: note.error,
            })}
          </span>
        ) : (
          <span role="status">{stateOf(note)}</span>
        )}
        <span>
          {formatNumber(note.text.length)}/{formatNumber(NOTE_MAX)}
        </span>
      </span>
    </label>
  );
}
