/*
 * Turns what was recorded of a stream into sentences for the streamer. Each rule gets the report
 * and the sender's name, and answers a tone and a text, or null when it has nothing to say.
 * findingsOf runs the rules in the order of its table, adds the kind from there and puts the bad
 * ones first. The rules change nothing and read the same health events, so one sign can shape
 * several findings: a computer that fell behind also changes what is said of a frozen picture.
 */
import type { AfterStreamReport, ReportFinding } from '#shared/contract/relayReport.ts';
import { brokeOff, cameLate, ENGLISH, keptDropping, shakyOf } from '#shared/relay/dropWords.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { phoneDropText } from './phoneDrops.ts';
import type { Recording, SenderTrouble } from './recording.ts';
import { duration, times } from './wording.ts';

/** What the findings are read from: the stream that runs, or one that is over. */
export type Reported = Pick<
  AfterStreamReport,
  'health' | 'ingest' | 'source' | 'dropped' | 'obsDrops' | 'heldMs' | 'goneMs' | 'startedAt' | 'endedAt'
> &
  Pick<Recording, 'senderTrouble'> & {
    platforms: readonly Pick<
      AfterStreamReport['platforms'][number],
      'name' | 'drops' | 'liveMs' | 'behindMs'
    >[];
  };

/**
 * At this many drops the first shaky platform turns the finding from warn to bad: 4 is a warning,
 * 5 is bad.
 */
const KEPT_DROPPING_BADLY = 5;
const FROZEN_MS = 1000;
const SILENT_MS = 60_000;

const TWO_STREAMS = /more than one ingestion/i;

export const isFromPhone = ({ ingest, source }: Pick<Reported, 'ingest' | 'source'>) =>
  ingest.via === 'phone' || source === 'phone';

/** It came to a relay on this PC, which nothing tells how. The streamer's internet begins behind it. */
const stayedHere = ({ ingest }: Reported) => ingest.protocol === '';

/** What sent the stream, in words. */
export function senderOf(report: Pick<Reported, 'ingest' | 'source'>) {
  // An app name that starts with OBS, like an empty one, becomes plain "OBS". The phone is asked
  // first, so a phone app keeps its own name, and a video is called that whatever app is noted.
  const { app } = report.ingest;
  if (isFromPhone(report)) return app || 'your phone app';
  if (report.source === 'video') return 'the video';
  return app && !app.startsWith('OBS') ? app : 'OBS';
}

/**
 * The kind is left out because the table of findings holds it. Null means there is no finding.
 */
type Say = (report: Reported, sender: string) => Omit<ReportFinding, 'kind'> | null;

const ofType = ({ health }: Reported, type: string) => health.events.filter(event => event.type === type);
const isBehind = (report: Reported) => ofType(report, 'pc_behind').length > 0;
const covered = (report: Reported) =>
  report.heldMs > 0 ? `, and your BRB screen covered ${duration(report.heldMs)}` : '';

const frozen: Say = (report, sender) => {
  const { frozenMs, backupMs } = report.health;
  const freezes = ofType(report, 'frozen').length;
  // Either sign is enough: 800 ms with a frozen event is told, and so are 3 seconds without one.
  // Only a short time with no event stays quiet.
  if (frozenMs < FROZEN_MS && freezes === 0) return null;
  const often =
    freezes > 1 ? `${times(freezes)}, for ${duration(frozenMs)} in all` : `for ${duration(frozenMs)}`;
  const clip = backupMs > 0 ? ` Your BRB screen covered ${duration(backupMs)} of it.` : '';
  const notOnPurpose = `If you weren't showing a still image on purpose, ${sender} got stuck`;
  let why = `${notOnPurpose} on your computer: usually it's overloaded, or a camera or capture card stopped answering. Restarting the camera source (or OBS) fixes it.`;
  if (isFromPhone(report)) why = `${notOnPurpose}: closing and reopening the app usually fixes it.`;
  // Comes after the phone's text on purpose, as it replaces either explanation when OBS reported
  // trouble of its own.
  if (isBehind(report)) {
    why = `OBS also said it was falling behind then, so ${sender} most likely got stuck on your computer.`;
  }
  return {
    tone: isBehind(report) ? 'bad' : 'warn',
    text: `Your picture didn't change at all ${often} while ${sender} kept streaming.${clip} ${why}`,
  };
};

const dropped: Say = (report, sender) => {
  if (report.obsDrops === 0) return null;
  if (isFromPhone(report)) return { tone: 'bad', text: phoneDropText(report, sender) };
  // The program that dropped may not be the one that sent last, for example after a change from
  // OBS to a phone. Without a separate name the sender stands in.
  const sent = report.dropped ?? sender;
  if (stayedHere(report)) {
    const isExplained = Boolean(report.senderTrouble?.kept_out);
    return { tone: 'bad', text: brokeOff(ENGLISH, { ...report, sender: sent }, isExplained) };
  }
  return {
    tone: 'bad',
    text: `${capitalize(sent)} lost its connection ${times(report.obsDrops)}${covered(report)}. That's usually the internet upload or Wi-Fi at your end. A cable instead of Wi-Fi helps most.`,
  };
};

/**
 * Makes a rule for a text that was already worded elsewhere. A missing or empty text gives no
 * finding, which is how carryOn takes back obs_lost: it sets it to an empty string when the stream
 * returns.
 */
const told =
  (kind: SenderTrouble): Say =>
  ({ senderTrouble }) => {
    const text = senderTrouble?.[kind];
    return text ? { tone: 'bad', text } : null;
  };

const keptTrying: Say = (report, sender) => {
  // Only tries refused because the stream had ended count. A single one is let pass, so the text
  // starts at 2 tries.
  const tries = ofType(report, 'try_refused').filter(({ why }) => why === 'ended').length;
  if (tries <= 1) return null;
  return {
    tone: 'warn',
    text: `After you ended the stream from your dashboard, ${sender} kept trying to go live again (${tries} tries). Stop the stream in the app too, so it can't come back on by itself.`,
  };
};

const platformHealth: Say = report => {
  const bad = ofType(report, 'platform_health').filter(({ status }) => status === 'bad');
  // A report of two streams wins over later ones, since it names a cause the streamer can remove.
  // Otherwise the latest bad report is told. A missing detail is tested as an empty string and
  // doesn't match.
  const twice = bad.find(({ detail = '' }) => TWO_STREAMS.test(detail));
  const told = twice ?? bad.at(-1);
  if (!told) return null;
  const name = told.name || 'A platform';
  return {
    tone: 'warn',
    text: twice
      ? `${name} got two streams on the same stream key, so viewers may have seen it cut in and out. Stop any other app or PC that streams straight to it: Sendaro already sends there. (YouTube said: ${told.detail})`
      : `${name} said the stream it got was in bad shape${told.detail ? `: ${told.detail}` : '.'}`,
  };
};

/** Between the relay and these platforms, or before it. */
function whereItWentWrong(report: Reported, shaky: readonly { name: string }[]) {
  // Any one of these signs puts the trouble possibly on the streamer's side, so the answer is
  // empty rather than a claim that the feed arrived fine.
  const isOwnTrouble = isBehind(report) || ofType(report, 'upload_behind').length > 0 || report.obsDrops > 0;
  if (isOwnTrouble) return '';
  const where = shaky.length === 1 ? shaky[0]!.name : 'those platforms';
  return `Your picture and sound reached Sendaro fine, so it went wrong on the way to ${where}, not at your end.`;
}

const platformDrops: Say = report => {
  const shaky = shakyOf(report.platforms);
  const [worst] = shaky;
  if (!worst) return null;
  // When the stream came to a relay on this PC, no place is named: arriving there says nothing
  // about the internet behind it.
  const where = stayedHere(report) ? undefined : whereItWentWrong(report, shaky);
  return {
    tone: worst.drops >= KEPT_DROPPING_BADLY ? 'bad' : 'warn',
    text: keptDropping(ENGLISH, report.platforms, where),
  };
};

const pcBehind: Say = report => {
  if (!isBehind(report)) return null;
  const { renderPct, encodePct } = report.health.pc;
  // These are the highest shares of any one sample, not averages over the stream, hence "up to".
  // With 3% missed in rendering and 12% in encoding the text says 12%.
  return {
    tone: 'bad',
    text: `Your computer couldn't keep up: OBS missed up to ${Math.max(renderPct, encodePct)}% of its frames. In OBS, go to Settings, then Video, and set the frame rate to 30 (or a lower resolution).`,
  };
};

const uploadBehind: Say = report => {
  if (ofType(report, 'upload_behind').length === 0) return null;
  if (stayedHere(report)) return { tone: 'bad', text: cameLate(ENGLISH, report.platforms) };
  return {
    tone: 'bad',
    text: `Your internet upload couldn't keep up: OBS had to drop up to ${report.health.pc.netPct}% of its frames before they reached us. In OBS, go to Settings, then Output, and lower the bitrate, or use a cable instead of Wi-Fi.`,
  };
};

const silent: Say = (report, sender) => {
  const { silentMs } = report.health;
  // The time is summed over the whole stream, so three silences of 25 seconds make 75 and are
  // told, though none lasts a minute.
  if (silentMs < SILENT_MS) return null;
  // A sound event closes a silent stretch and carries its length. The leading 0 keeps Math.max
  // from answering -Infinity when there is no such event.
  const longest = Math.max(0, ...ofType(report, 'sound').map(({ ms = 0 }) => ms));
  const check = isFromPhone(report)
    ? `check the microphone isn't muted in ${sender}`
    : "check your mic and desktop audio aren't muted in OBS";
  return {
    tone: 'warn',
    text: `No sound came through for ${duration(silentMs)} (the longest stretch ${duration(longest)}). If that wasn't on purpose, ${check}.`,
  };
};

/**
 * The order counts: findings of the same tone are shown as they stand here. The first string
 * becomes the kind of the finding and need not equal an event type.
 */
const FINDINGS: [kind: string, Say][] = [
  ['kept_out', told('kept_out')],
  ['obs_lost', told('obs_lost')],
  ['relay_lost', told('relay_lost')],
  ['frozen', frozen],
  ['obs_dropped', dropped],
  ['kept_trying', keptTrying],
  ['platform_health', platformHealth],
  ['platform_drops', platformDrops],
  ['pc_behind', pcBehind],
  ['upload_behind', uploadBehind],
  ['silent', silent],
];

/**
 * Also the order of the output. A finding whose tone is missing here would be left out of the
 * result.
 */
const TONES = ['bad', 'warn', 'ok'] as const;

/** What it all means for the streamer, the worst first. Kept in English, as it stands in the report. */
export function findingsOf(report: Reported, sender: string): ReportFinding[] {
  const found = FINDINGS.flatMap(([kind, say]) => {
    const finding = say(report, sender);
    return finding ? { kind, ...finding } : [];
  });
  const { watched, pc } = report.health;
  // Praise needs proof: either the feed was watched or OBS gave its counters. With neither, the
  // list stays empty.
  if (found.length === 0 && (watched || pc.seen)) {
    return [{ tone: 'ok', kind: 'fine', text: 'Your picture and sound came through fine the whole stream.' }];
  }
  // Filtering once per tone keeps the table's order within each. A frozen warning, a bad drop and
  // a silent warning come out as drop, frozen, silent.
  return TONES.flatMap(tone => found.filter(finding => finding.tone === tone));
}
