/*
 * Puts into words why a phone, or a box that sends like one, stopped sending. phoneDropText() has
 * lookAt() search the events and samples around each drop for signs, counts the drops that show
 * each sign, and adds a sentence for what it found. Where no sign turns up, it falls back on the
 * usual cause.
 */
import type { ReportEvent } from '#shared/contract/relayReport.ts';
import { sentences } from '#shared/sentences.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import type { Reported } from './findings.ts';
import { duration, listed, times } from './wording.ts';

/** Connections that went quiet within so long of each other went together. */
const TOGETHER_MS = 3000;
/**
 * A delay of 1000 ms gets the advice to raise it, one of 1500 ms doesn't.
 */
const SHORT_DELAY_MS = 1500;
/** Of the packets, in percent. */
const LOSSY = 5;

/** What happened around one drop. */
function lookAt(drop: ReportEvent, { health, ingest, startedAt }: Reported) {
  // The window reaches 2 s past the drop, since a related event may be noted just after it.
  const around = (type: string, beforeMs: number) =>
    health.events.filter(
      event => event.type === type && event.at >= drop.at - beforeMs && event.at <= drop.at + 2000,
    );
  const quiet = around('link', 30_000).filter(({ what }) => what === 'timed_out');
  // Hides the imported times() within this function; phoneDropText() uses the import.
  const times = quiet.map(({ at }) => at);
  // Connections lost at 100.0 s and 102.5 s went together, being 2.5 s apart. A single one counts
  // as all of them only if the phone never had more than one; one out of two gives neither
  // `together` nor `oneFirst`.
  const isTogether =
    quiet.length > 1 ? Math.max(...times) - Math.min(...times) <= TOGETHER_MS : ingest.linksMax <= 1;
  const shown = around('dash_shown', 20_000);
  return {
    together: quiet.length > 0 && isTogether,
    oneFirst: quiet.length > 1 && !isTogether,
    dashboard: shown.length > 0,
    device: String(shown.findLast(({ device }) => device)?.device ?? ''),
    lossy: health.samples.some(({ t, ls = 0 }) => {
      // Samples carry seconds since the start, events carry clock time.
      const at = startedAt + t * 1000;
      return ls >= LOSSY && at >= drop.at - 40_000 && at <= drop.at;
    }),
  };
}

/** Why a phone stopped sending, as far as that can be told, and what helps. */
export function phoneDropText(report: Reported, app: string) {
  const { health, ingest, obsDrops, heldMs, endedAt } = report;
  const isBox = app.includes('BELABOX');
  // In order of time, because the last entry is taken below as the newest drop.
  const drops = health.events.filter(({ type }) => type === 'obs_dropped').toSorted((a, b) => a.at - b.at);
  const seen = drops.map(drop => lookAt(drop, report));
  const count = (what: 'together' | 'oneFirst' | 'dashboard' | 'lossy') =>
    seen.filter(one => one[what]).length;
  const [together, oneFirst, lossy] = [count('together'), count('oneFirst'), count('lossy')];
  // The advice on keeping an app on screen doesn't fit a box.
  const dashboard = isBox ? 0 : count('dashboard');
  // Compares with the drops still listed, not with obsDrops: the event list is bounded and may
  // have lost the oldest. With no drops it holds for 0, so each use is guarded by a count above 0.
  const isAll = (some: number) => some === drops.length;

  const text = [
    `${capitalize(app)} stopped sending ${times(obsDrops)}${heldMs > 0 ? `, and your BRB screen covered ${duration(heldMs)}` : ''}.`,
  ];
  // The largest audience of any drop: 12 and 8 give 12. The leading 0 covers an empty list, for
  // which Math.max would give -Infinity.
  const watching = Math.max(0, ...drops.map(({ viewers }) => Number(viewers) || 0));
  if (watching > 0)
    text.push(`${watching} ${watching === 1 ? 'person was' : 'people were'} watching when it went.`);
  if (ingest.networks.length > 0) text.push(`It was sending over ${listed(ingest.networks)}.`);

  if (dashboard > 0) {
    const often = drops.length === 1 ? 'It' : 'Each time it';
    const device = seen.find(one => one.device)?.device;
    text.push(
      `${isAll(dashboard) ? often : `${capitalize(times(dashboard))} it`} stopped within seconds of the Sendaro dashboard coming on screen${device ? ` on your ${device}` : ''}. If you stream from that same phone, that's why: phone apps stop sending when you switch to another app, lock the phone or leave their camera screen. Keep ${app} open on its camera screen while you're live, and check the dashboard on a second phone, a tablet or a computer.`,
    );
  }
  if (together > 0 && ingest.linksMax >= 2) {
    text.push(
      `${isAll(together) ? 'All' : `${capitalize(times(together))}, all`} of its connections went quiet at the same moment, which points at the ${isBox ? 'box' : 'phone or the app'} stopping rather than one network.`,
    );
  }
  if (oneFirst > 0) {
    text.push(
      `${capitalize(times(oneFirst))} one connection faded before the others: that network's signal was weak there.`,
    );
  }
  if (lossy > 0) {
    text.push(
      `Just before ${isAll(lossy) ? 'it' : `${times(lossy)} of them`}, part of the video was getting lost on the way, a sign of a weak signal.`,
    );
  }
  // A latency of 0 means that none is known. A longer delay helps against lost video, so it is
  // advised only where loss or a fading connection was seen.
  if (ingest.latencyMs > 0 && ingest.latencyMs < SHORT_DELAY_MS && lossy + oneFirst > 0) {
    text.push(
      `${capitalize(app)}'s delay (latency) is set to ${ingest.latencyMs} ms. On mobile data, 2000 ms or more gives lost video time to be sent again.`,
    );
  }
  if (dashboard + together + oneFirst + lossy === 0) {
    text.push(
      isBox
        ? "That's usually the modems' signal."
        : "That's usually the phone's signal (mobile data or Wi-Fi), or the app not being on screen: phone apps stop sending when you switch to another app, lock the phone or leave the camera screen.",
    );
  }
  const last = drops.at(-1);
  // Only a stream that has ended can be said not to have come back.
  if (last && endedAt > 0 && !health.events.some(({ type, at }) => type === 'obs_back' && at > last.at)) {
    text.push(
      `The last time it didn't come back, so your viewers saw the BRB screen until the stream ended. If you were done, stop the stream in ${app} (or press End stream now on the Phone streaming page) so your platforms end right away.`,
    );
  }
  return sentences(text);
}
