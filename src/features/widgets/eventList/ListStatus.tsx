/*
 * Asks every five seconds how many events the app holds, puts the answer into words, and offers a
 * confirmed way to clear them while the count is above 0. Polling, clearing and the text share one
 * `useAnswer` value.
 */
import { ConfirmButton } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { ApiError, apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';

const EVERY_MS = 5000;
const NOT_FOUND = 404;

/**
 * The count is the length of an answer limited to 100, so it can't read higher than that.
 */
const countEvents = () =>
  apiRequest('GET /api/events/recent', { query: { limit: 100 } }).then(({ events }) => events.length);

/** How much the list holds, and the way to empty it. */
export function ListStatus({ max }: { max: number }) {
  const { value: count, error, ask, set } = useAnswer(countEvents);
  usePoll(ask, EVERY_MS);

  async function clear() {
    const cleared = await apiPostWithToast('POST /api/events/recent/clear', {
      failMessage: t('Could not clear the event list'),
    });
    // Shows 0 at once instead of waiting for the next answer. A failed clear keeps the old count,
    // and the app is asked either way.
    if (cleared) set(0);
    ask();
  }

  // A 404 takes precedence over any count already held. Other errors leave the text to the count,
  // which reads as still checking while it is null.
  const needsRestart = error instanceof ApiError && error.status === NOT_FOUND;
  const text = needsRestart
    ? t('The event list needs Sendaro restarted once to finish updating. Until then the overlay stays empty.')
    : count === null
      ? t('Checking the list…')
      : count === 0
        ? t('No events yet. They appear here as they happen on any connected platform.')
        : tp(
            count,
            '{count} recent event kept. The overlay shows the newest {max}.',
            '{count} recent events kept. The overlay shows the newest {max}.',
            { max },
          );
  return (
    <div className="sd-line">
      <span className="sd-hint">{text}</span>
      {Boolean(count) && (
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          title={t('Remove every event from the list and the overlay')}
          confirmContent={t('Click again to clear')}
          confirmTitle={t('Click again to empty the event list')}
          onConfirm={clear}
        >
          {t('Clear the list')}
        </ConfirmButton>
      )}
    </div>
  );
}
