/*
 * Draws two lists from Twitch numbers that the caller has already loaded, so nothing here asks the
 * server. In the list of cheerers, the period picks one of three ready-made lists and the other
 * menu cuts it to length. Followers are shown in full.
 */
import { useState } from 'react';
import type { TwitchNumbers } from '#shared/contract/platformNumbers.ts';
import { MutedText, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { formatDateTime, formatNumber, msg, t } from '../../../i18n/index.ts';
import { People, PersonRow } from '../parts/people.tsx';

/**
 * The values are field names of `TwitchNumbers`, so a choice can index `twitch` directly. `as
 * const` keeps them as literal types, without which that lookup wouldn't type-check.
 */
const PERIODS = [
  { value: 'topCheerers', label: msg('All time') },
  { value: 'topCheerersYear', label: msg('This year') },
  { value: 'topCheerersMonth', label: msg('This month') },
] as const;
const COUNTS = [10, 15, 25, 50, 100];

/** Twitch's own list of who gave the most bits. */
export function TopCheerers({ twitch }: { twitch: TwitchNumbers }) {
  const [period, setPeriod] = useState<(typeof PERIODS)[number]['value']>('topCheerers');
  // Has to be one of `COUNTS`, so that the menu has an option for it.
  const [most, setMost] = useState(15);
  // A list shorter than the choice is shown whole: "Top 50" of 12 rows gives 12. `slice` copies,
  // so the prop stays untouched.
  const rows = twitch[period].slice(0, most);
  // A row whose rank is 0 gets its place in the list instead, starting from 1.
  return (
    <SectionCard
      title={t('Top cheerers')}
      hint={t("From Twitch's bits leaderboard. Click a name to open their chat history.")}
      action={
        <div className="viewer-choices">
          <SelectMenu
            ariaLabel={t('Time [range]')}
            value={period}
            options={PERIODS.map(({ value, label }) => ({ value, label: t(label) }))}
            onChange={setPeriod}
          />
          <SelectMenu
            align="right"
            ariaLabel={t('How many')}
            value={most}
            options={COUNTS.map(value => ({ value, label: t('Top {n}', { n: value }) }))}
            onChange={setMost}
          />
        </div>
      }
    >
      {rows.length === 0 ? (
        <MutedText center>{t('No data for this period.')}</MutedText>
      ) : (
        <People>
          {rows.map(({ user, userId, rank, score }, index) => (
            <PersonRow
              key={userId || user}
              platform="twitch"
              user={user}
              userId={userId}
              lead={formatNumber(rank || index + 1)}
              end={formatNumber(score)}
            />
          ))}
        </People>
      )}
    </SectionCard>
  );
}

/**
 * Nothing is sorted here: "newest first" in the hint relies on the order in which
 * `recentFollowers` arrives.
 */
export const RecentFollowers = ({ twitch }: { twitch: TwitchNumbers }) => (
  <SectionCard title={t('Recent followers')} hint={t('Most recent Twitch followers, newest first.')}>
    <People>
      {twitch.recentFollowers.map(({ user, userId, followedAt }) => (
        <PersonRow
          key={userId || user}
          platform="twitch"
          user={user}
          userId={userId}
          end={formatDateTime(followedAt)}
        />
      ))}
    </People>
  </SectionCard>
);
