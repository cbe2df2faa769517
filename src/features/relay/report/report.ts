import type { AfterStreamReport, ReportSummary } from '#shared/contract/relayReport.ts';
import { senderName } from '#shared/relay/dropWords.ts';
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

/** What sent the stream, as a sentence names it, and as one begins with it. */
export function reportSender({ sender }: Pick<Report, 'sender'>) {
  const who = senderName({ t }, sender);
  return { who, Who: capitalize(who) };
}

/** What broke off, if anything did: OBS may have taken over from a video. */
export const droppedSender = ({ sender, dropped = sender }: Pick<Report, 'sender' | 'dropped'>) =>
  reportSender({ sender: dropped });

export const reportLength = ({ startedAt, endedAt }: Pick<Report, 'startedAt' | 'endedAt'>) =>
  Math.max(0, (endedAt || Date.now()) - startedAt);
