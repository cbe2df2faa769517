/*
 * Splits the chatters of the last few streams into new, returning and long-standing ones and shows
 * their shares. The chosen number of streams is both the key and the query of the request, and the
 * answer's three counts are drawn as tiles, a bar and a legend. If the app hasn't known the chat
 * for long enough before those streams, only the total is shown.
 */
import { useState } from 'react';
import type { Cohorts } from '#shared/contract/streamAnalytics.ts';
import { MutedText, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { comma, msg, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { percentText, WEEK } from '../formats.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { StatTile, StatTiles } from '../parts/StatTile.tsx';
import { useAsked } from '../useAsked.ts';

/**
 * The values are numbers of streams. The menu starts at 3, so that entry has to stay or the start
 * value must change with it.
 */
const WINDOWS = [
  { value: 1, label: msg('Last stream') },
  { value: 3, label: msg('Last 3 streams') },
  { value: 5, label: msg('Last 5 streams') },
  { value: 10, label: msg('Last 10 streams') },
];

/**
 * Each `key` names a count in the answer, and `as const` lets the compiler check that. The order
 * is the one of tiles, bar and legend; `strength` goes to the stylesheet and ties a bar segment to
 * its legend entry.
 */
const COHORTS = [
  { key: 'newCount', label: msg('New [people]'), hint: msg('Chatted for the first time'), strength: 1 },
  {
    key: 'returningCount',
    label: msg('Returning'),
    hint: msg('First chatted in the streams just before these'),
    strength: 0.55,
  },
  {
    key: 'loyalCount',
    label: msg('Regulars'),
    hint: msg('Have been chatting for longer than that'),
    strength: 0.25,
  },
] as const;

/** New ones are told from the others once the app was there for a week before these streams. */
const canTell = ({ from, knownSince }: Cohorts) => knownSince <= from - WEEK;

function Groups({ counts }: { counts: Cohorts }) {
  // Joins each group with its count, so that all the drawing below works on one list.
  const groups = COHORTS.map(one => ({ ...one, count: counts[one.key] }));
  const total = groups.reduce((sum, { count }) => sum + count, 0);
  // Must come before the shares are worked out, as 0 / 0 would give NaN.
  if (total === 0) return <MutedText center>{t('Nobody has chatted in these streams yet.')}</MutedText>;
  if (!canTell(counts)) {
    return (
      <>
        <StatTiles>
          <StatTile label={t('Chatters')} value={total} />
        </StatTiles>
        <p className="sd-hint">
          {t('Who of them is new shows once Sendaro has known your chat for a week before these streams.')}
        </p>
      </>
    );
  }
  // The bar is drawn as an image, so this is its text for screen readers. With counts of 5, 3 and
  // 2 the total is 10 and the shares are 0.5, 0.3 and 0.2; the bar takes the raw counts as
  // `flexGrow`, which gives the same proportions. Empty groups get no segment but stay in tiles
  // and legend.
  const said = groups.map(({ label, count }) => `${t(label)} ${percentText(count / total)}`).join(comma());
  return (
    <>
      <StatTiles>
        {groups.map(({ key, label, hint, count }) => (
          <StatTile key={key} label={t(label)} tip={t(hint)} value={count} />
        ))}
      </StatTiles>
      <div className="cohort-bar" role="img" aria-label={said}>
        {groups.map(
          ({ key, count, strength }) =>
            count > 0 && <i key={key} style={{ flexGrow: count, '--strength': strength }} />,
        )}
      </div>
      <ul className="cohorts">
        {groups.map(({ key, label, hint, count, strength }) => (
          <li key={key}>
            <i style={{ '--strength': strength }} />
            <b>{t(label)}</b>
            <span className="sd-hint">{t(hint)}</span>
            <span>{percentText(count / total)}</span>
          </li>
        ))}
      </ul>
    </>
  );
}

/** How many of those who write are new, and how many have stayed. */
export function WhoIsChatting() {
  // A number for the menu, turned into a string for the key and the query.
  const [streams, setStreams] = useState(3);
  const cohorts = useAsked(String(streams), () =>
    apiRequest('GET /api/stream-analytics/cohorts', { query: { streams: String(streams) } }),
  );
  return (
    <SectionCard
      title={t("Who's chatting")}
      action={
        <SelectMenu
          align="right"
          ariaLabel={t('Which streams')}
          value={streams}
          options={WINDOWS.map(({ value, label }) => ({ value, label: t(label) }))}
          onChange={setStreams}
        />
      }
    >
      <Loaded of={cohorts}>{counts => <Groups counts={counts} />}</Loaded>
    </SectionCard>
  );
}
