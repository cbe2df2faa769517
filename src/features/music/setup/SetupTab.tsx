/*
 * Draws the setup page of song requests: the main switch with its standing, the Spotify sign-in,
 * where requests come from, which chats may ask, and the music source. The settings come from
 * useMusic and go back through its patch, so each card shows a change made in another. The
 * standing is worked out anew at each drawing from the settings, the sign-in and the connected
 * platforms.
 */
import '../music.css';
import { commandWord, hasReward, musicRequestSource } from '#shared/music/rules.ts';
import { platformIds, queryPlatforms } from '#shared/platforms/list.ts';
import { own } from '#shared/settings/rules.ts';
import {
  Notice,
  PlatformTogglePills,
  SectionCard,
  SegmentedControl,
} from '../../../components/controls/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { useConnected } from '../../../live/useConnected.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { MusicSource } from '../MusicSource.tsx';
import { requestsStanding } from '../standing.ts';
import { useMusic } from '../useMusic.ts';
import { SpotifyCard } from './SpotifyCard.tsx';

/**
 * Worked out once when the module loads, as it depends on no setting.
 */
const CHATS = platformIds({ kind: 'streaming', feature: 'events', order: 'chat' });

/**
 * Switches between chat and channel points, and shows what the chosen way still needs. The reward
 * itself is made on another tab, so the button only leads there.
 */
function OriginCard() {
  const { music, patch } = useMusic();
  // Goes through the shared rule instead of reading requestSource directly, as the standing at the
  // head of the page does, so the two can't disagree.
  const source = musicRequestSource(music);
  const isReady = hasReward(music);
  return (
    <SectionCard title={t('Where requests come from')}>
      <SegmentedControl
        ariaLabel={t('Where requests come from')}
        value={source}
        options={[
          { value: 'chat', label: t('Chat') },
          { value: 'redeem', label: t('Channel points') },
        ]}
        onChange={requestSource => patch({ requestSource })}
      />
      {source === 'chat' ? (
        <p className="sd-hint">
          {t('Viewers type {command} and a song in chat.', {
            command: commandWord(music.commandPlay, '!play'),
          })}
        </p>
      ) : (
        <>
          <p className="sd-hint">
            {isReady
              ? t('Viewers redeem your Twitch reward and type a song.')
              : t("Viewers redeem a Twitch reward and type a song. You don't have that reward yet.")}
          </p>
          <button
            type="button"
            className="ui-btn-secondary"
            onClick={() => openTab('musicRequests', 'Channel-point reward')}
          >
            {isReady ? t('Change the reward') : t('Set up the reward')}
          </button>
        </>
      )}
    </SectionCard>
  );
}

/** All that it takes until the first song of a viewer plays. */
export default function SetupTab() {
  // The patch merges one level deep. A change to the chats therefore spreads the old platforms
  // first: with Twitch on, passing only { youtube: true } would drop the entry for Twitch.
  const { music, patch } = useMusic();
  // Platforms that give names only, and of those just the ones switched on: a missing entry isn't
  // true and brings no notice.
  const nameless = queryPlatforms().filter(
    ({ id, hasOnlyNames }) => hasOnlyNames && own(music.platforms, id) === true,
  );
  // Two hooks are called inside the props below, so no early return may come before this one.
  return (
    <>
      <PageHead
        standing={requestsStanding(music, useLive('spotifyAuth'), useConnected())}
        toggle={{
          name: t('Let viewers ask for songs'),
          isOn: music.enabled,
          turn: enabled => patch({ enabled }),
        }}
        hint={t('They play on your Spotify, one after the other.')}
      />
      <SpotifyCard />
      <OriginCard />
      <SectionCard
        title={t('Which chats can ask')}
        hint={t('For the commands in chat. A channel-point reward works on Twitch alone.')}
      >
        <PlatformTogglePills
          value={music.platforms}
          keys={CHATS}
          onChange={change => patch({ platforms: { ...music.platforms, ...change } })}
        />
        {nameless.map(({ id, label }) => (
          <Notice key={id}>
            {t('{platform} tells Sendaro names only, so nobody counts as a moderator there, not even you.', {
              platform: label,
            })}
          </Notice>
        ))}
      </SectionCard>
      <MusicSource />
    </>
  );
}
