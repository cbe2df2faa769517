import { clockTime } from '#shared/clockTime.ts';
import type { ReportEvent } from '#shared/contract/relayReport.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { formatNumber, msg, t } from '../../../i18n/index.ts';

export type EventTone = 'bad' | 'warn' | 'ok' | 'info';
interface EventText {
  tone: EventTone;
  text: string;
}
/** `who` stands inside a sentence, `Who` begins one. */
interface Words {
  who: string;
  Who: string;
}
type Say = (event: ReportEvent, words: Words) => EventText;

const text = (value: unknown) => (typeof value === 'string' ? value : '');

/** What came to an end; with its length where that is known. */
const over =
  (tone: EventTone, short: string, after: string): Say =>
  ({ ms }, { Who }) => ({
    tone,
    text: ms ? t(after, { who: Who, len: clockTime(ms) }) : t(short, { who: Who }),
  });

/** With what else is known of it, or without. */
const detailed =
  (tone: EventTone, short: string, long: string): Say =>
  ({ detail, name }, { Who }) => ({
    tone,
    text: detail ? t(long, { who: Who, name, detail }) : t(short, { who: Who, name }),
  });

const LINKS: Record<string, EventText> = {
  joined: { tone: 'info', text: msg("One of your phone's connections joined") },
  struggled: { tone: 'warn', text: msg("One of your phone's connections struggled") },
  timed_out: { tone: 'bad', text: msg("One of your phone's connections timed out") },
};

const CLOSINGS: Record<string, EventText> = {
  ended: { tone: 'info', text: msg('{who} ended the stream') },
  timed_out: { tone: 'bad', text: msg('The connection to {who} timed out') },
  silent: { tone: 'bad', text: msg('Nothing came from {who} any more, so its connection was closed') },
  error: { tone: 'bad', text: msg('The connection to {who} broke') },
};

function linkText({ what, network }: ReportEvent): EventText {
  const known = LINKS[text(what)] ?? { tone: 'info', text: text(what) };
  const said = t(known.text);
  return { tone: known.tone, text: network ? `${said} (${network})` : said };
}

function closedText({ how, silentMs, detail }: ReportEvent, { who, Who }: Words): EventText {
  const known = CLOSINGS[text(how)] ?? { tone: 'info', text: msg('{who} closed') };
  // A sentence may begin with it.
  let said = t(known.text, { who: known.text.startsWith('{who}') ? Who : who });
  if (how === 'silent' && silentMs)
    said += ` ${t('(nothing for {len})', { len: clockTime(Number(silentMs)) })}`;
  return { tone: known.tone, text: detail ? `${said}: ${detail}` : said };
}

const HEALTH: Record<string, EventTone> = { bad: 'bad', good: 'ok', ok: 'ok' };

const EVENTS: Record<string, Say> = {
  obs_dropped({ viewers }, { Who }) {
    const watching = viewers ? ` ${t('({count} watching)', { count: formatNumber(viewers) })}` : '';
    return {
      tone: 'bad',
      text: t('{who} stopped sending: the BRB screen came on{viewers}', { who: Who, viewers: watching }),
    };
  },
  obs_back: over('ok', msg('{who} came back'), msg('{who} came back after {len}')),
  came_in: detailed('info', msg('{who} connected'), msg('{who} connected ({detail})')),
  link: linkText,
  closed: closedText,
  try_refused: ({ why }, { Who }) => ({
    tone: 'warn',
    text:
      why === 'ended'
        ? t('{who} tried to go live again after you ended the stream (refused)', { who: Who })
        : t('{who} tried to go live (refused)', { who: Who }),
  }),
  dash_shown: ({ device }) => ({
    tone: 'info',
    text: device
      ? t('The Sendaro dashboard came on screen ({device})', { device })
      : t('The Sendaro dashboard came on screen'),
  }),
  dash_hidden: ({ device }) => ({
    tone: 'info',
    text: device
      ? t('The dashboard went off screen ({device})', { device })
      : t('The dashboard went off screen'),
  }),
  format: detailed('info', msg('The picture changed size'), msg('The picture changed size ({detail})')),
  ended_here: ({ sending }, { who }) => ({
    tone: 'info',
    text: sending
      ? t('You pressed End stream now on the dashboard while {who} was still sending', { who })
      : t('You pressed End stream now on the dashboard'),
  }),
  platform_health: ({ status, name, detail }) => ({
    tone: HEALTH[text(status)] ?? 'info',
    text: detail ? `${name}: ${detail}` : t('{name} checked the stream', { name }),
  }),
  frozen: (_, { who }) => ({
    tone: 'warn',
    text: t('The picture stopped changing (a still image, or {who} stuck)', { who }),
  }),
  unfrozen: over('ok', msg('The picture moved again'), msg('The picture moved again after {len}')),
  backup_on: () => ({
    tone: 'warn',
    text: t("Switched to the BRB screen because the picture wasn't changing"),
  }),
  backup_off: over('ok', msg('Back from the BRB screen'), msg('Back from the BRB screen after {len}')),
  silent: () => ({ tone: 'warn', text: t('No sound came through') }),
  sound: over('ok', msg('Sound came back'), msg('Sound came back after {len}')),
  platform_dropped: detailed('bad', msg('{name} dropped'), msg('{name} dropped: {detail}')),
  platform_back: ({ name }) => ({ tone: 'ok', text: t('{name} was live again', { name }) }),
  platform_failed: detailed('bad', msg('{name} stopped'), msg('{name} stopped: {detail}')),
  pc_behind: ({ detail }) => ({
    tone: 'bad',
    text: t('The computer fell behind ({detail})', { detail: detail || t('frames missed') }),
  }),
  pc_ok: over('ok', msg('The computer caught up'), msg('The computer caught up after {len}')),
  upload_behind: ({ detail }) => ({
    tone: 'bad',
    text: t('The upload fell behind ({detail})', { detail: detail || t('frames dropped') }),
  }),
  upload_ok: over('ok', msg('The upload caught up'), msg('The upload caught up after {len}')),
};

/** One thing that happened during a stream, as a sentence. */
export function relayEventText(event: ReportEvent, who = 'OBS'): EventText {
  const say = Object.hasOwn(EVENTS, event.type) ? EVENTS[event.type] : undefined;
  return say?.(event, { who, Who: capitalize(who) }) ?? { tone: 'info', text: event.detail || event.type };
}
