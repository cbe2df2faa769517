/*
 * Turns the state of the streaming tools into one of three banners, or none. toolsLook makes the
 * choice: a progress bar while downloading, a warning with a retry button after a failure, and a
 * link to the installer for the remaining case. A retry only asks the app to start; its outcome
 * arrives later through the status prop, and that change ends the waiting state.
 */
import './relay.css';
import { useEffect, useState } from 'react';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { Notice, NoticeButton } from '../../components/controls/index.ts';
import { formatNumber, t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { sitePageUrl } from '../../services/siteApi.ts';
import { ProgressBar } from './ProgressBar.tsx';
import { retryTime, toolsLook, toolsPercent, toolsReason } from './wording/tools.ts';

/**
 * The two fields that the choice and the banners need, so a caller needn't have a whole
 * RelayStatus.
 */
type Status = Pick<RelayStatus, 'toolsPresent' | 'tools'>;

/**
 * Counts a million bytes to the megabyte and rounds to whole ones: 52,400,000 gives 52.
 */
const megabytes = (bytes: number) => formatNumber(Math.round(bytes / 1_000_000));

function Downloading({ tools }: Status) {
  const pct = toolsPercent(tools);
  // Both fall back to 0 when tools or the field is missing. A total of 0 means that the size isn't
  // known, and the line then shows the percentage alone.
  const { gotBytes = 0, totalBytes = 0 } = tools ?? {};
  const progress = totalBytes
    ? t('{got} of {total} MB · {pct}%', { got: megabytes(gotBytes), total: megabytes(totalBytes), pct })
    : t('{pct}%', { pct });
  return (
    <div className="sd-well sd-list" role="status">
      <div className="relay-between">
        <b>{t('Getting the streaming tools ready')}</b>
        <span className="sd-hint">{progress}</span>
      </div>
      <ProgressBar value={pct / 100} label={t('Streaming tools download')} />
      <p className="sd-hint">
        {t("A one-time download. Until it finishes, your stream can't reach your platforms.")}
      </p>
    </div>
  );
}

/** A new try is under way until the next news of one: it may fail within the same moment. */
function useRetry(tools: Status['tools']) {
  // Stays true after a request that succeeded, as the answer doesn't say how the download went.
  const [isRetrying, setRetrying] = useState(false);
  const [error, setError] = useState('');
  // Joins state and time into one value for the effect to compare. A second failure in a row still
  // counts as news if its retryAt differs: "failed 100" becomes "failed 160".
  const news = `${tools?.state} ${tools?.retryAt}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: any news ends it.
  useEffect(() => setRetrying(false), [news]);

  async function retry() {
    setRetrying(true);
    // Removes the message of an earlier try before the new one starts.
    setError('');
    try {
      await apiRequest('POST /api/relay/tools/retry');
    } catch {
      // No news may follow a request that failed, so the waiting state has to end here.
      setRetrying(false);
      setError(t("The app didn't answer. Close Sendaro and open it again."));
    }
  }
  return { isRetrying, error, retry };
}

function Failed({ tools }: Status) {
  const { isRetrying, error, retry } = useRetry(tools);
  // Without a time, the text says that a new try is on its way. Either sentence is hidden during a
  // retry by hand, when the button already says so.
  const time = retryTime(tools);
  const next = time ? t('Trying again at {time}.', { time }) : t('Trying again…');
  return (
    <Notice
      tone="warning"
      stack
      className="relay-wide"
      action={
        <NoticeButton isMain aria-busy={isRetrying || undefined} onClick={retry}>
          {isRetrying ? t('Trying…') : t('Try again now')}
        </NoticeButton>
      }
    >
      <b>{t("The streaming tools didn't download")}</b>
      <span>
        {toolsReason(tools)} {!isRetrying && next}
      </span>
      <span>{t("Until then, your stream can't reach your platforms.")}</span>
      {error && (
        <span className="relay-tone" data-tone="danger" role="alert">
          {error}
        </span>
      )}
    </Notice>
  );
}

/** Where the two programs are that every stream needs; nothing once they are there. */
export function ToolsDownloadBanner({ status }: { status: Status }) {
  // An empty look means that there is nothing to tell. Whatever is neither "downloading" nor
  // "failed" falls through to the notice about missing tools.
  const look = toolsLook(status);
  if (!look) return null;
  if (look === 'downloading') return <Downloading {...status} />;
  if (look === 'failed') return <Failed {...status} />;
  return (
    <Notice
      tone="danger"
      stack
      className="relay-wide"
      action={
        <a
          className="ui-btn-secondary ui-btn-sm"
          href={sitePageUrl('/download')}
          target="_blank"
          rel="noopener noreferrer"
        >
          {t('Download Sendaro')}
        </a>
      }
    >
      <b>{t('The streaming tools are missing')}</b>
      <span>
        {t(
          "Install Sendaro again over this copy: your settings and platforms stay. Until then, your stream can't reach your platforms.",
        )}
      </span>
    </Notice>
  );
}
