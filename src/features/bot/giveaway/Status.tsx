/*
 * Shows how the giveaway stands: its state, its rules, how many have entered and who has won.
 * Everything is derived from the one status passed in, and nothing here changes the giveaway.
 * Texts for the rules and entrants are put together by helpers, and changes of state and new
 * winners are also passed to useHeard.
 */
import type { GiveawayView } from '#shared/contract/bot.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { Notice, SectionCard, StatusPill, withName } from '../../../components/controls/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { useHeard } from '../../../services/useHeard.ts';
import { BotRow } from '../parts/rows.tsx';
import { GIVEAWAY_PLATFORMS } from './platforms.ts';

/**
 * Without platforms the rules allow any. Otherwise only an explicit false leaves one out, so a
 * platform missing from the record is named too, in the order of GIVEAWAY_PLATFORMS.
 */
function rulesText({ who, platforms }: GiveawayView['rules']) {
  const from = platforms
    ? GIVEAWAY_PLATFORMS.filter(id => platforms[id] !== false)
        .map(platformLabel)
        .join(comma())
    : t('any platform');
  return t('{who}, from {platforms}', {
    who: who === 'subs' ? t('Subscribers and members') : t('Everyone'),
    platforms: from,
  });
}

/**
 * With 12 entrants, 8 on twitch and 4 on kick, 2 winners and 10 remaining, this gives 12, then
 * both chats with the larger first, then that 10 are still in the draw.
 */
function entrantsText({ count, byPlatform, winners, remaining }: GiveawayView) {
  const chats = Object.entries(byPlatform)
    .filter(([, entrants]) => entrants > 0)
    .sort(([, a], [, b]) => b - a)
    .map(([platform, entrants]) => `${platformLabel(platform)} ${entrants}`);
  // With a single chat its number would only repeat the total, so the breakdown needs at least
  // two.
  const where = chats.length > 1 ? ` (${chats.join(comma())})` : '';
  const left = winners.length > 0 ? `, ${t('{n} still in the draw', { n: remaining })}` : '';
  return `${count}${where}${left}`;
}

export function Status({ status }: { status: GiveawayView }) {
  const { open, count, keyword, restored, notEligible, rules, winners } = status;
  // Closed entries with people in them still count as running, since winners can be drawn from
  // them. Only closed and empty hides the keyword, the rules and the notice.
  const isRunning = open || count > 0;
  const state = open ? t('Open [state]') : count > 0 ? t('Closed to new entries') : t('Not running');
  useHeard(state);
  const winner = winners.at(-1);
  // Called without a winner too, with an empty text, because a hook must run on every render in
  // the same order.
  useHeard(winner ? withName(t('Winner'), winner.name) : '');
  return (
    <SectionCard title={t('Status')}>
      {restored && isRunning && (
        <Notice>{t('This giveaway was carried over from before the app restarted. Nobody was lost.')}</Notice>
      )}
      <BotRow label={t('State')}>
        <span className="give-state">
          <StatusPill tone={open ? 'success' : 'neutral'}>{state}</StatusPill>
          {isRunning && keyword && (
            <span>
              {t('Keyword:')} <b translate="no">{keyword}</b>
            </span>
          )}
        </span>
      </BotRow>
      {isRunning && <BotRow label={t('Rules')}>{rulesText(rules)}</BotRow>}
      <BotRow label={t('Entrants')}>{entrantsText(status)}</BotRow>
      {notEligible > 0 && (
        <BotRow
          label={t('Not entered')}
          hint={t('They typed the keyword but the rules above leave them out.')}
        >
          {notEligible}
        </BotRow>
      )}
      {winners.length > 0 && (
        <BotRow label={winners.length > 1 ? t('Winners') : t('Winner')}>
          <ul>
            {winners.map(({ name, platform }, index) => (
              <li key={index}>
                {winners.length > 1 && `${index + 1}. `}
                <b translate="no">{name}</b> {t('on {platform}', { platform: platformLabel(platform) })}
              </li>
            ))}
          </ul>
        </BotRow>
      )}
    </SectionCard>
  );
}
