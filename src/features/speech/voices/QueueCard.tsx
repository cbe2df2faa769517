/*
 * Draws one clip of the speech queue or of its history. The two have different shapes, told apart
 * by whether `source` and `endedAt` are there, and share the rest of the card. The card sends no
 * orders: its buttons come from the caller as `children`.
 */
import { Gift, type LucideIcon, X, Zap } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TtsQueueEntry } from '#shared/contract/speech.ts';
import { msg } from '#shared/msg.ts';
import { plainNotice } from '#shared/plainError/index.ts';
import { getPlatform } from '#shared/platforms/list.ts';
import { IconButton, PlatformIcon, StatusPill } from '../../../components/controls/index.ts';
import type { PillTone } from '../../../components/controls/props.ts';
import { formatNumber, formatTime, t } from '../../../i18n/index.ts';
import { engineName } from '../engines.ts';
import type { HistoryState, PastClip } from './history.ts';

type State = TtsQueueEntry['state'] | HistoryState;

/**
 * The `Record` type makes the checker ask for a row for each state, so a new state can't be
 * forgotten. The texts are only marked here and translated when the card is drawn.
 */
const STATES: Record<State, [PillTone, string]> = {
  speaking: ['success', msg('Speaking')],
  queued: ['neutral', msg('Queued')],
  spoken: ['neutral', msg('Spoken')],
  removed: ['warning', msg('Removed')],
  error: ['danger', msg('Error')],
};
/**
 * Partial on purpose: a clip from any other source gets no sign.
 */
const SOURCES: Partial<Record<string, [LucideIcon, string]>> = {
  redeem: [Gift, msg('Redeem')],
  action: [Zap, msg('Action')],
};
const TIME = { hour: '2-digit', minute: '2-digit', second: '2-digit' } as const;

interface QueueCardProps {
  clip: TtsQueueEntry | PastClip;
  state: State;
  children: ReactNode;
}

function Source({ clip }: { clip: QueueCardProps['clip'] }) {
  const found = 'source' in clip && SOURCES[clip.source];
  if (!found) return null;
  const [Sign, name] = found;
  // The trigger's own label wins; the general word stands in when it is missing or empty.
  const label = clip.triggerLabel || t(name);
  return (
    <span className="queue-source" title={label}>
      <Sign size={12} aria-hidden="true" />
      {label}
    </span>
  );
}

/** One clip: who speaks, what, in which voice, and how far it is. */
export function QueueCard({ clip, state, children }: QueueCardProps) {
  const { user, platform, text, queuedAt, engine, alias, failure } = clip;
  // The state comes from outside, so the type is no proof. One without a row is shown as queued;
  // destructuring undefined would throw and take the whole list down.
  const [tone, label] = STATES[Object.hasOwn(STATES, state) ? state : 'queued'];
  // From milliseconds to seconds: queued at 10000 and ended at 13500 gives 3.5. The wait in the
  // queue is counted too, not just the speaking. It is null for clips that haven't ended or have
  // no queue time.
  const seconds = 'endedAt' in clip && queuedAt ? (clip.endedAt - queuedAt) / 1000 : null;
  // The alias is left out where it merely repeats the engine. A failure without a plain wording is
  // shown as it came.
  return (
    // What viewers say, and what they are called, stays on this PC.
    <li className="queue-card" data-state={state} data-usage-ignore>
      <div className="sd-line speech-head">
        <b title={user}>{user || '-'}</b>
        {getPlatform(platform) && <PlatformIcon platform={platform} size={14} />}
        <Source clip={clip} />
        <StatusPill tone={tone}>{t(label)}</StatusPill>
        <span className="queue-buttons">{children}</span>
      </div>
      <p className={text ? '' : 'sd-hint'}>{text || t('(no text)')}</p>
      {failure && <div className="sd-told">{plainNotice(failure) ?? failure}</div>}
      <div className="queue-facts">
        {queuedAt && <span>{formatTime(queuedAt, TIME)}</span>}
        <span>{t(engineName(engine))}</span>
        {alias && alias !== engine && <span title={alias}>{alias}</span>}
        {seconds !== null && (
          <span>
            {t('{seconds}s', {
              seconds: formatNumber(seconds, { minimumFractionDigits: 1, maximumFractionDigits: 1 }),
            })}
          </span>
        )}
      </div>
    </li>
  );
}

/** Takes one card away. */
export const CardX = ({ label, title, onClick }: { label: string; title: string; onClick: () => void }) => (
  <IconButton small icon={X} title={title} ariaLabel={label} onClick={onClick} />
);
