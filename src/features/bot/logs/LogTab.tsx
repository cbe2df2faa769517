/*
 * Shows the messages that the bot sent or failed to send, and lets the streamer choose how many
 * are kept. The entries come live from the app, the limit from the bot settings, and a change to
 * it is saved through patch.
 */
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { NumberRow } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { Log } from './Log.tsx';
import { nothingSent, SENT_SAMPLES, sentRow } from './sent.tsx';

/** Everything that the bot tried to post. */
export default function LogTab() {
  // With 25 entries held and a logMax of 20, the last 20 are shown. The limit has to stay above
  // zero, as slice(-0) would keep them all; the field below starts at 20.
  const { bot, patch } = useBot();
  // The page may still hold some that the app has dropped.
  const entries = useLive('chatEventsLog').slice(-bot.logMax);
  return (
    <Log
      columns="sent"
      entries={entries}
      title={
        entries.length > 0
          ? t('{count} of the last {max} messages, newest first', { count: entries.length, max: bot.logMax })
          : t('Log')
      }
      emptyText={nothingSent()}
      samples={SENT_SAMPLES}
      clearTitle={t('Clear the log')}
      clearConfirm={t('Click again to clear the log')}
      onClear={() => apiPostWithToast('POST /api/chat-events/clear')}
      row={sentRow}
    >
      <NumberRow
        label={t('Keep the last')}
        min={20}
        max={1000}
        step={10}
        value={bot.logMax}
        onChange={logMax => patch({ logMax })}
      />
    </Log>
  );
}
