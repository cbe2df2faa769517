/*
 * Lists the last lines of the live chat event log, with a link to the full log. With no entries, a
 * short text takes the place of the rows.
 */
import { MutedText, SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { LogRows } from '../logs/Log.tsx';
import { nothingSent, sentRow } from '../logs/sent.tsx';

const SHOWN = 12;

/** What the bot said last: whoever tries a command sees here that it answered. */
export function NewestLines() {
  // A negative slice takes from the end: of 30 entries the last 12 stay in log order, and a
  // shorter log is shown whole.
  const entries = useLive('chatEventsLog').slice(-SHOWN);
  return (
    <SectionCard
      title={t('What the bot said')}
      action={
        <button type="button" className="sd-link" onClick={() => openTab('sendaroBotLog')}>
          {t('Open the log')}
        </button>
      }
    >
      {entries.length > 0 ? (
        <LogRows columns="sent" entries={entries} row={sentRow} />
      ) : (
        <MutedText>{nothingSent()}</MutedText>
      )}
    </SectionCard>
  );
}
