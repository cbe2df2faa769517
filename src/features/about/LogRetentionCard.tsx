/*
 * Lets the user choose how many days diagnostic logs are kept, and remove the expired ones at
 * once. The chosen number lives in the dataLog setting; whenever it changes, useLogState asks the
 * server what that period would mean for the files on disk. The answer feeds the status line and
 * decides whether the remove button appears. Removing returns a fresh state along with the counts,
 * so the card updates without asking again.
 */
import { useEffect, useState } from 'react';
import type { LogRetention } from '#shared/contract/backup.ts';
import { ConfirmButton, Field, SectionCard, SelectMenu } from '../../components/controls/index.ts';
import { byteSize } from '../../i18n/byteSize.ts';
import { formatDate, msg, t, tp } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { ApiError, apiPostWithToast, apiRequest } from '../../services/api.ts';

/**
 * Zero days means no limit, and the code below treats 0 that way wherever it compares days.
 */
const FOREVER = { value: 0, label: msg('Forever') };
const LOG_KEEP_CHOICES = [
  { value: 7, label: msg('7 days') },
  { value: 30, label: msg('30 days') },
  { value: 90, label: msg('90 days') },
];

/** A saved period of one's own stands between the usual ones and "Forever". */
function keepChoices(days: number) {
  // With 45 days saved, the menu reads 7, 30, 90, 45, Forever. Without the extra entry the saved
  // value would match no option.
  const isUsual = days === 0 || LOG_KEEP_CHOICES.some(({ value }) => value === days);
  const own = { value: days, label: tp(days, '{count} day', '{count} days') };
  const usual = LOG_KEEP_CHOICES.map(({ value, label }) => ({ value, label: t(label) }));
  return [...usual, ...(isUsual ? [] : [own]), { ...FOREVER, label: t(FOREVER.label) }];
}

/**
 * The order of the tests matters: 0 days is handled first, so the later sentences can name a real
 * number of days. The size in the expired sentence is that of the expired files, not of the whole
 * folder.
 */
function stateText({ files, bytes, oldest, expiredFiles, expiredBytes }: LogRetention, days: number) {
  const size = byteSize(bytes);
  if (days === 0) {
    return oldest
      ? tp(
          files,
          'Every log is kept: {count} file, {size}, going back to {oldest}.',
          'Every log is kept: {count} files, {size}, going back to {oldest}.',
          { size, oldest: formatDate(oldest, { dateStyle: 'medium' }) },
        )
      : tp(files, 'Every log is kept: {count} file, {size}.', 'Every log is kept: {count} files, {size}.', {
          size,
        });
  }
  if (expiredFiles > 0) {
    return tp(
      expiredFiles,
      '{count} file is older than {days} days ({size}). It is removed at the next clean-up, at most six hours from now while the app is running.',
      '{count} files are older than {days} days ({size}). They are removed at the next clean-up, at most six hours from now while the app is running.',
      { days, size: byteSize(expiredBytes) },
    );
  }
  return tp(
    files,
    'Nothing is older than {days} days. {count} file, {size} kept.',
    'Nothing is older than {days} days. {count} files, {size} kept.',
    { days, size },
  );
}

/**
 * A failed count above zero picks the longer sentence, even when nothing was removed. The plural
 * follows the removed files, not the failed ones.
 */
function removedText({ removed, bytes, failed }: { removed: number; bytes: number; failed: number }) {
  const size = byteSize(bytes);
  return failed > 0
    ? tp(
        removed,
        'Removed {count} file ({size}). {failed} could not be removed, probably open in another program; they go at the next clean-up.',
        'Removed {count} files ({size}). {failed} could not be removed, probably open in another program; they go at the next clean-up.',
        { size, failed },
      )
    : tp(removed, 'Removed {count} file ({size}).', 'Removed {count} files ({size}).', { size });
}

/**
 * An answer is stored together with the number of days it was asked for, so an outdated one can be
 * recognised.
 */
interface Found {
  days: number;
  /**
   * Null means the question failed for some other reason than a missing route; the menu then still
   * works, but the status line stays empty.
   */
  state: LogRetention | 'unavailable' | null;
}

/** What would go after that many days. A server from before an update can't tell. */
function useLogState(days: number) {
  const [found, setFound] = useState<Found | null>(null);
  useEffect(() => {
    // Each run of the effect has its own flag. When the days change or the card goes away, the
    // cleanup clears it, and a late answer to the old question is dropped instead of replacing the
    // newer one.
    let current = true;
    apiRequest('GET /api/diagnostics/logs', { query: { days } }).then(
      state => current && setFound({ days, state }),
      error => {
        // A 404 is taken to mean that the server doesn't know this route yet; the card then shows
        // a fixed "Forever" in place of the menu.
        const isOld = error instanceof ApiError && error.status === 404;
        if (current) setFound({ days, state: isOld ? 'unavailable' : null });
      },
    );
    return () => {
      current = false;
    };
  }, [days]);
  // What was found for another number of days says nothing about this one.
  const known = found?.days === days ? found.state : 'asking';
  // The setter files a state under the days of this render, which lets the removal answer take the
  // place of the fetched one.
  return [known, (state: LogRetention) => setFound({ days, state })] as const;
}

/** How long the app's own logs stay. */
export function LogRetentionCard() {
  const { updateSetting } = useAppWindow();
  const days = useSetting('dataLog').diagnosticLogDays;
  const [state, setState] = useLogState(days);
  const [result, setResult] = useState('');
  const [busy, setBusy] = useState(false);
  // The two words 'asking' and 'unavailable' are strings, so this leaves either the real state or
  // null, as typeof null is 'object' too.
  const known = typeof state === 'object' ? state : null;
  // Stays 0 for "Forever" and while the state isn't known, which hides the remove button in both
  // cases.
  const expired = days > 0 ? (known?.expiredFiles ?? 0) : 0;

  async function removeNow() {
    setBusy(true);
    const answer = await apiPostWithToast('POST /api/diagnostics/logs/prune', {
      body: { days },
      failMessage: t('Could not remove the old logs'),
    });
    // Comes before the test of the answer, so that the button works again after a failed request
    // too.
    setBusy(false);
    if (!answer) return;
    setResult(removedText(answer));
    setState(answer.state);
  }

  return (
    <SectionCard
      title={t('Diagnostic logs')}
      hintInline={t(
        'What the app was doing, for tracking down a problem. Your chat logs, viewer data and settings are separate and are never removed by this.',
      )}
    >
      <Field label={t('Keep logs for')}>
        {state === 'unavailable' ? (
          t('Forever')
        ) : (
          <SelectMenu
            size="md"
            value={days}
            options={keepChoices(days)}
            onChange={diagnosticLogDays => {
              // The result line spoke of the former period, so it goes as soon as another one is
              // picked.
              setResult('');
              // Spreads the current dataLog, so its other settings survive the change.
              updateSetting('dataLog', dataLog => ({ ...dataLog, diagnosticLogDays }));
            }}
          />
        )}
      </Field>
      <p className="sd-hint" role="status">
        {state === 'asking' && t('Checking the logs folder…')}
        {state === 'unavailable' &&
          t(
            'Choosing how long logs are kept needs Sendaro restarted once to finish updating. Until then every log is kept.',
          )}
        {known && stateText(known, days)}
      </p>
      {expired > 0 && (
        <ConfirmButton
          className="ui-btn-secondary"
          disabled={busy}
          title={t('Remove the old log files now instead of waiting for the next clean-up')}
          confirmTitle={t('Click again to remove them. This cannot be undone.')}
          confirmContent={tp(
            expired,
            'Click again to remove {count} file',
            'Click again to remove {count} files',
          )}
          onConfirm={removeNow}
        >
          {busy ? t('Removing…') : t('Remove them now')}
        </ConfirmButton>
      )}
      {result && (
        <p className="sd-hint" role="status">
          {result}
        </p>
      )}
    </SectionCard>
  );
}
