/*
 * Describes how one line of the message log is drawn, and the samples for when it is empty. A row
 * shows what made the bot post by looking its kind up in CAUSES; a kind that is not listed there
 * is shown as a song request. A new kind of message therefore needs an entry in that map.
 */
import type { ChatEventLogEntry } from '#shared/contract/hub.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { Outcome, Time, Who } from './Log.tsx';

/** What made the bot post. Replies to song requests are logged under what became of the request. */
const CAUSES = new Map([
  ['action', msg('Action')],
  ['ad', msg('Ads')],
  ['automod', msg('Moderation')],
  ['command', msg('Command')],
  ['credit', msg('Credit line')],
  ['giveaway', msg('Giveaway')],
  ['greeting', msg('Greeting')],
  ['manual', msg('Manual')],
  ['raid', msg('Raid')],
  ['test', msg('Test [rail]')],
  ['timer', msg('Timer [bot]')],
]);

/** One line that the bot tried to post. */
export const sentRow = ({ at, platform, user, kind, text, ok, error }: ChatEventLogEntry) => (
  <>
    <Time at={at} />
    <PlatformIcon platform={platform} size={14} />
    <Who user={user} nobody={t('system')} />
    <span className="log-text">
      <small>{t(CAUSES.get(kind) ?? 'Song requests')}</small>{' '}
      <span translate="no" title={text}>
        {text}
      </span>
    </span>
    <Outcome ok={ok} error={error} done={t('Sent')} />
  </>
);

/**
 * A function and not a constant, so that t runs when the tab is drawn and not when the module
 * loads.
 */
export const nothingSent = () =>
  t('Nothing sent yet. Command replies, timers and test messages show up here.');

/**
 * Builds a message that was sent, so no sample shows an error. Its time is that of loading the
 * module.
 */
const sample = (id: number, platform: string, user: string | null, kind: string, text: string) => ({
  id,
  platform,
  user,
  kind,
  text,
  at: Date.now(),
  ok: true,
});
/**
 * Oldest first, like the real log. Those without a user show the word for the system in place of a
 * name.
 */
export const SENT_SAMPLES: readonly ChatEventLogEntry[] = [
  sample(1, 'twitch', 'kim', 'greeting', verbatim('Welcome, @kim!')),
  sample(2, 'youtube', 'alex', 'command', verbatim('Streaming every Friday at 8 pm')),
  sample(3, 'kick', null, 'timer', verbatim('Today: the last three levels')),
  sample(4, 'twitch', null, 'timer', verbatim('discord.gg/…')),
  sample(5, 'kick', 'robin', 'command', '2h 15m'),
  sample(6, 'twitch', 'sam', 'command', verbatim('@sam has 420 points.')),
];
