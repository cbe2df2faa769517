/*
 * Shows the moderation done during a stream: tiles with counts, compared with the stream before if
 * there is one, above a list of single actions. The tiles read `stream.modActions`, which is
 * already there, so they show while the list is still loading inside `Loaded`. `TILES` and
 * `ACTIONS` say what is drawn for each kind, with labels that are translated only at render.
 */
import type { ModActions as Counts } from '#shared/contract/streamAnalytics.ts';
import { MutedText, StatusPill } from '../../../../components/controls/index.ts';
import type { PillTone } from '../../../../components/controls/props.ts';
import { msg, t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { clockText } from '../../formats.ts';
import { Change } from '../../parts/Change.tsx';
import { Loaded } from '../../parts/Loaded.tsx';
import { People, PersonRow } from '../../parts/people.tsx';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import type { Stream } from '../../stream.ts';

/**
 * Limits the list alone. The tiles don't count its rows, so their numbers can be higher than the
 * list is long.
 */
const ROWS_MAX = '500';

const ACTIONS: Readonly<Record<string, readonly [label: string, tone: PillTone]>> = {
  delete: [msg('Deleted'), 'neutral'],
  timeout: [msg('Timeout'), 'warning'],
  ban: [msg('Ban'), 'danger'],
  unban: [msg('Unban'), 'success'],
};

/**
 * Adds up every value, unbans included: 3 deletes, 2 timeouts, 1 ban and 1 unban give 7. A kind
 * added to the counts joins the total by itself, so each value must be a number of actions.
 */
const total = (counts: Counts) => Object.values(counts).reduce((sum, count) => sum + count, 0);
/**
 * `count` is a function so that a tile can read both streams the same way: 5 bans now and 3 before
 * give a change of 2. `isBad` is handed to `Change` and is off for unbans alone.
 */
const TILES: readonly { label: string; count: (counts: Counts) => number; isBad: boolean }[] = [
  { label: msg('Total'), count: total, isBad: true },
  { label: msg('Deletes'), count: counts => counts.delete, isBad: true },
  { label: msg('Timeouts'), count: ({ timeout }) => timeout, isBad: true },
  { label: msg('Bans'), count: ({ ban }) => ban, isBad: true },
  { label: msg('Unbans'), count: ({ unban }) => unban, isBad: false },
];

function Action({ action, durationSec, ok }: { action: string; durationSec: number; ok: boolean }) {
  // `Object.hasOwn` keeps an action named like an inherited property, such as `constructor`, from
  // finding that instead of a pair. An action the table lacks shows its own name in the neutral
  // tone.
  const [label, tone] = Object.hasOwn(ACTIONS, action) ? ACTIONS[action]! : [action, 'neutral' as const];
  return (
    <>
      <StatusPill dot={false} tone={tone}>
        {t(label)}
      </StatusPill>
      {durationSec > 0 && t('({n}s)', { n: durationSec })}
      {!ok && <StatusPill tone="danger">{t('Failed')}</StatusPill>}
    </>
  );
}

/** What was done through the app, by the streamer and the bot. The list has the main part alone of a stream that was joined. */
export function ModActions({ stream, before }: { stream: Stream; before: Stream | null }) {
  // Asks by the stream's own id and not by the query that `useStreamPart` offers, which is why the
  // parts joined to it are left out.
  const actions = useStreamPart(stream, async () => {
    const query = { sessionId: String(stream.id), limit: ROWS_MAX };
    return (await apiRequest('GET /api/stream-analytics/mod-actions', { query })).rows;
  });
  return (
    <>
      <StatTiles>
        {TILES.map(({ label, count, isBad }) => (
          <StatTile key={label} label={t(label)} value={count(stream.modActions)}>
            {before && (
              <Change
                by={count(stream.modActions) - count(before.modActions)}
                isBad={isBad}
                label={t('vs. last')}
              />
            )}
          </StatTile>
        ))}
      </StatTiles>
      <Loaded of={actions} waiting={t('Loading mod actions…')}>
        {rows =>
          rows.length > 0 ? (
            <People>
              {rows.map((row, index) => (
                <PersonRow key={index} {...row} lead={<Action {...row} />} end={clockText(row.at)} />
              ))}
            </People>
          ) : (
            <MutedText center>
              {t(
                'None were taken through Sendaro. What moderators do on the platform itself shows only there.',
              )}
            </MutedText>
          )
        }
      </Loaded>
    </>
  );
}
