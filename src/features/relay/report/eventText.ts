/*
 * Turns one event of a stream into a sentence and a tone. `relayEventText` looks the event's type
 * up in `EVENTS` and calls the entry with the event and the sender's name in two spellings. `over`
 * and `detailed` build entries that differ only in whether a length or a detail is known. Their
 * templates go through `msg` when the module loads and through `t` on each call, so a change of
 * language is followed.
 */
import { clockTime } from '#shared/clockTime.ts';
import type { ReportEvent } from '#shared/contract/relayReport.ts';
import { type EventTone, eventTone } from '#shared/relay/eventTone.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { formatNumber, msg, t } from '../../../i18n/index.ts';

/** `who` stands inside a sentence, `Who` begins one. */
interface Words {
  who: string;
  Who: string;
}
type Say = (event: ReportEvent, words: Words) => string;

/**
 * For event fields that needn't be strings: anything else becomes empty, which then serves as a
 * key that the tables below don't have.
 */
const text = (value: unknown) => (typeof value === 'string' ? value : '');

/** What came to an end; with its length where that is known. */
const over =
  (short: string, after: string): Say =>
  ({ ms }, { Who }) =>
    ms ? t(after, { who: Who, len: clockTime(ms) }) : t(short, { who: Who });

/** With what else is known of it, or without. */
const detailed =
  (short: string, long: string): Say =>
  ({ detail, name }, { Who }) =>
    detail ? t(long, { who: Who, name, detail }) : t(short, { who: Who, name });

const LINKS: Record<string, string> = {
  joined: msg("One of your phone's connections joined"),
  struggled: msg("One of your phone's connections struggled"),
  timed_out: msg("One of your phone's connections timed out"),
};

const CLOSINGS: Record<string, string> = {
  ended: msg('{who} ended the stream'),
  timed_out: msg('The connection to {who} timed out'),
  silent: msg('Nothing came from {who} any more, so its connection was closed'),
  error: msg('The connection to {who} broke'),
};

function linkText({ what, network }: ReportEvent) {
  // A `what` without an entry is shown as it came, so a new kind of link event still says
  // something.
  const said = t(LINKS[text(what)] ?? text(what));
  return network ? `${said} (${network})` : said;
}

function closedText({ how, silentMs, detail }: ReportEvent, { who, Who }: Words) {
  // An unknown `how` gets the general sentence. The templates differ in where the name stands:
  // "{who} ended the stream" needs the capital, "Nothing came from {who} any more" doesn't. That
  // is read from the untranslated template, so a new one that begins with the name has to begin
  // with exactly `{who}`.
  const known = CLOSINGS[text(how)] ?? msg('{who} closed');
  // A sentence may begin with it.
  let said = t(known, { who: known.startsWith('{who}') ? Who : who });
  // Only a silent close tells its length, and only if it is known and not zero: 9000 adds
  // "(nothing for 0:09)".
  if (how === 'silent' && silentMs)
    said += ` ${t('(nothing for {len})', { len: clockTime(Number(silentMs)) })}`;
  // The finished sentence takes the place of the name, so a detail follows it after a colon.
  return detail ? t('{name}: {why}', { name: said, why: detail }) : said;
}

/**
 * The space in front belongs to this text, which is why the templates write `{viewers}` directly
 * after a word. With no viewers, or zero, nothing is added and no space is left over.
 */
const watching = ({ viewers }: ReportEvent) =>
  viewers ? ` ${t('({count} watching)', { count: formatNumber(viewers) })}` : '';
/**
 * Has a name of its own because two entries use it, each with other words.
 */
const cameBack = over(msg('{who} came back'), msg('{who} came back after {len}'));
/** Its own crash is the app's, and nobody else's. */
const APP: Words = { who: 'Sendaro', Who: 'Sendaro' };

/**
 * The keys are the event types as they arrive, so renaming one here makes its events fall back to
 * their bare detail or type.
 */
const EVENTS: Record<string, Say> = {
  obs_dropped(event, { Who }) {
    const values = { who: Who, viewers: watching(event) };
    // Without a clip no BRB screen came on, so the sentence mustn't mention one.
    if (event.noClip) return t('{who} stopped sending{viewers}', values);
    return t('{who} stopped sending: the BRB screen came on{viewers}', values);
  },
  obs_back: cameBack,
  // The words passed in are ignored on purpose in this entry and the next: they name the sender,
  // but here it was the app that went away.
  relay_dropped: event => t('{who} stopped sending{viewers}', { who: APP.Who, viewers: watching(event) }),
  relay_back: event => cameBack(event, APP),
  came_in: detailed(msg('{who} connected'), msg('{who} connected ({detail})')),
  link: linkText,
  closed: closedText,
  // Only the reason 'ended' is explained; any other, or none, gets the plain refusal.
  try_refused: ({ why }, { Who }) =>
    why === 'ended'
      ? t('{who} tried to go live again after you ended the stream (refused)', { who: Who })
      : t('{who} tried to go live (refused)', { who: Who }),
  dash_shown: ({ device }) =>
    device
      ? t('The Sendaro dashboard came on screen ({device})', { device })
      : t('The Sendaro dashboard came on screen'),
  dash_hidden: ({ device }) =>
    device ? t('The dashboard went off screen ({device})', { device }) : t('The dashboard went off screen'),
  format: detailed(msg('The picture changed size'), msg('The picture changed size ({detail})')),
  ended_here: ({ sending }, { who }) =>
    sending
      ? t('You pressed End stream now on the dashboard while {who} was still sending', { who })
      : t('You pressed End stream now on the dashboard'),
  platform_health: ({ name, detail }) =>
    detail ? t('{name}: {why}', { name, why: detail }) : t('{name} checked the stream', { name }),
  frozen: (_, { who }) => t('The picture stopped changing (a still image, or {who} stuck)', { who }),
  unfrozen: over(msg('The picture moved again'), msg('The picture moved again after {len}')),
  backup_on: () => t("Switched to the BRB screen because the picture wasn't changing"),
  backup_off: over(msg('Back from the BRB screen'), msg('Back from the BRB screen after {len}')),
  silent: () => t('No sound came through'),
  sound: over(msg('Sound came back'), msg('Sound came back after {len}')),
  platform_dropped: detailed(msg('{name} dropped'), msg('{name} dropped: {detail}')),
  platform_back: ({ name }) => t('{name} was live again', { name }),
  platform_failed: detailed(msg('{name} stopped'), msg('{name} stopped: {detail}')),
  // The brackets are part of the sentence, so a missing detail needs words of its own to fill
  // them. `upload_behind` does the same.
  pc_behind: ({ detail }) =>
    t('The computer fell behind ({detail})', { detail: detail || t('frames missed') }),
  pc_ok: over(msg('The computer caught up'), msg('The computer caught up after {len}')),
  upload_behind: ({ detail }) =>
    t('The upload fell behind ({detail})', { detail: detail || t('frames dropped') }),
  upload_ok: over(msg('The upload caught up'), msg('The upload caught up after {len}')),
};

/** One thing that happened during a stream, as a sentence. */
export function relayEventText(event: ReportEvent, who = 'OBS'): { tone: EventTone; text: string } {
  // A plain lookup would also find what objects inherit: the type 'constructor' would yield a
  // function that isn't an entry. `hasOwn` lets such a type count as unknown.
  const say = Object.hasOwn(EVENTS, event.type) ? EVENTS[event.type] : undefined;
  // An unknown type is told by its detail, and by the type itself if the detail is empty. The tone
  // is worked out separately from the event, so it doesn't depend on an entry here.
  const told = say?.(event, { who, Who: capitalize(who) }) ?? (event.detail || event.type);
  return { tone: eventTone(event), text: told };
}
