/*
 * Shows the state of song requests as a row of chips and two lists of viewers, fetched again and
 * again while the card is mounted. useAnswer holds the latest answer and hands out ask, which
 * usePoll calls to renew it. Everything below the loading text is worked out anew from that one
 * answer on each render, so nothing here is stored or changed by the card itself.
 */
import type { ReactNode } from 'react';
import { SectionCard, StatusPill } from '../../../components/controls/index.ts';
import type { PillTone } from '../../../components/controls/props.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { AUDIENCES } from '../audiences.ts';

const EVERY_MS = 3000;

interface ChipProps {
  tone: PillTone;
  label: string;
  children: ReactNode;
}
const Chip = ({ tone, label, children }: ChipProps) => (
  <StatusPill size="lg" tone={tone}>
    {label}: {children}
  </StatusPill>
);

interface ViewersProps {
  title: string;
  emptyText: string;
  rows: readonly { user: string; value: string }[];
}
const Viewers = ({ title, emptyText, rows }: ViewersProps) => (
  <section className="sd-field">
    <h3 className="ui-label">{title}</h3>
    {rows.length === 0 ? (
      <span className="sd-hint">{emptyText}</span>
    ) : (
      <ul className="music-viewers" data-usage-ignore>
        {/* Two viewers may have one name. */}
        {rows.map(({ user, value }, index) => (
          <li key={index}>
            <bdi translate="no">@{user}</bdi>
            <b>{value}</b>
          </li>
        ))}
      </ul>
    )}
  </section>
);

/** How song requests stand at this moment. */
export function StateCard() {
  const { value: state, ask } = useAnswer(() => apiRequest('GET /api/music/state'));
  usePoll(ask, EVERY_MS);
  // Both hooks stand before this early return, because React needs them to run in the same order
  // on every render.
  if (!state) {
    return (
      <SectionCard title={t('Current state')}>
        <p className="sd-hint">{t('Loading…')}</p>
      </SectionCard>
    );
  }
  const { enabled, playEnabled, audience, queueOverall, queueOverallMax, perUserMax, cooldownMs } = state;
  // Tone and word come from the same boolean, so the colour can't contradict the text.
  const onOff = (label: string, on: boolean) => (
    <Chip tone={on ? 'success' : 'danger'} label={label}>
      {on ? t('On') : t('Off')}
    </Chip>
  );
  // The caller picks the rounding. The configured cooldown goes to the nearest second, so 1500 ms
  // reads as 2. Time that remains is rounded up, so the last 200 ms still read as 1 and a running
  // cooldown doesn't show 0.
  const seconds = (ms: number, round: (value: number) => number) =>
    t('{seconds}s', { seconds: round(ms / 1000) });
  // A maximum of 0 means no limit here: the queue then never counts as full, and its chip shows
  // the bare number. With a maximum of 5, the chip reads "4 / 5" in the success tone and turns to
  // warning at "5 / 5".
  const isFull = queueOverallMax > 0 && queueOverall >= queueOverallMax;
  return (
    <SectionCard title={t('Current state')}>
      <div className="music-chips">
        {onOff(t('Song requests'), enabled)}
        {onOff(t('!play in chat'), playEnabled)}
        <Chip tone={audience === 'everyone' ? 'success' : 'warning'} label={t('Audience')}>
          {t(AUDIENCES.get(audience) ?? audience)}
        </Chip>
        <Chip tone={isFull ? 'warning' : 'success'} label={t('Queue overall')}>
          {queueOverallMax > 0 ? `${queueOverall} / ${queueOverallMax}` : queueOverall}
        </Chip>
        <Chip tone="accent" label={t('Per-user cap')}>
          {perUserMax || t('none')}
        </Chip>
        <Chip tone="accent" label={t('Cooldown')}>
          {cooldownMs > 0 ? seconds(cooldownMs, Math.round) : t('none')}
        </Chip>
      </div>
      <div className="music-waiting">
        <Viewers
          title={t('Active cooldowns')}
          emptyText={t('None right now.')}
          rows={state.cooldowns.map(({ user, remainingMs }) => ({
            user,
            value: seconds(remainingMs, Math.ceil),
          }))}
        />
        <Viewers
          title={t('Queued by user')}
          emptyText={t('Nobody has a song queued.')}
          rows={state.perUserQueues.map(({ user, count }) => ({ user, value: String(count) }))}
        />
      </div>
    </SectionCard>
  );
}
