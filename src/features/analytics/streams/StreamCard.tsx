/*
 * Draws one stream as a card of the list: a picture with badges over it, then date, title and
 * counts. StreamCard works out the platforms and the pace once and uses the pace's tone for both
 * picture and pill. The smaller parts each handle one thing that may be missing: a record, a usual
 * pace or a report. Opening hands the key to the caller, deleting the whole row.
 */
import { Trash2 } from 'lucide-react';
import { memo } from 'react';
import { ConfirmButton, PlatformIcon, StatusPill } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { durationText, fullDate, streamDate } from '../formats.ts';
import { endOf, platformsOf } from '../stream.ts';
import { comparedWithUsual, type UsualPace } from '../usualPace.ts';
import { NOTABLE } from './recap.ts';
import { problemsOf, type StreamRow } from './rows.ts';
import { StreamPicture } from './StreamPicture.tsx';

/** Busier or quieter than usual; null where that would say nothing. */
function paceOf(stream: StreamRow['stream'], usual: UsualPace | null) {
  // Stays null for a row without a record, so such a card gets neither tone nor pill.
  const compared = stream && comparedWithUsual(stream, usual);
  if (!compared) return null;
  // The limit counts as notable on both sides: a change of exactly NOTABLE is "Busier", exactly
  // -NOTABLE is "Quieter", and what lies between is "As usual".
  if (compared.change >= NOTABLE) return { tone: 'success', text: t('Busier') } as const;
  if (compared.change <= -NOTABLE) return { tone: 'warning', text: t('Quieter') } as const;
  return { tone: 'neutral', text: t('As usual') } as const;
}

function Counts({ stream }: Pick<StreamRow, 'stream'>) {
  // No record means no counts to show, so a pill says where the row came from instead of showing
  // zeros.
  if (!stream) {
    return (
      <StatusPill
        dot={false}
        title={t("The app wasn't recording this one: rebuilt from your Twitch video and chat history.")}
      >
        {t('From Twitch')}
      </StatusPill>
    );
  }
  // First-timers are left out at zero, while chats are written even then.
  const { chats, firstTimeChatters } = stream;
  return (
    <span className="sd-hint">
      {tp(chats, '{count} chat', '{count} chats')}
      {firstTimeChatters > 0 && ` · ${tp(firstTimeChatters, '{count} first-timer', '{count} first-timers')}`}
    </span>
  );
}

/** Whether every platform stayed with the simulcast. */
function HealthBadge({ report }: { report: NonNullable<StreamRow['report']> }) {
  // One count decides between the two badges. A stream without a report never gets here, so a
  // missing report isn't shown as "Stayed connected".
  const problems = problemsOf(report);
  return problems > 0 ? (
    <StatusPill tone="warning" title={t('Open the stream to see what went wrong and how to fix it.')}>
      {tp(problems, '{count} problem', '{count} problems')}
    </StatusPill>
  ) : (
    <StatusPill tone="success" title={t('Every platform stayed live the whole stream.')}>
      {t('Stayed connected')}
    </StatusPill>
  );
}

/**
 * memo compares these by identity. A new function or a rebuilt row on each draw of the list would
 * make each card draw again.
 */
interface StreamCardProps {
  row: StreamRow;
  usual: UsualPace | null;
  onOpen: (key: string) => void;
  /**
   * Offered for a recorded stream that has ended. A live one has no delete button, and neither has
   * a row without a record. It runs after the second click.
   */
  onDelete: (row: StreamRow) => void;
}

/** One stream of the list. Memoized: there are hundreds of them behind a search box. */
export const StreamCard = memo(function StreamCard({ row, usual, onOpen, onDelete }: StreamCardProps) {
  const { key, title, startedAt, stream, video, report } = row;
  // A row without a record is known through Twitch, so that is its one platform.
  const platforms = stream ? platformsOf(stream) : ['twitch'];
  // May be null, hence the checks further down. The length shown on the picture reaches to now
  // while endedAt is empty, and moves on when the card is drawn again.
  const pace = paceOf(stream, usual);
  return (
    <li className="stream-card" data-usage-ignore>
      <StreamPicture video={video} platforms={platforms} tone={pace?.tone}>
        <span className="stream-over" data-at="top">
          {stream?.isLive ? (
            <StatusPill tone="live">{t('Live')}</StatusPill>
          ) : (
            report && <HealthBadge report={report} />
          )}
        </span>
        <span className="stream-over" data-at="left">
          {video?.thumbnailUrl && platforms.map(one => <PlatformIcon key={one} platform={one} size={18} />)}
        </span>
        <span className="stream-over" data-at="right">
          {durationText(endOf(row) - startedAt)}
        </span>
      </StreamPicture>
      <div className="stream-words">
        <span className="stream-date" title={fullDate(startedAt)}>
          {streamDate(startedAt)} {pace && <StatusPill tone={pace.tone}>{pace.text}</StatusPill>}
        </span>
        <button type="button" className="stream-title" dir="auto" title={title} onClick={() => onOpen(key)}>
          {title}
        </button>
        <Counts stream={stream} />
      </div>
      {stream && !stream.isLive && (
        <ConfirmButton
          className="stream-delete ui-btn-icon ui-btn-sm"
          title={t("Delete this stream's numbers from this app (your Twitch video stays)")}
          confirmTitle={t("Click again to delete. This can't be undone.")}
          onConfirm={() => onDelete(row)}
        >
          <Trash2 size={14} aria-hidden="true" />
        </ConfirmButton>
      )}
    </li>
  );
});
