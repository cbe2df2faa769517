import { FailureLine } from '../../components/controls/index.ts';
import { Skeleton } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';

interface LoadErrorPanelProps {
  /** Null while nothing has failed. */
  error: Error | null;
  /** It is being tried again. */
  isAsking: boolean;
  onRetry: () => void;
  /** The page, as the sentence names it. */
  what: string;
}

/** In place of a page that isn't there yet. */
export function LoadErrorPanel({ error, isAsking, onRetry, what }: LoadErrorPanelProps) {
  if (!error) return <Skeleton />;
  return (
    <section className="ui-card sd-stack">
      <FailureLine>{t("{what} didn't load: {error}", { what, error: error.message })}</FailureLine>
      <button type="button" className="ui-btn-secondary" disabled={isAsking} onClick={onRetry}>
        {isAsking ? t('Trying…') : t('Try again')}
      </button>
    </section>
  );
}
