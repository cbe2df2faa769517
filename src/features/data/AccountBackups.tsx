/*
 * Lists the backups kept on the streamer's account and lets them make a new one or restore an old
 * one. The list comes from the relay through `usePanel`, and is asked for again after a backup.
 * Both actions report their progress through the caller's `onBusy`, and that text comes back as
 * `busy` to lock the buttons. Restoring only fetches the backup here and leaves the rest to
 * `restoreBackup`.
 */
import { useState } from 'react';
import type { AccountBackup } from '#shared/contract/cloud.ts';
import { isObject } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';
import { Notice, SwitchRow } from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { formatDate, t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { usePanel } from '../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { restoreBackup } from './restore.ts';

/**
 * As many rows as show at first. The button for the rest appears from the fourth backup on.
 */
const SHOWN = 3;
const DAY_AND_TIME = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;

/**
 * The text belongs to the caller and doubles as a lock: as long as there is some, the buttons for
 * backing up and restoring are disabled.
 */
interface Busy {
  busy: string;
  onBusy: (text: string) => void;
}

/**
 * Changes `allowEdits` through an updater that copies the old value, so other fields of
 * `cloudRemote` stay as they are. The hint follows the switch and tells what the website can do at
 * present.
 */
function WebsiteSwitch() {
  const { updateSetting } = useAppWindow();
  const { allowEdits } = useSetting('cloudRemote');
  return (
    <SwitchRow
      label={t("Let {site} change this app's settings", { site: SITE_HOST })}
      hintInline={
        allowEdits
          ? t(
              'Your dashboard there can change settings here. Overlay changes made while the app is closed come in when it opens. Actions that use this PC, folders and programs are only changed in the app.',
            )
          : t("Your dashboard there shows what's here, but can't change it.")
      }
      checked={allowEdits}
      onChange={on => updateSetting('cloudRemote', old => ({ ...old, allowEdits: on }))}
    />
  );
}

/**
 * One backup with its time and, if known, the name of its PC. The name is kept from being
 * translated, and `bdi` keeps one written from right to left from reordering the text around it.
 */
function BackupRow({
  backup,
  busy,
  onRestore,
}: {
  backup: AccountBackup;
  busy: boolean;
  onRestore: () => void;
}) {
  const { createdAt, pcName } = backup;
  return (
    <li className="sd-line data-row">
      <span className="data-backup" title={pcName}>
        {formatDate(createdAt, DAY_AND_TIME)}
        {pcName && (
          <span translate="no">
            {' '}
            · <bdi>{pcName}</bdi>
          </span>
        )}
      </span>
      <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={busy} onClick={onRestore}>
        {t('Restore')}
      </button>
    </li>
  );
}

/** The settings as the streamer's Sendaro account keeps them, for a new PC. */
export function AccountBackups({ busy, onBusy }: Busy) {
  const { saved } = useAppWindow();
  const { value, error, ask } = usePanel(() => apiRequest('GET /api/relay/cloud/backups'), {});
  const [showsAll, setShowsAll] = useState(false);
  // Empty until there is an answer, so the code below can slice and count without checking.
  const backups = value?.backups ?? [];

  // Waits for `saved()` before it asks for the backup; if that gives nothing truthy, no request
  // goes out.
  async function keep() {
    onBusy(t('Backing up…'));
    const answer =
      (await saved()) &&
      (await apiPostWithToast('POST /api/relay/cloud/backup', {
        failMessage: t("The backup didn't reach your account"),
      }));
    // Cleared before the check, so that a failed backup unlocks the buttons too.
    onBusy('');
    if (!answer) return;
    const done = answer.same
      ? t('Your account already has these settings.')
      : t('Settings backed up to your account.');
    toast(done, 'info');
    // Fetches the list again, so that it shows what the account holds after the backup.
    await ask();
  }

  // Gets the whole backup by its id, as the list is only used for the id, the time and the PC's
  // name.
  async function restore({ id, pcName }: AccountBackup) {
    onBusy(t('Fetching…'));
    const answer = await apiPostWithToast('GET /api/relay/cloud/backups/:id', {
      params: { id },
      failMessage: t("The backup wasn't fetched"),
    });
    // The fetch is over here. `restoreBackup` gets `onBusy` itself and can report its own steps.
    onBusy('');
    // An answer whose backup isn't an object ends here, before anything is handed on to be
    // restored.
    if (!answer || !isObject(answer.backup)) return;
    const what = pcName
      ? t('The backup from your account ({pc})', { pc: pcName })
      : t('The backup from your account');
    await restoreBackup(answer.backup, what, { onBusy, saved });
  }

  // Draws nothing until the first answer or error, so the invitation to sign in doesn't flash up
  // for somebody who already is. Later the error and the list don't exclude each other: a value
  // that is there is still drawn below the notice.
  if (!value && !error) return null;
  return (
    <div className="sd-stack">
      <h3 className="ui-label">{t('On your Sendaro account')}</h3>
      {error && <Notice tone="attention">{error.message}</Notice>}
      {!error && !value?.signedIn && (
        <p className="sd-hint">
          {t(
            'Sign in to your free Sendaro account and the app keeps a copy of your settings there once a day, without passwords, so a new PC can pick them up.',
          )}
        </p>
      )}
      {value?.signedIn && (
        <>
          <p className="sd-hint">
            {t(
              'A copy of your settings goes there once a day when they changed, without passwords. The last ten stay, and {site} shows them under Account too.',
              { site: SITE_HOST },
            )}
          </p>
          <ul className="sd-list">
            {backups.slice(0, showsAll ? undefined : SHOWN).map(backup => (
              <BackupRow
                key={backup.id}
                backup={backup}
                busy={Boolean(busy)}
                onRestore={() => void restore(backup)}
              />
            ))}
          </ul>
          <div className="sd-line">
            <button type="button" className="ui-btn-secondary" disabled={Boolean(busy)} onClick={keep}>
              {t('Back up to your account now')}
            </button>
            {backups.length > SHOWN && (
              <button
                type="button"
                className="ui-btn-ghost"
                aria-expanded={showsAll}
                onClick={() => setShowsAll(!showsAll)}
              >
                {showsAll ? t('Show fewer') : t('Show all {count}', { count: backups.length })}
              </button>
            )}
          </div>
          <WebsiteSwitch />
        </>
      )}
    </div>
  );
}
