/*
 * Shows the messages exchanged about one sent report and lets the streamer answer. The report's
 * waiting value picks what stands below them: an answer box at once for 'them', otherwise a button
 * that opens one, with a confirmation above it for 'owner'. The box posts the text and hands the
 * reports from the server's reply to onReports, so what shows next depends on the report that the
 * parent passes down.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { BugReportView } from '#shared/contract/bugReports.ts';
import { FailureLine, Field } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { whenText } from './whenText.ts';

/**
 * The textarea's maxLength, which counts the text before it is trimmed.
 */
const MOST = 4000;

interface AnswerBoxProps {
  id: number;
  onReports: (reports: BugReportView[]) => void;
  /** Opened by the streamer, who may close it again. */
  onCancel?: () => void;
}

function AnswerBox({ id, onReports, onCancel }: AnswerBoxProps) {
  const [text, setText] = useState('');
  const [isSending, setSending] = useState(false);
  const [error, setError] = useState('');

  async function send() {
    setSending(true);
    setError('');
    try {
      // Trimmed as in the button's check, so spaces around the text are neither sent nor counted
      // towards the minimum of two characters: ' a ' keeps the button disabled.
      const body = { id, body: text.trim() };
      // If the request fails, neither this callback nor the emptying below runs, and the typed
      // text stays for another try.
      onReports((await apiRequest('POST /api/bug-report/reply', { body })).reports);
      setText('');
    } catch (failure) {
      setError((failure as Error).message);
    }
    // Reached after success and failure alike, since the catch turns an error into text. Without
    // it the field would stay read-only.
    setSending(false);
  }

  return (
    <div className="sd-stack">
      <Field label={onCancel ? t('Anything to add?') : t('Your answer')}>
        <textarea
          // biome-ignore lint/a11y/noAutofocus: the button that was pressed has made way for it.
          autoFocus={onCancel !== undefined}
          className="ui-input"
          rows={3}
          maxLength={MOST}
          readOnly={isSending}
          placeholder={t('Type your answer here')}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </Field>
      {error && <FailureLine>{error}</FailureLine>}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn ui-btn-sm"
          disabled={isSending || text.trim().length < 2}
          onClick={send}
        >
          {isSending ? t('Sending…') : t('Send')}
        </button>
        {onCancel && (
          <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onCancel}>
            {t('Cancel')}
          </button>
        )}
      </div>
    </div>
  );
}

interface ReportThreadProps {
  report: BugReportView;
  onReports: (reports: BugReportView[]) => void;
}

/** What Sendaro asked about a report, and what the streamer answered. */
export function ReportThread({ report, onReports }: ReportThreadProps) {
  const { id, messages, waiting } = report;
  // Whether the streamer opened the box unasked. It has no say while waiting is 'them', when a box
  // shows anyway.
  const [adds, setAdds] = useState(false);
  // Stands after the hook, because hooks must run in the same order on each render. A report
  // without messages gets no button to add something either.
  if (messages.length === 0) return null;
  return (
    <>
      <ul className="bug-thread">
        {messages.map(({ id: message, fromOwner, body, at }) => (
          <li key={message} data-owner={fromOwner || undefined}>
            <span className="sd-hint">
              {fromOwner ? t('Sendaro asked') : t('You answered')} · {whenText(at)}
            </span>
            <p translate="no">{body}</p>
          </li>
        ))}
      </ul>
      {waiting === 'them' ? (
        <AnswerBox id={id} onReports={onReports} />
      ) : (
        <>
          {waiting === 'owner' && (
            <p className="bug-fixed">
              <Check size={14} aria-hidden="true" /> {t("We've got your answer and will get back to you.")}
            </p>
          )}
          {adds ? (
            <AnswerBox id={id} onReports={onReports} onCancel={() => setAdds(false)} />
          ) : (
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setAdds(true)}>
              {t('Add something')}
            </button>
          )}
        </>
      )}
    </>
  );
}
