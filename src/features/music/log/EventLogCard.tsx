/*
 * Lists what became of music commands and lets the streamer clear that list. The entries come from
 * the live values, so new ones appear without asking. Clearing only sends a request: nothing is
 * removed here, and the list empties when the live value does.
 */
import { ConfirmButton, MutedText, PlatformIcon, SectionCard } from '../../../components/controls/index.ts';
import { formatTime, t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { Advice } from './Advice.tsx';
import { detailsOf } from './details.ts';
import { KindPill } from './kinds.tsx';

/**
 * The seconds tell apart commands that arrive within the same minute.
 */
const CLOCK = { hour: 'numeric', minute: '2-digit', second: '2-digit' } as const;

/** All that became of commands and redeems, the newest first. */
export function EventLogCard() {
  // Shared with other readers and held oldest first, so the list below turns a copy around with
  // toReversed; reverse would reorder the live array itself.
  const entries = useLive('musicEventLog');
  // A row shows at most three details, and "-" where no user is known. The audience is named only
  // when it is narrower than everyone, such as "audience=mods_only".
  return (
    <SectionCard
      title={t('Event log')}
      hintInline={tp(
        entries.length,
        '{count} entry · updates live as !play / !skip / !revoke arrives',
        '{count} entries · updates live as !play / !skip / !revoke arrives',
      )}
      action={
        <ConfirmButton
          className="ui-btn-danger ui-btn-sm"
          title={t('Clear the log')}
          confirmTitle={t('Click again to clear the log')}
          confirmContent={t('Click again to clear')}
          disabled={entries.length === 0}
          onConfirm={() => apiPostWithToast('POST /api/music/log/clear')}
        >
          {t('Clear')}
        </ConfirmButton>
      }
    >
      {entries.length === 0 ? (
        <MutedText center>
          {t('No music commands yet. Have a viewer run !play, or use the simulator above.')}
        </MutedText>
      ) : (
        <ul className="music-log" data-usage-ignore>
          {entries.toReversed().map(({ id, at, kind, user, platform, vars, audience }) => (
            <li key={id}>
              <time dateTime={new Date(at).toISOString()}>{formatTime(at, CLOCK)}</time>
              {platform && <PlatformIcon platform={platform} size={14} />}
              <b translate="no">{user ? `@${user}` : '-'}</b>
              <span className="sd-hint" translate="no">
                {detailsOf(vars, 40).slice(0, 3).join(' ')}
                {audience !== 'everyone' && ` · audience=${audience}`}
              </span>
              <KindPill kind={kind} />
              <Advice kind={kind} vars={vars} />
            </li>
          ))}
        </ul>
      )}
    </SectionCard>
  );
}
