/*
 * Lists the messages that the moderation filters caught, with the rule, the action taken and
 * whether it worked. Entries arrive live and are drawn by the row function given to Log. While
 * there are none, that same function draws the samples, which take their rule labels from the
 * filters themselves.
 */
import type { AutoModLogEntry } from '#shared/contract/hub.ts';
import { verbatim } from '#shared/msg.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { FILTERS } from '../moderation/filters.ts';
import { Log, Outcome, Time, Who } from './Log.tsx';

/**
 * Marked with msg here and put through t when shown, because this table is built once, when the
 * module loads.
 */
const ACTIONS: Record<AutoModLogEntry['action'], string> = {
  warn: msg('warn'),
  delete: msg('delete'),
  timeout: msg('timeout'),
  ban: msg('ban'),
};

/**
 * Builds an entry with all the fields of a real one, so the samples go through the same row
 * function. Only the fields that a sample varies are parameters.
 */
const sample = (id: number, user: string, key: string, text: string): AutoModLogEntry => {
  // The key must be the rule of one of the FILTERS. The samples are built while the module loads,
  // so an unknown key would throw there and not when the tab is opened.
  const filter = FILTERS.find(({ rule }) => rule === key)!;
  return {
    id,
    user,
    text,
    rule: key,
    ruleLabel: filter.title,
    action: 'delete',
    ok: true,
    at: Date.now(),
    platform: 'twitch',
    userName: user,
    userId: null,
    offense: null,
    timeoutSec: null,
    messageId: null,
  };
};
/**
 * Oldest first like real entries, so the last of these ends up on top. The ids must differ, as
 * they are the keys of the rows.
 */
const SAMPLES = [
  sample(1, 'kim', 'symbols', '!!!???$$$!!!???'),
  sample(2, 'alex', 'links', 'free-bits.example'),
  sample(3, 'robin', 'spam', verbatim('goooooooooal')),
  sample(4, 'jo', 'caps', verbatim('WHO IS WINNING')),
  sample(5, 'robin', 'caps', verbatim('LOOK AT THIS')),
  sample(6, 'sam', 'links', 'cheap-viewers.example'),
];

/**
 * A timeout also gets its length: 600 seconds read as the name followed by 600s, and a missing
 * length as 0s. An action that the table does not know is shown by its raw name, and hasOwn keeps
 * inherited keys such as toString from passing as known.
 */
const ActionName = ({ action, timeoutSec }: Pick<AutoModLogEntry, 'action' | 'timeoutSec'>) => {
  const name = Object.hasOwn(ACTIONS, action) ? capitalize(t(ACTIONS[action])) : action;
  const words = action === 'timeout' ? `${name} ${timeoutSec ?? 0}s` : name;
  return (
    <span className="log-action" data-action={action} title={words}>
      {words}
    </span>
  );
};

/** Everything that auto-moderation did. */
export default function ModLogTab() {
  const entries = useLive('autoModLog');
  return (
    <Log
      columns="caught"
      entries={entries}
      title={
        entries.length > 0
          ? tp(
              entries.length,
              '{count} caught message, newest first',
              '{count} caught messages, newest first',
            )
          : t('Mod Log')
      }
      emptyText={t('Nothing caught yet. Messages a filter removes show up here.')}
      samples={SAMPLES}
      clearTitle={t('Clear the moderation log')}
      clearConfirm={t('Click again to clear the moderation log')}
      onClear={() => apiPostWithToast('POST /api/automod/clear')}
      row={({ at, platform, user, rule, ruleLabel, offense, action, timeoutSec, text, ok, error }) => {
        // An empty label falls back to the key of the rule. An offense of 2 adds · #2 to the name,
        // while null or 0 adds nothing.
        const name = `${t(ruleLabel || rule)}${offense ? ` · #${offense}` : ''}`;
        return (
          <>
            <Time at={at} />
            <Who user={user} nobody={t('unknown')} />
            <span className="log-rule" title={name}>
              {name}
            </span>
            <ActionName action={action} timeoutSec={timeoutSec} />
            <span
              className="log-text"
              translate={text ? 'no' : undefined}
              title={plainWords({ platform, text })}
            >
              {plainWords({ platform, text }) || t('(no text)')}
            </span>
            <Outcome ok={ok} error={error} done={t('Done')} />
          </>
        );
      }}
    />
  );
}
