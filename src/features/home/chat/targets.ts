import { msg } from '#shared/msg.ts';
import { isTipService, longestLine, platformLabel, slashCommandIn } from '#shared/platforms/list.ts';
import { sentences } from '#shared/sentences.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { type HomeConnectionRow, SENDABLE_PLATFORMS } from '../connectionRows.ts';

type Rows = readonly HomeConnectionRow[];
const isSendable = ({ key }: HomeConnectionRow) => SENDABLE_PLATFORMS.includes(key);
export const labelsOf = (rows: Rows) => formatList(rows.map(({ label }) => label));

/** Chats that open with the stream. */
const OPEN_LATER = ['youtube', 'tiktok', 'instagram', 'facebook', 'rumble'];

/** Where a line from Home can go, and where it can't. */
export function sortTargets(rows: Rows, { isKickSignedIn }: { isKickSignedIn: boolean }) {
  const isCut = ({ kind }: HomeConnectionRow) => kind === 'expired' || kind === 'writing';
  const open = rows.filter(row => row.live && !isCut(row) && isSendable(row));
  const canPost = ({ key }: HomeConnectionRow) => key !== 'kick' || isKickSignedIn;
  return {
    sendTargets: open.filter(canPost),
    /** Read without a sign-in. */
    readOnly: open.filter(row => !canPost(row)),
    /** Nothing gets there before a new sign-in. */
    skipped: rows.filter(row => isCut(row) && isSendable(row)),
    /** Open, and no app may write there. */
    mute: rows.filter(row => row.live && !isSendable(row) && !isTipService(row.key)),
    later: rows.filter(
      ({ key, ready, on, live, kind, rejected }) =>
        OPEN_LATER.includes(key) && ready && on && !live && kind === '' && !rejected,
    ),
    isTiktokLive: rows.some(({ key, live }) => key === 'tiktok' && live),
  };
}
export type Targets = ReturnType<typeof sortTargets>;

export interface Failed {
  row: HomeConnectionRow;
  error: string;
}
/** What became of the last line. */
export interface Sent {
  to: Rows;
  failed: readonly Failed[];
  /** These have only its beginning, or will have. */
  cut: Rows;
}
/** A chat that gets a line later, and when. */
export interface Late {
  row: HomeConnectionRow;
  at: number;
}

interface Status {
  text: string;
  isWarning: boolean;
}

export const failedText = ({ row: { label: platform }, error }: Failed) =>
  error
    ? t('{platform} did not send ({error}).', { platform, error })
    : t('{platform} did not send.', { platform });

/** Those of the chats that have no room for all of it. */
export const cutIn = (rows: Rows, line: string) => rows.filter(({ key }) => line.length > longestLine(key));

const cutText = ({ key, label: platform }: HomeConnectionRow) =>
  t('{platform} shows only the first {count} letters.', {
    platform,
    count: formatNumber(longestLine(key)),
  });

function sentText({ to, failed, cut }: Sent) {
  const whole = to.filter(row => !cut.includes(row));
  const sent = whole.length > 0 ? [t('Sent to {platforms}.', { platforms: labelsOf(whole) })] : [];
  return sentences([...sent, ...cut.map(cutText), ...failed.map(failedText)]);
}

/** "YouTube follows in 40 s" */
export const lateText = ({ row, at }: Late) =>
  t('{platform} follows in {seconds} s', {
    platform: row.label,
    seconds: Math.max(1, Math.ceil((at - Date.now()) / 1000)),
  });

/** What becomes of a line that isn't sent yet, where that may surprise. */
function typedText(line: string, chosen: Rows) {
  const command = slashCommandIn(line);
  const note = t('{command} does nothing from here: viewers would read it as a line of chat.', { command });
  return sentences([...(command ? [note] : []), ...cutIn(chosen, line).map(cutText)]);
}

const muteText = (rows: Rows) =>
  rows.length > 1
    ? t("{platforms} don't let apps post in chat.", { platforms: labelsOf(rows) })
    : t("{platform} doesn't let apps post in chat.", { platform: labelsOf(rows) });

/** Where a line could go, while no chat takes one. */
function nowhereText({ mute, later }: Targets) {
  const soon = later.filter(isSendable).map(({ key }) => key);
  const readers = [...mute, ...later];
  if (soon.length === 0 && readers.length > 0) return muteText(readers);
  const ids = soon.length > 0 ? soon : SENDABLE_PLATFORMS;
  return t('Sending from here works on {platforms}.', { platforms: formatList(ids.map(platformLabel)) });
}

interface StatusFacts {
  /** What stands in the box, and the chats that it is for. */
  line: string;
  chosen: Rows;
  targets: Targets;
  sent: Sent | null;
  /** The streamer picks where a line goes, and sees there where it can't. */
  hasSelect: boolean;
  hasChat: boolean;
}

/** The line below the box. */
export function sendStatus({ line, chosen, targets, sent, hasSelect, hasChat }: StatusFacts): Status {
  const { sendTargets, readOnly, skipped } = targets;
  if (sent) return { text: sentText(sent), isWarning: sent.failed.length > 0 };
  const surprise = typedText(line, chosen);
  if (surprise) return { text: surprise, isWarning: true };
  const skippedNote =
    skipped.length > 0 &&
    t(
      skipped.length > 1
        ? msg('{platforms} are skipped until reconnected.')
        : msg('{platforms} is skipped until reconnected.'),
      { platforms: labelsOf(skipped) },
    );
  const readOnlyNote =
    readOnly.length > 0 &&
    t('To post in {platforms} chat from here, sign in to {platforms} under Platforms at the top.', {
      platforms: labelsOf(readOnly),
    });
  if (hasSelect) return { text: skippedNote || '', isWarning: Boolean(skippedNote) };
  if (sendTargets.length === 0) {
    return { text: readOnlyNote || (hasChat ? nowhereText(targets) : ''), isWarning: false };
  }
  const main = t('Sends to {platforms}.', { platforms: labelsOf(sendTargets) });
  return {
    text: sentences([main, readOnlyNote, skippedNote]),
    isWarning: Boolean(skippedNote),
  };
}
