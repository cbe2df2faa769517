/*
 * Draws the diagnostics card from one Diagnostics object that the parent fetches and hands in.
 * With facts, the card shows the rows and the buttons; without them, a hint whose wording depends
 * on asked. The copied text isn't read off these rows: diagnosticsSummary builds it separately
 * from the same facts, so a new fact has to be added in both places to appear in both. Refreshing
 * is left to the parent through onRefresh.
 */
import { FolderOpen, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Diagnostics } from '#shared/contract/backup.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionState } from '#shared/records.ts';
import { CopyButton, SectionCard } from '../../components/controls/index.ts';
import { byteSize } from '../../i18n/byteSize.ts';
import { comma, formatNumber, t, tp } from '../../i18n/index.ts';
import { connectionState } from '../../live/connectionState.ts';
import { apiPostWithToast } from '../../services/api.ts';
import { diagnosticsSummary, engines } from './diagnosticsSummary.ts';

const InfoRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="info-row">
    <dt>{label}</dt>
    <dd>{children}</dd>
  </div>
);

/**
 * The streaming flag counts only while connected, so a streaming value without a connection still
 * reads "Not connected".
 */
function obsText({ connected, streaming }: Diagnostics['obs']) {
  if (!connected) return t('Not connected');
  return streaming ? t('Connected, streaming') : t('Connected');
}

/**
 * Needs real facts, so the card mounts it only when they are there. Labels go through t() while
 * rendering, but the system and engine values are marked translate="no" because they are names and
 * version numbers.
 */
function Rows({ facts }: { facts: Diagnostics }) {
  const { runtime, platforms, obs, counts, logs } = facts;
  // Platforms that are switched off are dropped here, while the copied summary lists them as
  // "off". With none left, the join gives an empty string and the row falls back to "none switched
  // on".
  const on = platforms.filter(({ enabled }) => enabled);
  return (
    <dl className="info-rows">
      <InfoRow label={t('System')}>
        <span translate="no">{runtime.os}</span>
      </InfoRow>
      <InfoRow label={t('Engine')}>
        <span translate="no">{engines(facts).join(', ')}</span>
      </InfoRow>
      <InfoRow label={t('Running for')}>
        {t('{minutes} min, using {memory} MB', {
          minutes: formatNumber(runtime.uptimeMin),
          memory: formatNumber(runtime.memoryMB),
        })}
      </InfoRow>
      <InfoRow label={t('Platforms')}>
        {on
          .map(({ id, state }) =>
            t('{name}: {why}', {
              name: platformLabel(id),
              why: connectionState(state as ConnectionState).word,
            }),
          )
          .join(comma()) || t('none switched on')}
      </InfoRow>
      <InfoRow label="OBS">{obsText(obs)}</InfoRow>
      <InfoRow label={t('Your setup')}>
        {[
          tp(counts.actions, '{count} action', '{count} actions'),
          tp(counts.goals, '{count} goal', '{count} goals'),
          tp(counts.timers, '{count} timer', '{count} timers'),
        ].join(comma())}
      </InfoRow>
      <InfoRow label={t('Logs')}>
        {tp(logs.files, '{count} file', '{count} files')}, {byteSize(logs.bytes)}
      </InfoRow>
    </dl>
  );
}

/**
 * A function, so the fail message is translated at the click and not once when the module loads.
 */
const openLogs = () =>
  apiPostWithToast('POST /api/diagnostics/open/:which', {
    params: { which: 'logs' },
    failMessage: t('Could not open the logs folder'),
  });

interface DiagnosticsCardProps {
  /**
   * Null covers two cases that asked tells apart: still waiting for the first answer (asked is
   * false), or asked and nothing came (asked is true).
   */
  facts: Diagnostics | null;
  /** The app was asked, whatever came of it. */
  asked: boolean;
  /**
   * Runs from the Refresh button, which exists only while facts are shown; the hint that stands in
   * for missing facts offers no retry.
   */
  onRefresh: () => void;
}

/** A summary that helps whoever is asked for help. */
export const DiagnosticsCard = ({ facts, asked, onRefresh }: DiagnosticsCardProps) => (
  <SectionCard
    title={t('Diagnostics')}
    hintInline={t(
      'A summary to paste into a support request. It contains no passwords, sign-ins, chat or channel names.',
    )}
  >
    {facts ? (
      <Rows facts={facts} />
    ) : (
      <p className="sd-hint">
        {asked
          ? t(
              "Diagnostics are not available from this version of the app's engine. Restart Sendaro to load the current one.",
            )
          : t('Collecting…')}
      </p>
    )}
    {facts && (
      <div className="sd-line">
        <CopyButton
          className="ui-btn"
          value={diagnosticsSummary(facts)}
          label={t('Copy diagnostics')}
          title={t('Copy this summary as text')}
        />
        <button
          type="button"
          className="ui-btn-secondary"
          title={t('Log files, for when support asks for one')}
          onClick={openLogs}
        >
          <FolderOpen size={14} aria-hidden="true" />
          {t('Open logs folder')}
        </button>
        <button
          type="button"
          className="ui-btn-ghost"
          title={t('Collect the summary again')}
          onClick={onRefresh}
        >
          <RefreshCw size={14} aria-hidden="true" />
          {t('Refresh')}
        </button>
      </div>
    )}
  </SectionCard>
);
