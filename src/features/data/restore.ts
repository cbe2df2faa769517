import { isList, isObject, isText, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { askConfirm, toast, toastAfterReload } from '../../components/layers/index.ts';
import { formatDateTime, t, tp } from '../../i18n/index.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { readCloudLink } from '../account/index.ts';

/** The older name of the app counts as well. */
const OURS = /^(sendaro|ostrell)\/backup\//;

/** Long enough to read what happens. */
const RELOAD_MS = 900;

interface Video {
  name: string;
  /** Base64. */
  data: string;
}

export const videosText = (count: number) => tp(count, '{count} alert video', '{count} alert videos');

/** Null for a file that is no backup, of which the streamer is told. */
export async function readBackup(file: File): Promise<Members | null> {
  let backup: unknown;
  try {
    backup = JSON.parse(await file.text());
  } catch {
    toast.error(
      t('"{name}" is not a backup file: it is damaged or a different kind of file.', { name: file.name }),
    );
    return null;
  }
  if (isObject(backup) && OURS.test(toText(backup.schema))) return backup;
  const copy = isObject(backup) && fromCopy(backup, file);
  if (copy) return copy;
  toast.error(t('"{name}" is not a Sendaro backup.', { name: file.name }));
  return null;
}

/** What lies in the folder of automatic backups: the app's own file as it was. Null for any other. */
function fromCopy({ meta, settings, connections }: Members, { lastModified }: File): Members | null {
  if (!isObject(settings) || own(meta, 'schemaVersion') === undefined) return null;
  const createdAt = new Date(lastModified).toISOString();
  return { schema: 'sendaro/backup/v1', createdAt, includesSecrets: true, settings, connections };
}

const isVideo = (item: unknown): item is Video =>
  isText(own(item, 'name')) && isText(own(item, 'data')) && own(item, 'data') !== '';

function questionFor(backup: Members, what: string, videos: number, isSignedIn: boolean) {
  const when = formatDateTime(toText(backup.createdAt)) || t('an unknown date');
  const version = toText(backup.version);
  const notes = isObject(backup.viewerNotes) ? Object.keys(backup.viewerNotes).length : 0;
  return [
    version
      ? t('{what}, saved {when} by version {version}.', { what, when, version })
      : t('{what}, saved {when}.', { what, when }),
    t(
      'Your settings will be replaced with the ones in this file. A copy of your current settings is saved first, in the backups folder, so this can be undone.',
    ),
    isSignedIn &&
      t(
        'You are signed in to your Sendaro account, so your other PCs follow: commands, words and other entries that you made after this backup go away there too.',
      ),
    backup.includesSecrets
      ? t('This backup includes passwords and API keys; they will be restored too.')
      : t('This backup has no passwords or API keys in it. The ones you have set now are kept.'),
    notes > 0 &&
      tp(
        notes,
        'It also holds {count} viewer note. They are added to yours: none of your notes are removed, and a note you already have is only replaced by a newer one.',
        'It also holds {count} viewer notes. They are added to yours: none of your notes are removed, and a note you already have is only replaced by a newer one.',
      ),
    videos > 0 &&
      t('It also holds {videos}, which are put back in place. No video you already have is removed.', {
        videos: videosText(videos),
      }),
    t('Platform sign-ins are not part of a backup and are left as they are.'),
  ]
    .filter(Boolean)
    .join('\n\n');
}

/** Character by character: for a large video, `Uint8Array.from` would hold up the window for half a minute. */
function bytesOf(base64: string) {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

/** True when the same file is in the app again: it is named by its content. */
async function putBack({ name, data }: Video) {
  try {
    const answer = await apiRequest('POST /api/alert-media', {
      rawBody: bytesOf(data),
      headers: { 'content-type': 'application/octet-stream' },
    });
    return answer.name === name;
  } catch {
    return false;
  }
}

interface Steps {
  /** Says what is being done; empty at the end. */
  onBusy: (text: string) => void;
  /** Sends what waits to be saved: arriving later, it would undo a part of the backup. */
  saved: () => Promise<boolean>;
}

/** Asks, replaces the settings, and loads the page anew. `what` names the backup in a sentence. */
export async function restoreBackup(backup: Members, what: string, { onBusy, saved }: Steps) {
  const { alertMedia, ...settings } = backup;
  const videos = isList(alertMedia) ? alertMedia.filter(isVideo) : [];
  const { signedIn } = await readCloudLink();
  const isSure = await askConfirm({
    title: t('Restore this backup?'),
    body: questionFor(backup, what, videos.length, signedIn),
    confirmLabel: t('Restore'),
    cancelLabel: t('Cancel'),
  });
  if (!isSure) return;

  onBusy(t('Restoring…'));
  const answer =
    (await saved()) &&
    (await apiPostWithToast('POST /api/backup/restore', {
      body: { backup: settings },
      failMessage: t('The backup was not restored'),
    }));
  if (!answer) return onBusy('');

  let lost = 0;
  for (const [index, video] of videos.entries()) {
    onBusy(t('Restoring video {n} of {total}', { n: index + 1, total: videos.length }));
    if (!(await putBack(video))) lost += 1;
  }
  onBusy('');

  const missing = itemsOf(answer.mediaNeeded).filter(needed => !videos.some(video => video.name === needed));
  const problems = [
    !answer.notes.ok &&
      t('the viewer notes were not restored ({error})', {
        error: answer.notes.error || t('they could not be saved'),
      }),
    lost > 0 &&
      t('{count} of the {videos} could not be put back', { count: lost, videos: videosText(videos.length) }),
    missing.length > 0 &&
      tp(
        missing.length,
        '{videos} used by these settings is not in this backup: choose it again under Alerts',
        '{videos} used by these settings are not in this backup: choose them again under Alerts',
        { videos: videosText(missing.length) },
      ),
  ].filter(Boolean);

  if (problems.length > 0) {
    toastAfterReload(t('Settings restored, but {problems}.', { problems: problems.join('; ') }), 'error');
  } else {
    toastAfterReload(
      videos.length > 0
        ? t('Backup restored, with {videos}.', { videos: videosText(videos.length) })
        : t('Backup restored.'),
    );
  }
  toast(t('Backup restored. Reloading to show it.'), 'success');
  setTimeout(() => location.reload(), RELOAD_MS);
}
