/*
 * Shows the speech queue, live, with the history of past clips below it. The queue is requested
 * once and then replaced by each snapshot that the app sends. The buttons only post orders and
 * don't touch the shown queue, so a skipped or removed clip leaves the screen when the app's next
 * snapshot lacks it. The history goes its own way, through `useHistory`.
 */
import './queue.css';
import { ConfirmButton, MutedText } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { CardX, QueueCard } from './QueueCard.tsx';
import { useHistory } from './useHistory.ts';

/**
 * A function, so the text is translated when an order is given and not when the module loads.
 */
const failMessage = () => t('The TTS queue did not respond');
/**
 * The word is the last part of the route, so each of the three needs a route of that name.
 */
const order = (what: 'skip' | 'clear' | 'stop') =>
  apiPostWithToast(`POST /api/native-tts/${what}`, { failMessage: failMessage() });
const remove = (id: string) =>
  apiPostWithToast('POST /api/native-tts/remove/:id', { params: { id }, failMessage: failMessage() });

/** What is spoken now, what waits, and what was. */
export function QueuePanel() {
  // The first answer is unpacked to the bare list, to match what the event hands over. A snapshot
  // is the whole queue, so the old value is ignored and nothing is merged.
  const { value } = usePanel(async () => (await apiRequest('GET /api/native-tts/queue')).queue, {
    'tts:queueSnapshot': (_, { queue }) => queue,
  });
  const history = useHistory();
  // Until the first answer comes, the queue counts as empty.
  const queue = value ?? [];
  const speaking = queue.find(({ state }) => state === 'speaking');
  // `filter` makes a new array, so `reverse` doesn't disturb the shared value. A queue of A
  // (speaking), B, C is shown as A, C, B: what is spoken next stands at the bottom. With nobody
  // speaking, `speaking` is undefined and every clip stays in.
  const waiting = queue.filter(clip => clip !== speaking).reverse();
  const count = history.clips.length;

  // 'Stop all' turns red only when there is something to stop. History keys join the id with the
  // end time, so one id may appear twice. `dismiss` goes by position, so the clips have to be
  // drawn in the order of `history.clips`, unfiltered. A past clip without a state of its own
  // counts as spoken.
  return (
    <>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          title={t('Stop the clip that is speaking now and move to the next one')}
          onClick={() => order('skip')}
        >
          {t('Skip current')}
        </button>
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          title={t('Drop everything waiting in the queue. The current clip keeps playing')}
          confirmTitle={t('Click again to clear the pending queue')}
          confirmContent={t('Click again to clear')}
          onConfirm={() => order('clear')}
        >
          {t('Clear pending')}
        </ConfirmButton>
        <button
          type="button"
          className={queue.length > 0 ? 'ui-btn-danger ui-btn-sm' : 'ui-btn-secondary ui-btn-sm'}
          title={t('Stop the current clip and drop everything waiting')}
          onClick={() => order('stop')}
        >
          {t('Stop all')}
        </button>
      </div>
      {queue.length === 0 && count === 0 && (
        <div className="sd-well sd-stack">
          <MutedText center>
            {t('Nothing in the queue. Messages show up here the moment chat triggers text-to-speech.')}
          </MutedText>
        </div>
      )}
      {queue.length > 0 && (
        <ul className="sd-stack">
          {speaking && (
            <QueueCard key={speaking.id} clip={speaking} state="speaking">
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => order('skip')}>
                {t('Skip')}
              </button>
              <button type="button" className="ui-btn-danger ui-btn-sm" onClick={() => order('stop')}>
                {t('Stop all')}
              </button>
            </QueueCard>
          )}
          {waiting.map(clip => (
            <QueueCard key={clip.id} clip={clip} state={clip.state}>
              <CardX label={t('Remove')} title={t('Remove from the queue')} onClick={() => remove(clip.id)} />
            </QueueCard>
          ))}
        </ul>
      )}
      {count > 0 && (
        <>
          <div className="queue-past">
            <span className="ui-label">{t('History ({count})', { count })}</span>
            <ConfirmButton
              className="ui-btn-ghost ui-btn-sm"
              title={tp(count, 'Clear {count} history entry', 'Clear all {count} history entries')}
              confirmTitle={t('Click again to clear the history')}
              confirmContent={t('Click again to clear')}
              onConfirm={history.clear}
            >
              {t('Clear log')}
            </ConfirmButton>
          </div>
          <ul className="sd-stack queue-history">
            {history.clips.map((clip, index) => (
              <QueueCard key={`${clip.id} ${clip.endedAt}`} clip={clip} state={clip.histState ?? 'spoken'}>
                <CardX
                  label={t('Dismiss')}
                  title={t('Dismiss from history')}
                  onClick={() => history.dismiss(index)}
                />
              </QueueCard>
            ))}
          </ul>
        </>
      )}
    </>
  );
}
