/*
 * Words for the streaming tools that the relay needs before it can send. toolsLook reduces the
 * status to null, 'downloading', 'failed' or 'missing', and toolsLine builds its one-line summary
 * on that. toolsReason and retryTime add the details of a failed download, and each function that
 * takes the pack state accepts null for it.
 */
import type { RelayStatus, ToolsPackState } from '#shared/contract/relay.ts';
import { clamp } from '#shared/settings/rules.ts';
import { formatTime, t } from '../../../i18n/index.ts';
import { isMac } from '../../../services/system.ts';

type Tools = ToolsPackState | null;

/** How the two programs stand without which no stream goes out. Null while they are there. */
export function toolsLook({ toolsPresent, tools }: Pick<RelayStatus, 'toolsPresent' | 'tools'>) {
  if (toolsPresent) return null;
  // A null pack, or one in a state other than these two, counts as missing.
  return tools?.state === 'downloading' || tools?.state === 'failed' ? tools.state : 'missing';
}

/**
 * Clamped before rounding: a reported 120 shows as 100, and a null pack as 0.
 */
export const toolsPercent = (tools: Tools) => Math.round(clamp(tools?.percent ?? 0, 0, 100));

/** When the next try begins by itself; empty when none waits. */
export const retryTime = (tools: Tools) =>
  tools && tools.retryAt > Date.now() ? formatTime(tools.retryAt) : '';

/** Why the last download failed. */
export function toolsReason(tools: Tools): string {
  // Decimal megabytes, rounded up so that the advice is enough: 1,200,000 bytes asks for 2 MB. An
  // unknown size becomes 0, which picks the disk sentence without a number.
  const mb = Math.ceil((tools?.needBytes ?? 0) / 1_000_000);
  switch (tools?.reason) {
    case 'offline':
      return t('The download stopped: this PC seems to be offline. Check your internet.');
    case 'disk':
      return mb > 0
        ? t("This PC's drive is full. Free up about {mb} MB.", { mb })
        : t("This PC's drive is full. Free up some space.");
    case 'blocked':
      return isMac
        ? t('macOS or an antivirus stopped the download. Allow Sendaro there.')
        : t('Windows or an antivirus stopped the download. Allow Sendaro there.');
    case 'damaged':
      return t('The download arrived damaged.');
    default:
      return t("Our download site didn't send the file.");
  }
}

/** The same in one line. */
export function toolsLine(status: Pick<RelayStatus, 'toolsPresent' | 'tools'>): string {
  // With the tools present `look` is null and the last line still calls them missing, so check
  // toolsPresent before calling.
  const look = toolsLook(status);
  if (look === 'downloading') {
    return t('Getting the streaming tools ready: {pct}%', { pct: toolsPercent(status.tools) });
  }
  return look === 'failed' ? t("The streaming tools didn't download") : t('The streaming tools are missing');
}
