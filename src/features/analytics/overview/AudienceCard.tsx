/*
 * Ranks the platforms by chat and puts a sentence about chat and money above them. Rows drops
 * platforms without activity, takes each one's share of the remaining chat, and keeps the few
 * worth a row. followersOf supplies the note for rows without earnings, and its keys also tell
 * which connected platforms to list as silent. sentence reads the rows already cut and sorted, so
 * its first row has to be the one with the most chat.
 */
import type { PlatformBreakdownRow } from '#shared/contract/viewerMetrics.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { MutedText, SectionCard } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { PlatformNumbers } from '../data.ts';
import { moneyText, percentText, platformName } from '../formats.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { ShareRow } from '../parts/shares.tsx';
import type { Asked } from '../useAsked.ts';
import type { Overview } from './totals.ts';

const SHOWN = 5;
/**
 * As a fraction, so 0.5 %: with 1000 chats in all, a platform with 4 of them is left out unless it
 * earned something.
 */
const LEAST_SHARE = 0.005;

/** By platform that is connected; null where the platform doesn't tell. */
function followersOf(numbers: PlatformNumbers | null) {
  // A key means connected, even where its value is null, because Rows reads the keys to find the
  // silent platforms. A count of 0 becomes null too.
  const found = new Map<string, string | null>();
  const { twitch, youtube, kick } = numbers ?? {};
  const followers = (count?: number | null) =>
    count ? tp(count, '{count} follower', '{count} followers') : null;
  if (twitch && 'followerCount' in twitch) found.set('twitch', followers(twitch.followerCount));
  if (youtube && 'channelStats' in youtube) {
    const count = youtube.channelStats?.subscriberCount;
    const subscribers = count
      ? tp(count, '{count} subscriber [youtube]', '{count} subscribers [youtube]')
      : null;
    found.set('youtube', subscribers);
  }
  if (kick && 'followerCount' in kick) found.set('kick', followers(kick.followerCount));
  return found;
}

function sentence(shown: readonly PlatformBreakdownRow[]) {
  const [chat] = shown;
  // toSorted copies, so the chat order of the rows stays. On equal profit the platform with more
  // chat comes first.
  const [money] = shown.toSorted((a, b) => b.profit - a.profit);
  // With a single row there is nothing to compare, and without chat in the first row no platform
  // leads.
  if (!chat?.chats || !money || shown.length < 2) return '';
  const names = { chat: platformName(chat.platform), money: platformName(money.platform) };
  if (money.profit === 0) return t('{chat} brings most of your chat.', names);
  // Compares the objects themselves, which works because toSorted keeps the same row objects.
  if (money === chat) return t('{chat} brings most of your chat and most of your money.', names);
  return isTipService(money.platform)
    ? t('{chat} brings most of your chat. Tips bring in the most money.', names)
    : t('{chat} brings most of your chat. {money} brings in the most money.', names);
}

function Rows({
  platforms,
  numbers,
}: {
  platforms: readonly PlatformBreakdownRow[];
  numbers: PlatformNumbers | null;
}) {
  const followers = followersOf(numbers);
  const active = platforms.filter(
    ({ platform, chats, profit }) => platform && platform !== '?' && chats + profit > 0,
  );
  // Counts platforms that get no row as well, so the shares shown may add up to less than 100 %.
  const total = active.reduce((sum, { chats }) => sum + chats, 0);
  const shareOf = ({ chats }: PlatformBreakdownRow) => (total > 0 ? chats / total : 0);
  // filter has made a new array by now, so sorting in place leaves the overview's own rows alone.
  const shown = active
    .filter(row => row.profit > 0 || shareOf(row) >= LEAST_SHARE)
    .sort((a, b) => b.chats - a.chats)
    .slice(0, SHOWN);
  if (shown.length === 0) return <MutedText center>{t('No chat in this range yet.')}</MutedText>;

  // Checked against active, not shown: a platform cut for its tiny share did have chat and must
  // not be listed with "no chat yet".
  const silent = [...followers.keys()].filter(id => !active.some(({ platform }) => platform === id));
  const noteOf = ({ platform, profit }: PlatformBreakdownRow) =>
    profit > 0 ? t('{money} earned', { money: moneyText(profit) }) : followers.get(platform);
  const said = sentence(shown);
  return (
    <>
      {said && <p className="overview-said">{said}</p>}
      <p className="sd-hint overview-share-head">{t('Share of chat')}</p>
      <ul className="sd-stack">
        {shown.map(row => (
          <ShareRow key={row.platform} platform={row.platform} share={shareOf(row)} note={noteOf(row)}>
            {percentText(shareOf(row))}
          </ShareRow>
        ))}
        {silent.map(platform => (
          <ShareRow key={platform} platform={platform} share={0}>
            {t('no chat yet')}
          </ShareRow>
        ))}
      </ul>
    </>
  );
}

interface AudienceCardProps {
  overview: Asked<Overview>;
  numbers: PlatformNumbers | null;
}

/** Which platforms bring the chat and the money. */
export const AudienceCard = ({ overview, numbers }: AudienceCardProps) => (
  <SectionCard title={t('Where your audience is')}>
    <Loaded of={overview}>{({ platforms }) => <Rows platforms={platforms} numbers={numbers} />}</Loaded>
  </SectionCard>
);
