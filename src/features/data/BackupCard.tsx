/*
 * Offers one file with all settings to save, and takes such a file back. The backup info answer
 * settles whether alert videos can go along and what is said about missing ones, and the two
 * switches become the query of the download. A restore runs from the file chooser through
 * `readBackup` to `restoreBackup`. The `busy` text lives in the card and is handed to both the
 * file restore and the account backups, so the two share one state.
 */
import { Download, FolderOpen, Upload } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { sentences } from '#shared/sentences.ts';
import { Notice, SectionCard, SwitchRow, useFileChooser } from '../../components/controls/index.ts';
import { byteSize } from '../../i18n/byteSize.ts';
import { t, tp } from '../../i18n/index.ts';
import { useAppWindow } from '../../live/index.tsx';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { AccountBackups } from './AccountBackups.tsx';
import { downloadBackup } from './downloadBackup.ts';
import { readBackup, restoreBackup, videosText } from './restore.ts';

type Media = Answer<'GET /api/backup/info'>['media'];
/**
 * Stands in while there is no info answer. With these values the video switch, the folder button
 * for videos and the warning about missing videos all stay hidden, since each is drawn from one of
 * these fields.
 */
const NO_MEDIA: Media = { count: 0, bytes: 0, maxBytes: 0, tooBig: false, missing: 0 };

/**
 * Both folder buttons post to the same route; `which` fills the `:which` part and picks the
 * folder.
 */
const openFolder = (which: 'backups' | 'alertMedia', failMessage: string) =>
  apiPostWithToast('POST /api/diagnostics/open/:which', { params: { which }, failMessage });

/** Whether the alert videos go along. */
function VideoSwitch({
  media: { count, bytes, maxBytes, tooBig },
  ...toggle
}: {
  media: Media;
  checked: boolean;
  /**
   * Goes on to `SwitchRow` untouched, together with `checked`, through the `toggle` rest.
   */
  onChange: (on: boolean) => void;
}) {
  // One set of values serves both hints. The hint for videos that fit has no place for `max` and
  // leaves it unused.
  const values = { videos: videosText(count), size: byteSize(bytes), max: byteSize(maxBytes) };
  return (
    <SwitchRow
      {...toggle}
      disabled={tooBig}
      label={t('Include alert videos')}
      hintInline={
        tooBig
          ? t(
              'Your {videos} total {size}, more than a backup can carry ({max}). Copy the alert videos folder to the new PC by hand.',
              values,
            )
          : t('Adds your {videos} ({size}), so alerts look the same on a new PC.', values)
      }
    />
  );
}

/** What is being done with a backup; only one thing at a time. */
interface Busy {
  /**
   * The text to show while work goes on. Empty means idle, so whoever sets it must also set it
   * back to '' or the restore button stays disabled.
   */
  busy: string;
  onBusy: (text: string) => void;
}

function Restore({ busy, onBusy }: Busy) {
  const { saved } = useAppWindow();

  // Runs once a file is chosen. `onBusy` is passed along so that `restoreBackup` can show its own
  // progress on the same button.
  const { open, input } = useFileChooser('application/json,.json', async file => {
    onBusy(t('Reading…'));
    const backup = await readBackup(file);
    // Cleared before looking at the result, so a file that gives no backup leaves the button
    // usable again and nothing is restored.
    onBusy('');
    if (backup) await restoreBackup(backup, `"${file.name}"`, { onBusy, saved });
  });

  return (
    <>
      <button
        type="button"
        className="ui-btn-secondary"
        disabled={Boolean(busy)}
        title={t('Replace your settings with a backup file')}
        onClick={open}
      >
        <Upload size={15} aria-hidden="true" />
        {busy || t('Restore from a file')}
      </button>
      {input}
    </>
  );
}

/** All settings in one file, and back. */
export function BackupCard() {
  const { value, error, ask } = useAnswer(() => apiRequest('GET /api/backup/info'));
  // `void` drops the promise. React takes what an effect returns for its cleanup function, and a
  // promise is not one.
  useEffect(() => void ask(), [ask]);
  const [busy, onBusy] = useState('');
  // Kept in this component alone, so each time the card is opened anew the passwords are left out
  // until the switch is turned on.
  const [withSecrets, setWithSecrets] = useState(false);
  // What the streamer wants; whether it can be done is worked out in `takesVideos`.
  const [withVideos, setWithVideos] = useState(false);
  const media = value?.media ?? NO_MEDIA;
  // The wish counts only while there are videos and they fit. With `withVideos` true, 3 videos and
  // `tooBig` true this is false: the switch is drawn as off and the download asks for no videos.
  // Both use this value and not `withVideos`, so the screen and the file agree.
  const takesVideos = withVideos && media.count > 0 && !media.tooBig;
  // Separate from `busy`: a running download disables its own button and leaves the restore button
  // as it is.
  const [isSaving, setSaving] = useState(false);

  async function save() {
    setSaving(true);
    // Spreading `false` adds no field, so a choice that is off is absent from the query instead of
    // being sent with another value. Passwords on and videos off gives `{ secrets: '1' }`; both
    // off gives `{}`.
    await downloadBackup({ ...(withSecrets && { secrets: '1' }), ...(takesVideos && { media: '1' }) });
    setSaving(false);
  }

  return (
    <SectionCard
      title={t('Backup and restore')}
      hintInline={t(
        'Save every setting to one file: for moving to a new PC, or for going back after a change you regret.',
      )}
    >
      <SwitchRow
        label={t('Include passwords and API keys')}
        hintInline={
          withSecrets
            ? t('They go in the file as plain text: keep it as safe as a password.')
            : t('Left out (OBS password, AI keys, webhooks), so the file is safe to store or share.')
        }
        checked={withSecrets}
        onChange={setWithSecrets}
      />
      {media.count > 0 && <VideoSwitch media={media} checked={takesVideos} onChange={setWithVideos} />}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={isSaving}
          title={t('Save a backup file')}
          onClick={save}
        >
          <Download size={15} aria-hidden="true" />
          {t('Download backup')}
        </button>
        <Restore busy={busy} onBusy={onBusy} />
        <button
          type="button"
          className="ui-btn-secondary"
          title={t('Automatic copies of your settings, and the copy saved before each restore')}
          onClick={() => openFolder('backups', t('Could not open the backups folder'))}
        >
          <FolderOpen size={15} aria-hidden="true" />
          {t('Automatic backups')}
        </button>
        {media.tooBig && (
          <button
            type="button"
            className="ui-btn-secondary"
            title={t('The folder your alert videos are kept in')}
            onClick={() => openFolder('alertMedia', t('Could not open the alert videos folder'))}
          >
            <FolderOpen size={15} aria-hidden="true" />
            {t('Alert videos folder')}
          </button>
        )}
      </div>
      <p className="sd-hint">
        {sentences([
          t(
            "Holds your settings, which platforms are on, and your viewer notes. Not included: sign-ins and stream keys (add them again on a new PC), viewers' points, quotes, BRB clips, chat logs and statistics. The app also keeps your last ten working setups in Automatic backups: restore one like any other file.",
          ),
          t('The folders for chat logs and speech clips stay as they are on this PC.'),
          error && t('Alert videos can be added once Sendaro has been restarted.'),
        ])}
      </p>
      {media.missing > 0 && (
        <Notice tone="warning">
          {tp(
            media.missing,
            '{videos} your alerts use is not on this PC, so that alert shows no video. Choose it again under Alerts.',
            '{videos} your alerts use are not on this PC, so those alerts show no video. Choose them again under Alerts.',
            { videos: videosText(media.missing) },
          )}
        </Notice>
      )}
      <AccountBackups busy={busy} onBusy={onBusy} />
    </SectionCard>
  );
}
