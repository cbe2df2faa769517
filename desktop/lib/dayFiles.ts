import { localDay } from '#shared/localTime.ts';

/** One log file a channel and local day: "console-2026-01-31.jsonl". */
const DAY_FILE = /^(.+)-(\d{4})-(\d\d)-(\d\d)\.jsonl$/;

export const dayFileName = (channel: string, day = localDay()) => `${channel}-${day}.jsonl`;

/** What a file's name says, or null when it is no day file. `midnight` is the local start of its day. */
export function readDayFileName(name: string) {
  const [, channel, year, month, date] = DAY_FILE.exec(name) ?? [];
  if (!channel) return null;
  return {
    channel,
    day: `${year}-${month}-${date}`,
    midnight: new Date(Number(year), Number(month) - 1, Number(date)).getTime(),
  };
}
