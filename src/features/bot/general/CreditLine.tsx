/*
 * Renders the settings for the line that the bot posts about the app, and a panel image to
 * download. Values come straight from bot.creditLine and each change goes back through patchIn, so
 * the component holds no state of its own. The talk prop limits which platforms are offered, and a
 * warning appears while the line is on for a platform listed in CAREFUL.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { creditText } from '#shared/settings/usualWords.ts';
import { SITE_HOST } from '#shared/site.ts';
import { Notice, PlatformTogglePills } from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { BotRow, SwitchLine } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';

/**
 * Serves both as the preview and as the target of the download link, so the streamer gets the same
 * picture that is shown.
 */
const PANEL = '/sendaro-panel.png';
/** Platforms that don't want their viewers pointed elsewhere. */
const CAREFUL: readonly PlatformId[] = ['twitch', 'tiktok'];

/** The ways to tell others about the app. */
export function CreditLine({ talk }: { talk: readonly PlatformId[] }) {
  const { bot, patchIn } = useBot();
  const { enabled, platforms } = bot.creditLine;
  // Keeps the platforms that the saved setting has a key for, whether true or false. If none is
  // left, a hint takes the place of the pills.
  const keys = talk.filter(id => id in platforms);
  // With talk of twitch and kick, both set to true, this gives only twitch, because kick is not in
  // CAREFUL. The warning also needs the credit line itself to be enabled.
  const risky = keys.filter(id => CAREFUL.includes(id) && platforms[id]);
  return (
    <>
      <SwitchLine
        label={t('Credit line')}
        description={t(
          'Posts "{text}" once per stream, about 10 minutes in. Off unless you turn it on. Thanks for spreading the word.',
          { text: creditText(viewerWords) },
        )}
        checked={enabled}
        onChange={on => patchIn('creditLine', { enabled: on })}
      />
      <BotRow
        wide
        label={t('Post on')}
        description={t(
          "Twitch and TikTok start off: Twitch doesn't allow pointing its viewers to your other streams while you stream to several platforms, and TikTok doesn't allow sending its viewers elsewhere. This line only names Sendaro, but keeping them off is the safe choice.",
        )}
      >
        {keys.length > 0 ? (
          <PlatformTogglePills
            value={platforms}
            keys={keys}
            onChange={flipped =>
              patchIn('creditLine', newest => ({ platforms: { ...newest.platforms, ...flipped } }))
            }
          />
        ) : (
          <p className="sd-hint">{t('Switch on a chat at the top of this page first.')}</p>
        )}
      </BotRow>
      {enabled && risky.length > 0 && (
        <Notice tone="warning">
          {t('On for {platforms}: you chose this; switch it off there if you want to play it safe.', {
            platforms: formatList(risky.map(platformLabel)),
          })}
        </Notice>
      )}
      <BotRow
        wide
        label={t('Panel image')}
        description={t(
          "320 pixels wide, for your channel's panels or About section. Please link it to {site}, or to your referral link from your account.",
          { site: SITE_HOST },
        )}
      >
        <div className="bot-panel">
          <img src={PANEL} width={320} height={100} alt={t('Sendaro, {site}', { site: SITE_HOST })} />
          <a className="ui-btn-secondary ui-btn-sm" href={PANEL} download="sendaro-panel.png">
            {t('Download')}
          </a>
        </div>
      </BotRow>
    </>
  );
}
