/*
 * Shows one line about the app's update state, with a button and two links. The snapshot from
 * useUpdates drives everything: its app part picks the sentence, and the same status decides
 * whether the button appears. A press runs check from useUpdateCheck, and the new state comes back
 * through the snapshot, so the row keeps no state of its own.
 */
import { RefreshCw } from 'lucide-react';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import { BusyIcon } from '../../components/motion/index.ts';
import { NotesLink, useUpdateCheck, useUpdates } from '../../components/updates/index.ts';
import { t } from '../../i18n/index.ts';

function updateStatusText({ status, version, manual, installing, percent, error }: UpdatesSnapshot['app']) {
  switch (status) {
    case 'available':
      return manual
        ? t('Version {version} is out: Update from the Update card in the side menu.', { version })
        : t('Version {version} is out. It downloads by itself, never during a stream.', { version });
    case 'ready':
      return installing
        ? t('Version {version} is downloaded: Sendaro is restarting to install it.', { version })
        : t('Version {version} is downloaded: it installs when you close Sendaro.', { version });
    case 'downloading':
      // A percent of 0 counts as not known, so the sentence without a number shows until there is
      // progress; 41.6 reads as 42%.
      return percent
        ? t('Downloading version {version} ({percent}%).', { version, percent: Math.round(percent) })
        : t('Downloading version {version}.', { version });
    case 'checking':
      return t('Checking for updates…');
    case 'current':
      return t('You have the newest version.');
    case 'error':
      // An empty error text falls back to the general sentence too.
      return error || t("Couldn't check for updates.");
    case 'store':
      return t('Sendaro updates through the Microsoft Store.');
    // The status 'off' lands here, as does any status without a case above.
    default:
      return t('Updates come with the installed app.');
  }
}

/**
 * With these statuses the button is left out; 'checking', 'current', 'error' and 'store' keep it.
 */
const NOTHING_TO_CHECK = ['off', 'available', 'ready', 'downloading'];

/** Whether this version is the newest, and what is told of it. */
export function AboutUpdateRow() {
  const [updates] = useUpdates();
  const { check, isChecking } = useUpdateCheck();
  if (!updates) return <p className="sd-hint">…</p>;
  const { app, changelog } = updates;
  // Either source disables the button: a check started from here, or one that the snapshot
  // reports.
  const checking = isChecking || app.status === 'checking';

  return (
    <div className="about-update">
      <p role="status">{updateStatusText(app)}</p>
      {!NOTHING_TO_CHECK.includes(app.status) && (
        <button type="button" className="ui-btn-secondary" disabled={checking} onClick={check}>
          <BusyIcon icon={RefreshCw} busy={checking} size={14} />
          {app.store ? t('Open Microsoft Store') : t('Check for updates')}
        </button>
      )}
      <NotesLink href={changelog} />
      <NotesLink href="/licenses.txt">{t('Open-source licenses')}</NotesLink>
    </div>
  );
}
