import type { AfterStreamReport, ReportSummary } from '#shared/contract/relayReport.ts';
import { msg } from '#shared/msg.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { t } from '../../../i18n/index.ts';

/** Fields that only reports from the cloud carry. */
interface CloudFields {
  /** "pc": the streamer's PC sent it on. */
  from?: string;
  pcName?: string;
  outBytes?: number;
  previewBytes?: number;
}
export type Report = Omit<AfterStreamReport, 'health'> &
  CloudFields & {
    /** A summary's is without its timeline. Missing where nobody watched over the stream. */
    health?: AfterStreamReport['health'] | ReportSummary['health'];
  };

/** As reports are kept: in English. All others are names. */
const SENDERS: readonly string[] = [msg('your phone app'), msg('the video'), msg('your streaming app')];

/** What sent the stream, as a sentence names it, and as one begins with it. */
export function reportSender({ sender }: Pick<Report, 'sender'>) {
  const who = SENDERS.includes(sender) ? t(sender) : sender || 'OBS';
  return { who, Who: capitalize(who) };
}

export const reportLength = ({ startedAt, endedAt }: Pick<Report, 'startedAt' | 'endedAt'>) =>
  Math.max(0, (endedAt || Date.now()) - startedAt);
