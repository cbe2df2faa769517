/*
 * Lays out the platform side of a stream: chat shares, the Twitch video, the health report and the
 * chat connections. Cards whose data is missing give way to hints on how to get it. The data comes
 * in through the props, except for the Twitch sign-in, which is read live.
 */
import { SectionCard } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useLive } from '../../../../live/index.tsx';
import { tell } from '../../../../services/pageEvents.ts';
import { ReportCard } from '../../../relay/index.ts';
import type { StreamDetailProps } from '../StreamDetail.tsx';
import { ChatByPlatform } from './ChatByPlatform.tsx';
import { Connections } from './Connections.tsx';
import { TwitchVideoCard } from './TwitchVideoCard.tsx';

/** What each platform brought, and how it held. */
export function PlatformsTab({ stream, video, report, isRebuilt }: StreamDetailProps) {
  const isSignedIn = useLive('twitchAuth', ({ connected }) => connected);
  // The health hint needs both the video and the report to be missing. The sign-in card needs a
  // missing video and no Twitch connection, so it goes away once the live state says connected.
  // Its button just sends a page event that names the platform. Connections are left out for a
  // rebuilt stream.
  return (
    <div className="stats-pair">
      <SectionCard title={t('Chat by platform')}>
        <ChatByPlatform stream={stream} />
      </SectionCard>
      <TwitchVideoCard video={video} />
      <ReportCard title={t('Stream health')} report={report} />
      {!isRebuilt && (
        <SectionCard title={t('Chat connections')}>
          <Connections stream={stream} />
        </SectionCard>
      )}
      {!video && !report && (
        <SectionCard title={t('Stream health')}>
          <p className="sd-hint">{t('Stream health shows when you go live through Sendaro.')}</p>
        </SectionCard>
      )}
      {!video && !isSignedIn && (
        <SectionCard title={t('Twitch video')}>
          <p className="sd-hint">{t('Sign in with Twitch to see video views.')}</p>
          <button
            type="button"
            className="ui-btn-secondary"
            onClick={() => tell('sendaro:open-connections', { platform: 'twitch' })}
          >
            {t('Sign in with Twitch')}
          </button>
        </SectionCard>
      )}
    </div>
  );
}
