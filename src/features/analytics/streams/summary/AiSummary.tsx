/*
 * Shows what a language model wrote about a finished stream, or how far that has got. The
 * summary's state picks the result: a waiting hint, a card with the text, a failure line with a
 * retry button, or nothing. A retry sends the request and then calls `onChanged`, because the new
 * state reaches this component only through its `stream` prop.
 */
import { useState } from 'react';
import { own } from '#shared/settings/rules.ts';
import { isSourceRun } from '../../../../experimental.ts';
import { msg, t } from '../../../../i18n/index.ts';
import { ApiError, apiRequest } from '../../../../services/api.ts';
import { useAppInfo } from '../../../../services/appInfo.ts';
import { toast } from '../../../../services/toast.ts';
import type { Stream } from '../../stream.ts';

/**
 * Keys are matched against the `reason` in a failed request's data. One that isn't listed here
 * ends in the general error toast.
 */
const REASONS: Readonly<Record<string, string>> = {
  'session-not-found': msg('This stream is gone from the list. Reload it.'),
  'no-api-key': msg('Save your Anthropic API key under the list of streams first.'),
  disabled: msg('AI summaries are off. Switch them on under the list of streams.'),
};

/**
 * A failed request ends in a toast and isn't thrown on, so `retry` gets to reset its flag either
 * way.
 */
async function writeAnew(id: number) {
  try {
    const params = { id: String(id) };
    await apiRequest('POST /api/stream-analytics/sessions/:id/regenerate-summary', { params });
  } catch (error) {
    // An error of another kind than `ApiError` becomes the text 'false', which is no key of
    // `REASONS`.
    const reason = String(error instanceof ApiError && own(error.data, 'reason'));
    const known = Object.hasOwn(REASONS, reason) && REASONS[reason];
    if (known) toast(t(known), 'info');
    else toast(t("Couldn't write the summary: {error}", { error: (error as Error).message }), 'error');
  }
}

/** What a language model makes of a stream, in a run from source. */
export function AiSummary({ stream, onChanged }: { stream: Stream; onChanged?: () => void }) {
  const info = useAppInfo();
  const [isWriting, setWriting] = useState(false);
  const { id, aiSummary: summary, isLive } = stream;
  // Stands after the hooks, which React needs in the same order on each render.
  if (!isSourceRun(info) || isLive) return null;

  async function retry() {
    setWriting(true);
    await writeAnew(id);
    setWriting(false);
    onChanged?.();
  }

  if (isWriting || summary.state === 'pending') {
    return <p className="sd-hint">{t('Writing the AI summary…')}</p>;
  }
  // A summary that is ready but has no text falls through and draws nothing.
  if (summary.state === 'ready' && summary.narrative) {
    return (
      <section className="ui-card">
        <h3 className="ui-label">{t('AI summary')}</h3>
        <p className="stream-narrative" dir="auto">
          {summary.narrative}
        </p>
      </section>
    );
  }
  if (summary.state !== 'error') return null;
  return (
    <p className="sd-hint" title={t('Last attempt: {error}', { error: summary.error })}>
      {t('Summary unavailable')} ·{' '}
      <button type="button" className="sd-link" onClick={retry}>
        {t('Retry')}
      </button>
    </p>
  );
}
