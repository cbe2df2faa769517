import type { AfterStreamReport, ReportPlatform } from '#shared/contract/relayReport.ts';
import { neverTookStream, wasTroubled } from '#shared/relay/reportTrouble.ts';
import { isFromPhone } from './findings.ts';

/** What went wrong on the streamer's side, in a few words. */
function ownTrouble(report: AfterStreamReport, kind: string) {
  if (kind === 'frozen') return 'your picture got stuck';
  if (kind === 'pc_behind') return 'your computer fell behind';
  if (kind === 'upload_behind') return 'your upload fell behind';
  if (kind === 'kept_out') return `${report.sender} couldn't come back`;
  if (kind === 'obs_lost') return `${report.sender} closed or crashed`;
  if (kind === 'relay_lost') return 'it broke off on this PC';
  if (kind !== 'obs_dropped') return [];
  return isFromPhone(report) ? 'your phone stopped sending' : `${report.dropped ?? report.sender} dropped`;
}

function outcome(platform: ReportPlatform) {
  if (platform.failed) return 'stopped';
  if (neverTookStream(platform)) return 'never live';
  return `${platform.drops} drop${platform.drops === 1 ? '' : 's'}`;
}

/** The stream in one sentence. */
export function summary(report: AfterStreamReport) {
  const { platforms, findings } = report;
  const troubled = platforms
    .filter(wasTroubled)
    .map(platform => `${platform.name}: ${outcome(platform)}`)
    .join(', ');
  const own = findings
    .filter(({ tone }) => tone === 'bad')
    .flatMap(({ kind }) => ownTrouble(report, kind))
    .join(', ');
  if (own || troubled) return `Stream report: ${[own, troubled].filter(Boolean).join('; ')}.`;
  const where = platforms.length === 1 ? platforms[0]!.name : `any of your ${platforms.length} platforms`;
  return `Stream report: no drops on ${where}.`;
}
