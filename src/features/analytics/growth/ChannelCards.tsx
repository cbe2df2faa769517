/*
 * Shows a card for each platform that gave either its facts or an error, and nothing at all if
 * none did. The shape of each answer decides which it is; the facts are turned into labelled rows
 * elsewhere and only laid out here.
 */
import { PlatformIcon, SectionCard, StatusPill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { PlatformNumbers } from '../data.ts';
import { platformName } from '../formats.ts';
import { type ChannelFacts, type ChannelRow, kickFacts, twitchFacts, youtubeFacts } from './channelRows.ts';

/** Two broadcasts may have one title. */
const Rows = ({ rows }: { rows: readonly ChannelRow[] }) => (
  <dl>
    {rows.map(({ label, value }, index) => (
      <div key={index}>
        <dt title={label}>{label}</dt>
        <dd title={value}>{value}</dd>
      </div>
    ))}
  </dl>
);

interface ChannelProps {
  platform: string;
  isLive?: boolean;
  /** Why the platform told nothing. */
  error?: string;
  facts?: ChannelFacts;
}

/**
 * Lists without rows are dropped, so no heading stands above nothing.
 */
const Channel = ({ platform, isLive, error, facts }: ChannelProps) => (
  <section className="growth-channel" data-usage-ignore>
    <h3>
      <PlatformIcon platform={platform} size={18} isNamed /> {platformName(platform)}
      {isLive && <StatusPill tone="live">{t('Live')}</StatusPill>}
    </h3>
    {error && <p className="growth-failed">{t("Couldn't load: {error}", { error })}</p>}
    {facts && <Rows rows={facts.rows} />}
    {facts?.lists
      .filter(({ rows }) => rows.length > 0)
      .map(({ title, rows }) => (
        <div key={title}>
          <h4 className="ui-label">{title}</h4>
          <Rows rows={rows} />
        </div>
      ))}
  </section>
);

/** What each platform says of the channel. */
export function ChannelCards({ numbers: { twitch, youtube, kick } }: { numbers: PlatformNumbers }) {
  // A field found only in a full answer tells it from the others. An answer with an `error` is
  // passed on as it is, and its text reaches the card through the spread below. One with neither
  // becomes `false` and gets no card.
  const cards = [
    'pastStreams' in twitch
      ? { isLive: twitch.live.live, facts: twitchFacts(twitch) }
      : 'error' in twitch && twitch,
    'recentVideos' in youtube
      ? { isLive: youtube.live.live, facts: youtubeFacts(youtube) }
      : 'error' in youtube && youtube,
    'channel' in kick ? { isLive: kick.live.live, facts: kickFacts(kick) } : 'error' in kick && kick,
  ];
  // Without this, the section would show its title over an empty space.
  if (!cards.some(Boolean)) return null;
  return (
    <SectionCard title={t('Your channels')}>
      <div className="growth-channels">
        {['twitch', 'youtube', 'kick'].map((platform, index) => {
          // Cards are matched to names by position, so the array above must keep the order twitch,
          // youtube, kick.
          const card = cards[index];
          return card ? <Channel key={platform} platform={platform} {...card} /> : null;
        })}
      </div>
    </SectionCard>
  );
}
