/*
 * Turns one report into the body of a card: a line of facts, the findings, where the stream came
 * from, the platforms and the timeline button. The helpers build plain strings or lists with false
 * or empty entries for what isn't known. `joined` drops those entries and sets dots between the
 * rest, so a helper can leave a part out without caring about separators. An empty result then
 * hides its whole paragraph.
 */
import { clockTime } from '#shared/clockTime.ts';
import type { ReportPlatform } from '#shared/contract/relayReport.ts';
import { wasTroubled } from '#shared/relay/reportTrouble.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { comma, formatDateTime, formatNumber, t, tp } from '../../../i18n/index.ts';
import { findingText } from './findingText.ts';
import { platformReportLine } from './platformLine.ts';
import { droppedSender, type Report, reportLength, reportSender } from './report.ts';
import { TimelineToggle } from './TimelineToggle.tsx';

/**
 * Megabytes are decimal here, as are the gigabytes below, so 1000 MB make 1 GB.
 */
const BYTES_PER_MB = 1_000_000;
/**
 * Takes megabytes. 999 stays in MB without decimals, and 1234 becomes 1.2 GB.
 */
const size = (mb: number) =>
  mb >= 1000
    ? t('{size} GB', { size: formatNumber(mb / 1000, { maximumFractionDigits: 1 }) })
    : t('{size} MB', { size: formatNumber(Math.round(mb)) });

function sentText({ outBytes, previewBytes = 0, platforms }: Report) {
  // A missing or zero `outBytes` falls back to the sum over the platforms, which is already in
  // megabytes. The byte count has to be divided first: 250,000,000 becomes 250.
  const mb = outBytes ? outBytes / BYTES_PER_MB : platforms.reduce((sum, platform) => sum + platform.mb, 0);
  // With nothing sent the part is empty, and `joined` leaves it out.
  if (mb <= 0) return '';
  return previewBytes > 0
    ? t('{size} sent, {preview} of it to your live preview', {
        size: size(mb),
        preview: size(previewBytes / BYTES_PER_MB),
      })
    : t('{size} sent', { size: size(mb) });
}

/** How often the stream broke off on its way in; empty for never. */
export function dropsText(report: Report) {
  const { obsDrops } = report;
  // Whoever dropped may differ from whoever sent at the end, for instance OBS after a video, so
  // the name comes from `droppedSender` and not from `reportSender`.
  const { Who } = droppedSender(report);
  return obsDrops > 0 ? tp(obsDrops, '{who} dropped once', '{who} dropped {count} times', { who: Who }) : '';
}

function topLine(report: Report) {
  const time = clockTime(reportLength(report));
  const held = report.heldMs > 0 && t('{time} on the BRB screen', { time: clockTime(report.heldMs) });
  // The time on the BRB screen is told only together with drops. Two drops and a hold of 3 minutes
  // make one part, joined by a comma and not by a dot. Without drops this is the empty string, and
  // the hold goes unmentioned.
  const drops = dropsText(report);
  return [
    formatDateTime(report.startedAt),
    report.endedAt ? time : t('{time} so far', { time }),
    report.from === 'pc' && t('sent from {name}', { name: report.pcName || t('your PC') }),
    sentText(report),
    drops && held ? drops + comma() + held : drops,
  ];
}

/**
 * `filter(Boolean)` also removes 0, so numbers have to be turned into text before they get here.
 */
const joined = (parts: readonly unknown[]) => parts.filter(Boolean).join(' · ');

/** What went wrong, or else the one good thing to say. */
function Findings({ report }: { report: Report }) {
  const { findings } = report;
  // Everything that isn't 'ok' counts as trouble, and a single trouble hides all the good
  // findings.
  const troubles = findings.filter(({ tone }) => tone !== 'ok');
  if (troubles.length === 0) {
    // Only the first good finding is shown. An empty list leaves `good` undefined, and nothing is
    // rendered.
    const [good] = findings;
    return good ? (
      <p className="relay-tone" data-tone="success">
        {good.text}
      </p>
    ) : null;
  }
  return (
    <ul className="sd-list">
      {troubles.map(finding => (
        <li
          key={finding.kind + finding.text}
          className="relay-finding"
          data-tone={finding.tone === 'bad' ? 'danger' : 'warning'}
        >
          {findingText(report, finding)}
        </li>
      ))}
    </ul>
  );
}

/** Where the stream came from, as far as anybody knows. */
function ingestLine(report: Report) {
  const { via, protocol, app, device, networks, linksMax, latencyMs } = report.ingest;
  const peak = report.viewers?.peak ?? 0;
  // A device or a delay alone doesn't earn the line. It takes a protocol, a network or at least
  // one viewer at the peak.
  if (!protocol && networks.length === 0 && !peak) return '';
  const { Who } = reportSender(report);
  const bonded = [
    t('bonded (SRTLA)'),
    linksMax > 0 && tp(linksMax, 'up to {count} connection', 'up to {count} connections'),
  ];
  // For example, 'srtla' with `linksMax` 2, networks A and B and a peak of 12 gives the name,
  // "bonded (SRTLA), up to 2 connections", "A + B" and "up to 12 watching", with dots between. An
  // empty protocol drops out like the other parts.
  const line = joined([
    via === 'phone' && app ? `${Who} ${t('(phone)')}` : Who,
    protocol === 'srtla' ? bonded.filter(Boolean).join(comma()) : protocol.toUpperCase(),
    networks.join(' + '),
    latencyMs > 0 && t('delay {ms} ms', { ms: latencyMs }),
    device && t('dashboard on {device}', { device }),
    peak > 0 && t('up to {count} watching', { count: formatNumber(peak) }),
  ]);
  // The note credits the source of the network names, so it comes with them and is left out
  // without them.
  const note = networks.length > 0 && t('(networks and places are rough: IP data by DB-IP)');
  return [t('Sent from:'), line, note].filter(Boolean).join(' ');
}

/**
 * An empty name falls back to the platform's key, and the size is added only above zero.
 */
const label = ({ name, platform, mb }: ReportPlatform) =>
  `${name || platform}${mb > 0 ? ` (${size(mb)})` : ''}`;

function Platforms({ report }: { report: Report }) {
  const total = reportLength(report);
  const troubled = report.platforms.filter(wasTroubled);
  // The platforms fall into three groups without overlap. Troubled ones get a row with their mark,
  // those stopped by hand or cut get a hint with the reason, and the rest share one sentence. A
  // platform that is both troubled and cut appears only in the first group.
  const others = report.platforms.filter(platform => !wasTroubled(platform));
  const isFine = ({ stoppedByHand, cut }: ReportPlatform) => !stoppedByHand && !cut;
  const fine = others.filter(isFine);
  return (
    <div className="sd-list">
      {troubled.map(platform => {
        const { text, tone } = platformReportLine(platform, total);
        return (
          <div key={platform.id} className="relay-report-row">
            <PlatformMark platform={platform.platform} label={platform.name} size={28} />
            <div>
              <b>{label(platform)}</b>
              <p className="relay-tone" data-tone={tone}>
                {text}
              </p>
            </div>
          </div>
        );
      })}
      {others
        .filter(platform => !isFine(platform))
        .map(platform => (
          <p key={platform.id} className="sd-hint">
            {t('{name}: {why}', { name: label(platform), why: platformReportLine(platform, total).text })}
          </p>
        ))}
      {fine.length > 0 && (
        <p className="relay-tone" data-tone="success">
          {t('{names}: live with no drops.', { names: fine.map(label).join(comma()) })}
        </p>
      )}
    </div>
  );
}

/** How one stream went, and its timeline behind a button. */
export function ReportBody({ report }: { report: Report }) {
  const top = joined(topLine(report));
  const ingest = ingestLine(report);
  return (
    <div className="sd-stack relay-report">
      {top && <p className="sd-hint">{top}</p>}
      <Findings report={report} />
      {ingest && <p className="sd-hint">{ingest}</p>}
      <Platforms report={report} />
      <TimelineToggle report={report} />
    </div>
  );
}
